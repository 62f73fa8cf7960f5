/*
 * Searches the album page by page and flips the book to the next hit. A press of the button first
 * looks for a further hit in the web page that was found last, if it is still shown. Otherwise
 * pagesToSearch puts the contents in order, a background task tests them by their locations, and
 * the first match becomes m_found, where the next search goes on. Text and options live in TUtil,
 * so they outlast the dialog.
 */
#include "viewer/window/findtext.h"

#include "album/icontent.h"
#include "dialogs/busywork.h"
#include "dialogs/messages.h"
#include "flp/cannoitem.h"
#include "Kernel/files.h"
#include "rtf/richtext.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/albumpage.h"
#include "viewer/pages/htmlpage.h"
#include "viewer/window/flipview.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTextDocument>

#include <algorithm>

namespace
{

// Any thread.
bool holdsText(const QString &location, const QString &text, QTextDocument::FindFlags options)
{
    // The document is local to the call, so no state is shared between threads.
    const auto isIn = [&](const QString &richText) {
        QTextDocument document;
        document.setHtml(richText);
        return !document.find(text, 0, options).isNull();
    };
    if (!isPageFile(location)) {
        // A location that is no page file of either kind has no file to read and counts as not
        // found, as does a file that cannot be read.
        const QString file = TPathUtil::IsPageFile(location) ? LocalFileOf(location) : QString();
        const auto bytes = file.isEmpty() ? std::nullopt : ReadFileBytes(file);
        return bytes && isIn(HtmlForBrowser(*bytes).html);
    }
    const AlbumPage page = ReadAlbumPage(location, {}, nullptr);
    return std::any_of(page.page.items.cbegin(), page.page.items.cend(), [&](const auto &item) {
        // Items other than annotations give null here and are passed over.
        const auto *const annotation = dynamic_cast<const CAnnoItem *>(item.get());
        return annotation && isIn(RichTextFromRtf(annotation->rtf()));
    });
}

} // namespace

TFindText::TFindText(TFlipView &view)
    : QDialog(&view)
    , m_view(view)
    , m_text(new QLineEdit(TUtil::SearchText))
    , m_wholeWords(new QCheckBox(tr("&Whole words")))
    , m_matchCase(new QCheckBox(tr("&Match case")))
{
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(tr("Find Text"));
    m_wholeWords->setChecked(TUtil::SearchOptions & QTextDocument::FindWholeWords);
    m_matchCase->setChecked(TUtil::SearchOptions & QTextDocument::FindCaseSensitively);
    auto *const find = new QPushButton(tr("&Find Next"));
    find->setDefault(true);
    auto *const cancel = new QPushButton(tr("Cancel"));
    // Otherwise Cancel would become the default button while it has the focus, and Enter would
    // close the dialog.
    cancel->setAutoDefault(false);
    auto *const layout = new QGridLayout(this);
    layout->addWidget(new QLabel(tr("Find:")), 0, 0);
    layout->addWidget(m_text, 0, 1);
    layout->addWidget(m_wholeWords, 1, 1);
    layout->addWidget(m_matchCase, 2, 1);
    layout->addWidget(find, 0, 2);
    layout->addWidget(cancel, 1, 2);
    connect(find, &QPushButton::clicked, this, &TFindText::find);
    connect(cancel, &QPushButton::clicked, this, &QDialog::close);
    m_text->selectAll();
}

void TFindText::find()
{
    QTextDocument::FindFlags options;
    options.setFlag(QTextDocument::FindWholeWords, m_wholeWords->isChecked());
    options.setFlag(QTextDocument::FindCaseSensitively, m_matchCase->isChecked());
    // With another text or other options the last hit means nothing, so the search starts again at
    // the shown pages.
    if (m_text->text() != TUtil::SearchText || options != TUtil::SearchOptions)
        m_found = nullptr;
    TUtil::SearchText = m_text->text();
    TUtil::SearchOptions = options;
    if (THtmlPage *const page = shownWebPage(); page && page->FindNext())
        return;

    for (auto *const browser : m_view.findChildren<TCustomWebBrowser *>())
        browser->clearSelection(); // the old hit

    const QList<const IContent *> pages = pagesToSearch();
    QStringList locations;
    // Locations are gathered here as plain strings, so that the task does not touch the page
    // objects.
    for (const IContent *const page : pages)
        locations.append(contentUrl(page));
    qsizetype found = -1;
    if (!TUtil::SearchText.isEmpty()) {
        // The task writes to found by reference and the result is read right after, so this call
        // must not return before the task has ended.
        workBehindBusyCursor([&found, locations, text = TUtil::SearchText, options] {
            const auto place = std::find_if(locations.cbegin(), locations.cend(), [&](auto &page) {
                return holdsText(page, text, options);
            });
            found = place == locations.cend() ? -1 : place - locations.cbegin();
        });
    }
    if (found < 0) {
        showMessage(this, tr("The text was not found."));
        return;
    }
    // The locations were appended in the order of the pages, so the index fits both lists.
    m_found = pages.at(found);
    m_view.FlipToPage(m_view.GetFlipdoc()->GetPageNoOfContent(m_found), false, true);
    // Looks again after the flip, because the hit is now among the shown pages; a page of
    // annotations gives null and gets no marked hit.
    if (THtmlPage *const page = shownWebPage())
        page->FindFirst();
}

THtmlPage *TFindText::shownWebPage() const
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    m_view.GetFaceWidgets(left, right);
    for (CPageWidget *const page : {left, right}) {
        if (page && page->Content() == m_found)
            return qobject_cast<THtmlPage *>(page);
    }
    return nullptr;
}

QList<const IContent *> TFindText::pagesToSearch() const
{
    const CFlipdoc &book = *m_view.GetFlipdoc();
    const int count = book.pageCount();
    const BookSpread &shown = m_view.spread();
    int first = std::max(shown.odd(), 0);
    // If the last hit is still shown, the search starts behind it; if it lies on both pages, the
    // second one decides. After the reader has turned to other pages, it starts at those.
    for (const int page : {shown.odd(), shown.even()}) {
        if (m_found && book.GetContent(page) == m_found)
            first = page + 1;
    }
    QList<const IContent *> pages;
    for (int i = 0; i < count; ++i) {
        // Goes round the end of the book: with 10 pages and a hit on page 4, the order is 5 to 9,
        // then 0 to 4. The last hit comes at the end, so a sole match is found again.
        const IContent *const content = book.GetContent((first + i) % count);
        // A content that lies on several pages is searched once, at its first place in this order.
        if (content && !pages.contains(content) && !content->Supported("CIdxContent"))
            pages.append(content);
    }
    return pages;
}

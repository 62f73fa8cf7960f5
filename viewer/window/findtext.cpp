#include "viewer/window/findtext.h"

#include "dialogs/messages.h"
#include "viewer/album/util.h"
#include "viewer/pages/htmlpage.h"
#include "viewer/window/flipview.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

QList<THtmlPage *> ShownWebPages(const TFlipView &view)
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    view.GetFaceWidgets(left, right);
    QList<THtmlPage *> pages {qobject_cast<THtmlPage *>(left), qobject_cast<THtmlPage *>(right)};
    pages.removeAll(nullptr);
    return pages;
}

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
    if (m_text->text() != TUtil::SearchText || options != TUtil::SearchOptions)
        m_page = nullptr;
    TUtil::SearchText = m_text->text();
    TUtil::SearchOptions = options;

    const QList<THtmlPage *> pages = ShownWebPages(m_view);
    const qsizetype last = pages.indexOf(m_page);
    if (last >= 0 && pages[last]->FindNext())
        return;
    for (THtmlPage *const page : pages.sliced(last + 1)) {
        m_page = page;
        if (page->FindFirst())
            return;
    }
    m_page = nullptr;
    showMessage(this, tr("The text was not found."));
}

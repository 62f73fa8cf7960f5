/*
 * Fills the viewer's menus and carries out the commands they offer. Each fill method adds to a
 * menu it is given and takes check marks and enabled states from the main form, its view, its
 * document and the settings at that moment, so the entries are a snapshot. Commands without an
 * argument of their own, such as PreviewPlay and Centerfold, act on CBatch::m_CurSelectedContent,
 * which fillPageMenu may replace before they run. The commands hand the work on to the view, the
 * form, the full-screen show or a dialog.
 */
#include "viewer/window/pagemenu.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/cfullscreen.h"
#include "content/cidxwidget.h"
#include "content/cp.h"
#include "dialogs/messages.h"
#include "viewer/files/util.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/pages/flppage.h"
#include "viewer/pages/htmlpage.h"
#include "viewer/settings/attributeset.h"
#include "viewer/window/findtext.h"
#include "viewer/window/flipview.h"
#include "viewer/window/infobox.h"
#include "viewer/window/mainform.h"
#include "viewer/window/previewpic.h"
#include "viewer/window/printimgdlg.h"

#include <QMenu>
#include <QScreen>

TPageMenu::TPageMenu(TMainForm &form)
    : m_form(form)
{
}

void TPageMenu::fillAlbumMenu(QMenu *menu)
{
    const TFlipView &view = m_form.view();
    if (TUtil::AllowPrint) {
        // The lambda copies the page number, because the loop's variables are gone by the time the
        // entry is chosen. A negative answer of PrintedPage leaves the entry visible but disabled.
        for (const auto &[text, page] :
             {std::pair(tr("Print &Left Page"), view.spread().left()),
              std::pair(tr("Print &Right Page"), view.spread().right())}) {
            menu->addAction(text, this, [this, page = page] { print(page); })
                ->setEnabled(view.PrintedPage(page) >= 0);
        }
    }
    menu->addAction(tr("&Find Text..."), this, &TPageMenu::FindText)
        ->setEnabled(view.pageCount() > 0);
    menu->addSeparator();
    fillShowMenu(menu);
}

void TPageMenu::fillFlipToMenu(QMenu *menu)
{
    addFlipTargets(menu, true);
}

void TPageMenu::fillShowMenu(QMenu *menu)
{
    // isOn only sets the check mark. The commands look up the present state themselves and reverse
    // it, so the mark never decides what happens.
    const auto addSwitch = [&](const QString &text, bool isOn, auto command) {
        QAction *const action = menu->addAction(text, this, command);
        action->setCheckable(true);
        action->setChecked(isOn);
        return action;
    };
    if (TUtil::AllowAutoFlip)
        addSwitch(tr("Auto Flipping"), m_form.isAutoFlipping(), &TPageMenu::AutoFlipping);
    addSwitch(tr("Background Music"), m_form.isMusicOn(), [this] {
        m_form.toggleMusic();
    })->setEnabled(m_form.hasMusic());
    if (TUtil::AllowFrame)
        addSwitch(tr("Window Frame"), TAttributeSet::GetWindowFrame(), &TPageMenu::WindowFrame);
    menu->addSeparator();
    add(menu, tr("Exit"), &CRepMenu::Exit);
}

void TPageMenu::fillPageMenu(QMenu *menu, const CP &page)
{
    const IContent *const content = page.content();
    const bool isCover =
        content == m_form.document().frontCover() || content == m_form.document().backCover();
    const auto *const webPage = qobject_cast<THtmlPage *>(page.widget());
    if (webPage) {
        // The entry belongs to the menu and goes away with it. It is handed to the browser's
        // fillMenu instead of being added here. A cover shows it disabled.
        auto *const centerfold = new QAction(tr("Centerfold"), menu);
        connect(centerfold, &QAction::triggered, this, &TPageMenu::Centerfold);
        centerfold->setCheckable(true);
        centerfold->setChecked(content->getCenterfold());
        centerfold->setEnabled(!isCover);
        webPage->browser()->fillMenu(menu, centerfold);
        menu->addSeparator();
    }
    // For an ordinary page this stands. For a generated page it is replaced below by whether there
    // is an entry under the pointer.
    bool hasPreview = !isCover;
    const bool isGenerated = content && content->Supported("CIdxContent");
    if (isGenerated) { // the thumbnail under the pointer
        // Only the overview's own widget can be asked for an entry. On other generated pages, or
        // when another widget is active, the entry stays null and Preview/Play is disabled.
        const auto *const overview = content == m_form.document().overviewContent()
            ? qobject_cast<CIdxWidget *>(m_ActiveWidget)
            : nullptr;
        const CIdxObject *const entry =
            overview ? overview->getObjFromPos(overview->mapFromGlobal(QCursor::pos())) : nullptr;
        // Moves the selection from the overview to the page behind the thumbnail, so that
        // PreviewPlay and the information entry below act on that page. Between thumbnails it
        // becomes null.
        CBatch::m_CurSelectedContent = entry ? entry->content() : nullptr;
        hasPreview = entry;
    }
    // A picture under the pointer gets its own entries in place of Preview/Play.
    const QString picture = pictureUnderPointer(page);
    if (picture.isEmpty())
        add(menu, tr("Pre&view/Play"), &CRepMenu::PreviewPlay, hasPreview);
    else
        fillPictureMenu(menu, picture, content);
    if (!webPage) {
        // With a picture under the pointer, fillPictureMenu has already added an "Information"
        // entry, so this one is named for the page to tell them apart.
        menu->addAction(picture.isEmpty() ? tr("&Information") : tr("Page Infor&mation"), this,
                        [this] { ShowPageInfo(contentUrl(CBatch::m_CurSelectedContent), &m_form); })
            ->setEnabled(!contentUrl(CBatch::m_CurSelectedContent).isEmpty());
    }
    // Keeps the number and not the reference to the page, which need not outlive this call.
    if (TUtil::AllowPrint && !webPage && !isGenerated)
        menu->addAction(tr("&Print Page"), this, [this, number = page.pageNo()] { print(number); });
    menu->addSeparator();
    fillFlipToMenu(menu->addMenu(tr("Flip To")));
    menu->addSeparator();
    fillShowMenu(menu);
}

// Answers an empty string when the page is not shown by a TFlpPage or no widget is active;
// fillPageMenu takes that as "no picture here".
QString TPageMenu::pictureUnderPointer(const CP &page) const
{
    const auto *const shown = dynamic_cast<TFlpPage *>(page.widget());
    return shown && m_ActiveWidget ? shown->pictureAt(m_ActiveWidget->mapFromGlobal(QCursor::pos()))
                                   : QString();
}

// The page serves only for the background behind the preview; each entry works on the picture's
// own file.
void TPageMenu::fillPictureMenu(QMenu *menu, const QString &picture, const IContent *page)
{
    menu->addAction(tr("Preview"), this, [this, picture, page] { preview(picture, page); });
    menu->addAction(tr("&Information"), this,
                    [this, picture] { ShowPictureInfo(picture, &m_form); });
    if (TUtil::AllowPrint)
        menu->addAction(tr("Print Pict&ure"), this,
                        [this, picture] { TPrintImgDlg(&m_form).Execute(picture); });
    menu->addSeparator();
}

void TPageMenu::fillBookMenu(QMenu *menu)
{
    if (isOverEmptyPage()) {
        add(menu, tr("&Information"), &CRepMenu::Information);
        menu->addSeparator();
    }
    fillFlipToMenu(menu);
    menu->addSeparator();
    fillShowMenu(menu);
}

// The pointer must lie on one side of the open book, and that side must have a number within the
// page range, so a side without a page does not count.
bool TPageMenu::isOverEmptyPage() const
{
    const TFlipView &view = m_form.view();
    const QPoint pointer = view.mapFromGlobal(QCursor::pos());
    const CGeometry &book = view.bookGeometry();
    return (book.leftPage.contains(pointer) && view.InPageRange(view.spread().left()))
        || (book.rightPage.contains(pointer) && view.InPageRange(view.spread().right()));
}

void TPageMenu::Information()
{
    showMessage(&m_form,
                tr("This is a filler page. In order to insert/paste objects,") + u'\n'
                    + tr("please insert a blank page."));
}

// Chooses by the type of the content's file: media plays within the view, an image opens in the
// preview dialog, and anything else goes to the full-screen show. Without a selection it does
// nothing.
void TPageMenu::PreviewPlay()
{
    IContent *const content = CBatch::m_CurSelectedContent;
    if (!content)
        return;
    if (const QString location = contentUrl(content); TUtil::IsMediaFile(location)) {
        m_form.view().PlayMediaFile(location);
        return;
    } else if (TUtil::IsImageFile(location)) {
        preview(location, content);
        return;
    }
    // The content must be set first, since LoadAll is told nothing about what to show.
    CFullScreen::setContent(content);
    CFullScreen::LoadAll();
}

// The background is made as large as the screen because the dialog covers it and paints the image
// unscaled. The dialog can live on the stack, as ShowPicture returns only after it has closed.
void TPageMenu::preview(const QString &picture, const IContent *page)
{
    const QSize screen = m_form.screen()->size();
    TPreviewPic_Fm(CFullScreen::PageBackground(page, screen), &m_form).ShowPicture(picture);
}

void TPageMenu::print(int page)
{
    TFlipView &view = m_form.view();
    const int printed = view.PrintedPage(page);
    const CP *const agent = view.GetFlipdoc()->GetPage(printed);
    if (!agent)
        return;
    if (auto *const webPage = qobject_cast<THtmlPage *>(agent->widget())) {
        webPage->PrintDocument(); // not only what is seen
        return;
    }
    const CGeometry &book = view.bookGeometry();
    // A centerfold has the proportions of both pages together; for single pages the left one
    // stands for either side.
    const QSizeF size = agent->isCenterfold() ? book.bothPages.size() : book.leftPage.size();
    // The dialog calls this once for its small preview and again with the size on the printer, so
    // it must draw to any target size. Holding the view by reference is enough because Execute is
    // modal.
    TPrintImgDlg(&m_form).Execute(size, [&view, printed](QPainter &painter, QSize target) {
        view.PrintPage(&painter, printed, QRect(QPoint(), target));
    });
}

// Looks for an existing dialog among the view's children before making one. show() does not wait,
// so the book can be used while the dialog is open.
void TPageMenu::FindText()
{
    auto *dialog = m_form.view().findChild<TFindText *>();
    if (!dialog)
        dialog = new TFindText(m_form.view());
    dialog->show();
    dialog->activateWindow();
}

// Needs a current content. The flag is changed before the two resets, so that the view works with
// the new state when it rebuilds from this content and returns to it.
void TPageMenu::Centerfold()
{
    IContent *const content = CBatch::m_CurSelectedContent;
    TFlipView &view = m_form.view();
    content->setCenterfold(!content->getCenterfold());
    view.ResetContentsFrom(content);
    view.ResetToContent({}, content, 0);
    view.update();
}

// The flip commands below come through here, so a part the album does not have, given as null,
// leaves the book where it is.
void TPageMenu::flipTo(const IContent *content)
{
    if (content)
        m_form.view().FlipToContent({}, content);
}

void TPageMenu::FlipToFrontCover()
{
    flipTo(m_form.document().frontCover());
}

void TPageMenu::FlipToBackCover()
{
    flipTo(m_form.document().backCover());
}

void TPageMenu::FlipToOverview()
{
    flipTo(m_form.document().overviewContent());
}

void TPageMenu::FlipToContent()
{
    flipTo(m_form.document().tocContent());
}

void TPageMenu::FlipToFirstPage()
{
    flipTo(m_form.document().GetMainContent());
}

void TPageMenu::FlipToIndex()
{
    flipTo(m_form.document().indexContent());
}

void TPageMenu::AutoFlipping()
{
    m_form.toggleAutoFlip();
}

void TPageMenu::WindowFrame()
{
    m_form.setWindowFrame(!TAttributeSet::GetWindowFrame());
}

// Goes through close(), so that the form's closeEvent runs just as when the user closes the
// window.
void TPageMenu::Exit()
{
    m_form.close();
}

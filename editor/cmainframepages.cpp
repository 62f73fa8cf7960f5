/*
 * Carries out the main window's commands for albums, pages, selections, flipping and pictures.
 * Most handlers do little themselves: they find the page shown on the left or the right and hand
 * it to a command of m_pageCommands, or pass the call on to m_commands. runOnPage and runOnContent
 * first store the page in shared places, because the page commands take no arguments. Flips by
 * number or file name record the place they leave and the place they reach, and Undo and Redo walk
 * that history.
 */
#include "editor/cmainframe.h"

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "album/packagefolder.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cfullscreen.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "content/cpgwidget.h"
#include "dialogs/frmabout.h"
#include "dialogs/messages.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "editor/fliptodialogs.h"
#include "editor/picturedialogs.h"
#include "editor/settings/cmoreoptions.h"
#include "editor/settings/frmautoflippingoption.h"
#include "editor/settings/frmflippingcontrol.h"
#include "flip/ccustomflipview.h"
#include "flp/flpcopying.h"
#include "Kernel/events.h"
#include "Kernel/files.h"
#include "pageeditor/cflppgwidget.h"
#include "pageeditor/cpwflp.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>

void CMainFrame::slotFileNew()
{
    m_commands->impFileNew();
}

void CMainFrame::slotFileOpen()
{
    m_commands->impFileOpen();
}

void CMainFrame::slotFileSave()
{
    // The folder test comes first, so a folder album is never judged by its path. Otherwise an
    // empty path means there is no file to write to yet, and saving becomes Save As.
    if (m_isFolderAlbum)
        m_commands->impFolderSave();
    else if (m_albumPath.isEmpty())
        m_commands->impFileSaveAs();
    else
        m_commands->impFileSave();
}

void CMainFrame::slotFileSaveAs()
{
    m_commands->impFileSaveAs();
}

void CMainFrame::slotFolderNew()
{
    m_commands->impFolderNew();
}

void CMainFrame::slotFolderOpen()
{
    m_commands->impFolderOpen(true, {}, true);
}

void CMainFrame::slotFolderDelete()
{
    m_commands->impFolderDelete();
}

void CMainFrame::slotFolderCopyFrom()
{
    m_commands->impFolderCopyFrom();
}

CPageWidget *CMainFrame::shownPage(_ESide side) const
{
    // Both stay null without a book view, so callers need only one null test.
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    if (m_bookView)
        m_bookView->GetFaceWidgets(left, right);
    return side == SIDE_Left ? left : right;
}

CPageWidget *CMainFrame::shownPage() const
{
    // The left page wins when two are shown. The right one answers only when nothing lies on the
    // left.
    CPageWidget *const left = shownPage(SIDE_Left);
    return left ? left : shownPage(SIDE_Right);
}

CFlpPgWidget *CMainFrame::editorOf(_ESide side) const
{
    const CPageWidget *const page = shownPage(side);
    // The result is null both when no page is shown and when the page's host is some other kind of
    // widget, so one test in the caller covers both.
    return page ? qobject_cast<CFlpPgWidget *>(page->host()) : nullptr;
}

// Page commands find their page in these places.
void CMainFrame::runOnPage(CPageWidget *page, void (CRepMenu::*command)())
{
    // The callers get their page from shownPage, which finds one only through m_bookView, so a
    // page that is not null also means that the view exists.
    if (!page)
        return;
    m_bookView->m_PopupPageWidget = page;
    m_pageCommands->m_Flipview = m_bookView;
    m_pageCommands->m_ActiveWidget = page->host();
    (m_pageCommands.get()->*command)();
}

void CMainFrame::runOnContent(CPageWidget *page, void (CRepMenu::*command)())
{
    // This must be set before the command runs. Without a page the old value stays and runOnPage
    // does nothing.
    if (page)
        CBatch::m_CurSelectedContent = page->Content();
    runOnPage(page, command);
}

void CMainFrame::slotEditSelectObjects()
{
    m_selectObjects = !m_selectObjects;
    setToolBarState();
    InitializeMenuState();
}

void CMainFrame::selectPage(_ESide side, bool on)
{
    CPageWidget *const page = shownPage(side);
    IContent *const content = page ? page->Content() : nullptr;
    if (!content)
        return;
    // Removing first keeps a content from entering the list twice. Marking a page again only moves
    // it to the end: with A and B marked, marking A gives B, A.
    CBatch::m_BatchSelected.removeOne(content);
    if (on)
        CBatch::m_BatchSelected.append(content);
    m_pageCommands->repaintIndexPages(); // an overview on the other side
    DrawBatchSelectImage();
}

void CMainFrame::slotEditAllSelect()
{
    runOnPage(shownPage(), &CRepMenu::SelectAll);
    DrawBatchSelectImage();
}

void CMainFrame::slotEditAllDeselect()
{
    runOnPage(shownPage(), &CRepMenu::DeselectAll);
    DrawBatchSelectImage();
}

void CMainFrame::slotEditLeftPageCut()
{
    runOnPage(shownPage(SIDE_Left), &CRepMenu::CutPage);
}

void CMainFrame::slotEditRightPageCut()
{
    runOnPage(shownPage(SIDE_Right), &CRepMenu::CutPage);
}

void CMainFrame::slotEditLeftPageCopy()
{
    runOnPage(shownPage(SIDE_Left), &CRepMenu::CopyPage);
}

void CMainFrame::slotEditRightPageCopy()
{
    runOnPage(shownPage(SIDE_Right), &CRepMenu::CopyPage);
}

void CMainFrame::slotEditPaste()
{
    // runOnPage does not tell whether it ran the command, so the page is tested here as well.
    // Otherwise the album would count as modified with no page to paste on.
    if (CPageWidget *const page = shownPage()) {
        runOnPage(page, &CRepMenu::Paste);
        setModified(true);
    }
}

// In an empty album the new page needs no neighbour: any shown page will do.
void CMainFrame::slotEditLeftPageInsertPage()
{
    CPageWidget *const page = shownPage(SIDE_Left);
    runOnContent(page ? page : shownPage(), &CRepMenu::InsertPage);
}

void CMainFrame::slotEditRightPageInsertPage()
{
    CPageWidget *const page = shownPage(SIDE_Right);
    runOnContent(page ? page : shownPage(), &CRepMenu::InsertPage);
}

// The generated pages: the overview first in the book, the others around the album's pages.
void CMainFrame::slotEditInsertOverviewPage()
{
    if (m_document->overviewContent()) {
        m_pageCommands->FlipToOverview();
        return;
    }
    m_document->SetThumbnail(true, 1);
    afterInsertion();
}

void CMainFrame::slotEditInsertContentsPage()
{
    if (m_document->tocContent()) {
        m_pageCommands->FlipToContent();
        return;
    }
    IContent *parent = nullptr;
    m_document->SetTocContent(true, m_document->GetMainContent()->ContentIndex(parent));
    afterInsertion();
}

void CMainFrame::slotEditInsertIndexPage()
{
    if (m_document->indexContent()) {
        m_pageCommands->FlipToIndex();
        return;
    }
    IContent *parent = nullptr;
    // One more than the main content's index, whereas the contents page is given that index
    // itself. With the main content at 2, the contents page is set with 2 and the index page with
    // 3.
    m_document->SetIndexContent(true, m_document->GetMainContent()->ContentIndex(parent) + 1);
    afterInsertion();
}

void CMainFrame::afterInsertion()
{
    setModified(true);
    setMenuToolBarState();
}

void CMainFrame::slotEditDeleteLeftPage()
{
    runOnContent(shownPage(SIDE_Left), &CRepMenu::DeletePage);
}

void CMainFrame::slotEditDeleteRightPage()
{
    runOnContent(shownPage(SIDE_Right), &CRepMenu::DeletePage);
}

void CMainFrame::slotEditLeftPageProperty()
{
    runOnPage(shownPage(SIDE_Left), &CRepMenu::PageProperties);
}

void CMainFrame::slotEditRightPageProperty()
{
    runOnPage(shownPage(SIDE_Right), &CRepMenu::PageProperties);
}

void CMainFrame::slotViewLeftPagePreview()
{
    runOnContent(shownPage(SIDE_Left), &CRepMenu::PreviewPlay);
}

void CMainFrame::slotViewRightPagePreview()
{
    runOnContent(shownPage(SIDE_Right), &CRepMenu::PreviewPlay);
}

void CMainFrame::setBookCenterfold(bool on)
{
    CPageWidget *const page = shownPage();
    if (!page)
        return;
    // Remembered before anything changes, because the view is reset at the end and is given this
    // content to show again.
    IContent *const shown = page->Content();
    for (IContent *content :
         {m_document->overviewContent(), m_document->tocContent(), m_document->indexContent()}) {
        // Each of the generated pages can be absent from the album, in which case its pointer is
        // null.
        if (content)
            content->setCenterfold(on);
    }
    m_pageCommands->Centerfold(on, 0, -1);
    setModified(true);
    m_bookView->ResetToContent({}, shown, 0);
}

void CMainFrame::setPageCenterfold(_ESide side, bool on)
{
    CPageWidget *const page = shownPage(side);
    // The command is not told which state is wanted, so a page that already has it must not reach
    // the command, nor mark the album as modified.
    if (!page || !page->Content() || page->Content()->getCenterfold() == on)
        return;
    runOnContent(page, &CRepMenu::Centerfold);
    setModified(true);
}

void CMainFrame::slotViewToolbar()
{
    // isHidden reports the toolbar's own flag, whereas isVisible would also be false while the
    // window itself is not on the screen. Passing it to setVisible turns the flag round.
    m_toolBar->setVisible(m_toolBar->isHidden());
    InitializeMenuState();
}

void CMainFrame::setCurrentContentToList()
{
    const CPageWidget *const page = shownPage();
    IContent *const content = page ? page->Content() : nullptr;
    // Leaving out the current entry keeps the same place from being recorded twice in a row. The
    // second argument is false only for the first entry of an empty history.
    if (content && content != m_flipToHistory.current())
        m_flipToHistory.insert(content, !m_flipToHistory.isEmpty());
}

void CMainFrame::setFlipToList(IContent *content, bool keepPosition)
{
    // The first page stands for the album's pages, or Undo would lead from one to the other.
    if (content && content == m_document->GetMainContent() && content->getContentCount() > 0)
        content = content->getContent(0);
    if (content)
        m_flipToHistory.insert(content, keepPosition);
}

void CMainFrame::CleanFlipToList()
{
    m_flipToHistory.clear();
}

void CMainFrame::slotFlipToUndo()
{
    // The history holds plain pointers to contents. Those no longer in the album have to go before
    // goBack picks one, or the view would be sent to a page that was removed.
    m_flipToHistory.dropRemoved(m_document->rootContent());
    if (const IContent *content = m_flipToHistory.goBack())
        m_bookView->FlipToContent({}, content);
    InitializeMenuState();
}

void CMainFrame::slotFlipToRedo()
{
    m_flipToHistory.dropRemoved(m_document->rootContent());
    if (const IContent *content = m_flipToHistory.goForward())
        m_bookView->FlipToContent({}, content);
    InitializeMenuState();
}

void CMainFrame::flipToPage(int page)
{
    // The order matters: the place being left is recorded first, then the destination, and only
    // then does the book flip. Going from page 4 to page 9 leaves the content of 4 just before
    // that of 9, so Undo leads back to 4. After the flip, shownPage could no longer tell where the
    // reader came from.
    setCurrentContentToList();
    setFlipToList(m_document->flipdoc()->GetContent(page), false);
    m_bookView->FlipToPage(page);
    InitializeMenuState();
}

void CMainFrame::slotFlipToPageNo()
{
    frmFlipToPage dialog(m_bookView->pageCount(), this);
    if (dialog.exec() == QDialog::Accepted)
        flipToPage(dialog.page());
}

void CMainFrame::slotFlipToFileName()
{
    const IContent *const main = m_document->GetMainContent();
    const QFileInfo album(m_albumPath);
    // A folder album is its own base, any other album uses the folder that its file lies in. The
    // slash at the end stops a mere common beginning from matching: with the base /a/b/, the file
    // /a/b/x.jpg is listed as x.jpg, while /a/bc/x.jpg keeps its full path.
    const QString folder = (album.isDir() ? album.absoluteFilePath() : album.absolutePath()) + '/';
    QStringList files;
    QList<const IContent *> pages;
    for (int i = 0; main && i < main->getContentCount(); ++i) {
        const QString url = contentUrl(main->getContent(i));
        if (url.isEmpty())
            continue;
        // files and pages grow together, and contents without a file are skipped in both, so the
        // number that the dialog returns is also the right index into pages.
        files.append(url.startsWith(folder) ? url.sliced(folder.size()) : url);
        pages.append(main->getContent(i));
    }
    frmFlipToFile dialog(files, this);
    if (dialog.exec() == QDialog::Accepted)
        flipToPage(m_document->flipdoc()->GetPageNoOfContent(pages[dialog.file()]));
}

void CMainFrame::slotToolsAutoFlipping()
{
    ToggleAutoFlipButton();
    // The event is handled only after control is back in the event loop, when the button has
    // already changed. Qt takes ownership of a posted event and deletes it.
    QCoreApplication::postEvent(this, new CMsgEvent(ToggleAutoFlipEvent));
}

void CMainFrame::slotToolsFlippingControl()
{
    if (const CPageWidget *const page = shownPage()) {
        // Made at the first use and kept for later ones, so the page numbers are handed over each
        // time it opens.
        if (!m_flippingControl)
            m_flippingControl = new frmFlippingControl(m_bookView, this);
        // The second number is the last page's, counted from 0: with 10 pages it is 9.
        m_flippingControl->open(page->agent()->pageNo(), m_bookView->pageCount() - 1);
    }
}

void CMainFrame::slotToolsKeepAspectRatio()
{
    m_keepAspectRatio = !m_keepAspectRatio;
    InitializeMenuState();
}

void CMainFrame::slotOptionsAutoFlipping()
{
    if (EditAutoFlipOption(this, document()))
        setModified(true);
}

void CMainFrame::slotOptionsMoreOptions()
{
    m_pageCommands->MoreOptions(CMoreOptions::BookCover);
}

void CMainFrame::slotOptionsRefreshThumbnails()
{
    CpwFlp::SaveAllPages(); // thumbnails show what the files hold
    const IContent *const main = m_document->GetMainContent();
    // Each content is marked as changed before updateThumbnails touches the shown pages. Without a
    // main content the loop does not run.
    for (int i = 0; main && i < main->getContentCount(); ++i)
        main->getContent(i)->SetContentChange(true);
    updateThumbnails();
}

void CMainFrame::updateThumbnails()
{
    for (const _ESide side : {SIDE_Left, SIDE_Right}) {
        // The hold is a temporary, so it is taken and released within this one statement. What it
        // brings about happens in its constructor and destructor.
        if (const CPageWidget *const page = shownPage(side))
            CImageHold {page->agent()}; // an overview begins at once
    }
}

void CMainFrame::slotOptionsClearHistory()
{
    m_commands->impClearHistory();
}

void CMainFrame::slotHelpContents()
{
    showHelpPage(this, "System/Help/Contents.htm");
}

void CMainFrame::slotHelpAbout()
{
    frmAbout(this, "System/MacLVPro About.jpg", "macLVPro.app/Contents/Info.plist", {170, 70})
        .exec();
}

void CMainFrame::SelectedImageFilePrint(const QString &path)
{
    m_pageCommands->PrintImage(path);
}

void CMainFrame::SelectedFileInformation(const QString &path)
{
    m_commands->impFileInformation(path);
}

void CMainFrame::SelectedFileSaveAs(const QString &path)
{
    // Edits still in the editor must reach the files first. If that fails, the command stops, so
    // that no outdated file is saved elsewhere.
    if (m_commands->savePages())
        m_commands->impPageSaveAs(path);
}

// The picture of a picture page is all of it: the page goes as well.
QString CMainFrame::SelectedFileMoveTo(const QString &path)
{
    if (!m_commands->savePages())
        return {};
    for (const _ESide side : {SIDE_Left, SIDE_Right}) {
        const CFlpPgWidget *const editor = editorOf(side);
        // The page goes along only if its own picture is selected and that picture is the file in
        // question. The caller then gets an empty text, just as when saving the pages has failed.
        if (editor && editor->hasOwnSelection() && editor->page()->ContentUrl() == path) {
            m_commands->impPageMoveTo(path, editor->page()->Content());
            return {};
        }
    }
    // Null stands for no page: only the file is moved.
    return m_commands->impPageMoveTo(path, nullptr);
}

QString CMainFrame::SelectedFileRename(const QString &path)
{
    return m_commands->savePages() ? m_commands->impPageRename(path) : QString();
}

std::optional<PictureTurn> CMainFrame::askPictureTurn(const QString &path)
{
    CImageRotate dialog(path, this);
    // A cancelled dialog gives an empty optional, which cannot be confused with any turn the user
    // might choose.
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.turn()) : std::nullopt;
}

std::optional<PictureSizeChange> CMainFrame::askPictureSize(QSize present)
{
    CImageResize dialog(present, this);
    if (dialog.exec() != QDialog::Accepted)
        return std::nullopt;
    const PictureSizing sizing = dialog.sizing();
    // The dialog's answer is a rule for sizing, and it is applied here to the present size, so the
    // caller receives a finished size.
    return PictureSizeChange {sizing.sizeFor(present), sizing.keepOriginal};
}

void CMainFrame::SelectedFilePreview(const QString &path)
{
    if (path.isEmpty() || !QFileInfo::exists(path))
        return;
    // LoadAll takes no path, so the path must be set before the call.
    CFullScreen::setUrl(path);
    CFullScreen::LoadAll();
}

void CMainFrame::slotEditLeftPageAnnotation()
{
    InsertAnnotationInPage(editorOf(SIDE_Left));
}

void CMainFrame::slotEditRightPageAnnotation()
{
    InsertAnnotationInPage(editorOf(SIDE_Right));
}

void CMainFrame::slotLeftPageMultiMediaObject()
{
    InsertMultiMediaObject(editorOf(SIDE_Left));
}

void CMainFrame::slotRightPageMultiMediaObject()
{
    InsertMultiMediaObject(editorOf(SIDE_Right));
}

// An empty one in the lower half of the page, open for typing.
void CMainFrame::InsertAnnotationInPage(CPgWidget *page)
{
    auto *const editor = qobject_cast<CFlpPgWidget *>(page);
    if (!editor)
        return;
    const int width = editor->width();
    const int height = editor->height();
    // On a page of 600 by 500 this gives x 100, y 300, width 400 and height 100. The divisions
    // come first and drop their remainders, so the box can be a few pixels smaller than the exact
    // fractions.
    editor->InsertAnnotation({}, {}, {width / 6, height / 5 * 3, width / 3 * 2, height / 5});
    editor->slotEditAnnotation();
}

// Pictures that the user chooses are copied to the album's files, unless they are there already.
void CMainFrame::InsertMultiMediaObject(CPgWidget *page)
{
    // The file dialog and the message run event loops of their own, during which the editor can be
    // destroyed. A QPointer then becomes null, which is why it is tested again before each
    // insertion. An album without a path has no folder to copy to.
    const QPointer<CFlpPgWidget> editor = qobject_cast<CFlpPgWidget *>(page);
    if (!editor || m_albumPath.isEmpty())
        return;
    const QFileInfo album(m_albumPath);
    const QStringList files = QFileDialog::getOpenFileNames(
        this, tr("Insert Image Object"), album.isDir() ? m_albumPath : album.absolutePath(),
        tr("Images (*.png *.PNG *.xpm *.XPM *.jpg *.JPG *.jpeg *.JPEG *.bmp *.BMP)"));
    if (files.isEmpty())
        return;
    // Worked out apart from the attempt to make the folder, because the message needs its name
    // when that attempt returns nothing.
    const QString folder = AlbumFilesFolder(albumPath());
    if (MakeAlbumFilesFolder(albumPath()).isEmpty()) {
        showMessage(this,
                    tr("The destination directory '%1'\n does not exist. Can not copy "
                       "files to this directory.")
                        .arg(folder));
        return;
    }
    QStringList pictures;
    QStringList missing;
    for (const QString &file : files) {
        const QString known = FindFile(folder + u'/' + QFileInfo(file).fileName());
        // An equal name is not enough. If the album already has a cat.jpg, the chosen cat.jpg is
        // taken from there only when the bytes are the same; a different picture of that name goes
        // to the files to be copied.
        if (haveSameBytes(file, known))
            pictures.append(known);
        else
            missing.append(file);
    }
    // Copied pictures follow those already present, whatever the order of choice. Choosing A, B
    // and C with only B in the album inserts B first and then the copies.
    if (!missing.isEmpty())
        pictures += m_commands->copyToAlbum(missing);
    for (const QString &picture : pictures) {
        if (editor)
            editor->InsertMultiMediaObject(picture);
    }
}

// Only one of the two pages has a selection.
void CMainFrame::slotEditSelectionCut()
{
    for (const _ESide side : {SIDE_Left, SIDE_Right}) {
        // Both editors are asked without a test, so Cut has to leave a page without a selection as
        // it is. The same holds for Copy below.
        if (CFlpPgWidget *const editor = editorOf(side))
            editor->Cut();
    }
}

void CMainFrame::slotEditSelectionCopy()
{
    for (const _ESide side : {SIDE_Left, SIDE_Right}) {
        if (CFlpPgWidget *const editor = editorOf(side))
            editor->Copy();
    }
}

bool CMainFrame::hasSelection() const
{
    const CFlpPgWidget *const left = editorOf(SIDE_Left);
    const CFlpPgWidget *const right = editorOf(SIDE_Right);
    return (left && left->hasSelection()) || (right && right->hasSelection());
}

// Unsaved edits give way to what the files hold.
void CMainFrame::slotViewRefresh()
{
    for (const _ESide side : {SIDE_Left, SIDE_Right}) {
        // The cast gives null for an empty side and for pages of another kind, which have nothing
        // to reload here.
        if (auto *page = qobject_cast<CpwFlp *>(shownPage(side)))
            page->ReloadFlpFile();
    }
}

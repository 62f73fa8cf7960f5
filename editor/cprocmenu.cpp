#include "editor/cprocmenu.h"

#include "album/icontent.h"
#include "album/mediatypes.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cfullscreen.h"
#include "content/cidxwidget.h"
#include "content/cpagewidget.h"
#include "dialogs/messages.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "flip/ccustomflipview.h"
#include "flp/cflpclipboard.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "pageeditor/cpwflp.h"

#include <QClipboard>
#include <QSet>

#include <utility>

namespace
{

// The desktop's clipboard only says what kind of thing was copied last.
const QString CopiedPage = QStringLiteral("Copy Page");
const QString CutPages = QStringLiteral("Cut Selection");

void setClipboard(const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
}

void forgetCopiedItem()
{
    if (g_pFlpClipBoard)
        g_pFlpClipBoard->setCopiedItem(nullptr);
}

} // namespace

CProcMenu::CProcMenu(CMainFrame *mainFrame)
    : m_MainFrame(mainFrame)
{
}

CIdxWidget *CProcMenu::indexWidget() const
{
    return qobject_cast<CIdxWidget *>(getIdxWidget());
}

// The page that a command was opened on. The menu of an item on a page names only its editor.
CPageWidget *CProcMenu::popupWidget() const
{
    return m_ActiveWidget ? m_ActiveWidget->pageWidget()
                          : m_MainFrame->bookView()->m_PopupPageWidget.data();
}

IContent *CProcMenu::popupContent() const
{
    const CPageWidget *const page = popupWidget();
    return page ? page->Content() : nullptr;
}

IContent *CProcMenu::mainContent() const
{
    return m_MainFrame->document()->GetMainContent();
}

void CProcMenu::pagesChanged()
{
    CFlipdoc *const document = m_MainFrame->document()->flipdoc();
    ++document->pageNumberChanges;
    ++document->fileNameChanges;
    m_MainFrame->setModified(true);
    m_MainFrame->setMenuToolBarState();
}

void CProcMenu::flipTo(IContent *target)
{
    m_MainFrame->setCurrentContentToList();
    if (!target)
        return;
    m_MainFrame->setFlipToList(target, false);
    m_MainFrame->bookView()->FlipToContent({}, target);
    m_MainFrame->InitializeMenuState();
}

void CProcMenu::FlipToFrontCover()
{
    flipTo(m_MainFrame->document()->frontCover());
}

void CProcMenu::FlipToBackCover()
{
    flipTo(m_MainFrame->document()->backCover());
}

void CProcMenu::FlipToOverview()
{
    flipTo(m_MainFrame->document()->overviewContent());
}

void CProcMenu::FlipToContent()
{
    flipTo(m_MainFrame->document()->tocContent());
}

void CProcMenu::FlipToFirstPage()
{
    IContent *const first = mainContent() ? mainContent()->getContent(0) : nullptr;
    flipTo(first ? first : mainContent()); // a centerfold may begin a page later
}

void CProcMenu::FlipToIndex()
{
    flipTo(m_MainFrame->document()->indexContent());
}

void CProcMenu::PreviewPlay()
{
    if (!CBatch::m_CurSelectedContent)
        return;
    CFullScreen::setContent(CBatch::m_CurSelectedContent);
    CFullScreen::LoadAll();
}

void CProcMenu::Information()
{
    if (CBatch::m_CurSelectedContent)
        m_MainFrame->commands()->impFileInformation(getUrl(CBatch::m_CurSelectedContent).trimmed());
}

// All selected pages when the current one is among them.
void CProcMenu::MovePage()
{
    IContent *const page = CBatch::m_CurSelectedContent;
    if (!page)
        return;
    if (!CBatch::m_BatchSelected.contains(page))
        CBatch::m_BatchSelected = {page};
    m_MainFrame->runCommand([this] { m_MainFrame->commands()->impBatchMoveFiles(); });
    DeselectAll();
}

void CProcMenu::CopyPage()
{
    setClipboard(CopiedPage);
    IContent *const content = popupContent();
    if (!content)
        return;
    CBatch::m_CopyList = {content};
    forgetCopiedItem();
    m_MainFrame->setMenuToolBarState();
}

// The copy shows the same file and stands before the copied page.
void CProcMenu::CopyPaste()
{
    if (!popupContent() || CBatch::m_CopyList.isEmpty())
        return;
    const IContent *const copied = CBatch::m_CopyList.first();
    CCustomFlipview *const view = m_MainFrame->bookView();
    view->SavePgWidget(); // the copy reads the page from its file
    IContent *parent = nullptr;
    const int index = copied->ContentIndex(parent);
    if (!parent)
        return;
    view->setSaveContent(popupContent());
    if (m_MainFrame->document()->Guarded_AddContent(parent, index, getUrl(copied),
                                                    copied->GetSupportedMime()))
        pagesChanged();
}

void CProcMenu::repaintEntry(const IContent *content) const
{
    const CIdxWidget *const page = indexWidget();
    if (CIdxObject *const entry = page ? page->getObjFromContent(content) : nullptr)
        entry->repaint();
}

void CProcMenu::repaintIndexPages() const
{
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    m_MainFrame->bookView()->GetFaceWidgets(left, right);
    for (const CPageWidget *page : {left, right}) {
        if (page && qobject_cast<CIdxWidget *>(page->host()))
            page->host()->update();
    }
}

void CProcMenu::cut(const QList<IContent *> &contents)
{
    const QList<IContent *> former = std::exchange(CBatch::m_CutList, contents);
    CBatch::m_CopyList.clear();
    for (const IContent *content : former + contents)
        repaintEntry(content);
    m_MainFrame->setMenuToolBarState();
}

void CProcMenu::CutPage()
{
    setClipboard(CutPages);
    forgetCopiedItem();
    IContent *const content = indexWidget() ? CBatch::m_CurSelectedContent : popupContent();
    cut(content ? QList {content} : QList<IContent *>());
}

void CProcMenu::CutSelection()
{
    const CIdxWidget *const page = indexWidget();
    if (!page)
        return;
    setClipboard(CutPages);
    IContent *const current = CBatch::m_CurSelectedContent;
    QList<IContent *> contents;
    if (CBatch::m_BatchSelected.contains(current))
        contents = CBatch::m_BatchSelected;
    else if (current)
        contents = {current};
    contents.removeIf([page](IContent *content) { return !page->getObjFromContent(content); });
    cut(contents);
}

void CProcMenu::Paste()
{
    const QString kind = QGuiApplication::clipboard()->text().toLower();
    if (kind == FlpItemCopied.toLower()) {
        if (m_ActiveWidget) {
            m_ActiveWidget->Paste();
            m_MainFrame->setModified(true);
        }
    } else if (kind == CutPages.toLower()) {
        CutPaste();
    } else if (kind == CopiedPage.toLower()) {
        CopyPaste();
    }
}

void CProcMenu::CutPaste()
{
    if (!indexWidget())
        CBatch::m_CurSelectedContent = popupContent();
    IContent *const target = CBatch::m_CurSelectedContent;
    // On a cover or a generated page the cut pages have no place to go to.
    if (!target || CBatch::m_CutList.isEmpty() || target->getParentContent() != mainContent())
        return;
    mainContent()->MoveContentsTo(CBatch::m_CutList, target);
    CBatch::m_CutList.clear();
    QCoreApplication::postEvent(m_MainFrame->bookView(), new CMsgEvent(ContentsReorderedEvent));
    pagesChanged();
}

bool CProcMenu::removeGeneratedPage(const IContent *page)
{
    CIndexOpf *const document = m_MainFrame->document();
    if (page == document->overviewContent())
        document->SetThumbnail(false, -1);
    else if (page == document->tocContent())
        document->SetTocContent(false, -1);
    else if (page == document->indexContent())
        document->SetIndexContent(false, -1);
    else
        return false;
    return true;
}

void CProcMenu::DeletePage()
{
    CCustomFlipview *const view = m_MainFrame->bookView();
    const CIdxWidget *const index = indexWidget();
    IContent *page = index ? CBatch::m_CurSelectedContent : popupContent();
    if (index && !page)
        page = index->pageWidget()->Content();
    if (!page)
        return;
    CBatch::m_CurSelectedContent = page;
    if (!index)
        CBatch::m_BatchSelected = {page};
    view->setSaveContent(nullptr);
    if (removeGeneratedPage(page)) {
        if (!index)
            CBatch::m_BatchSelected.clear();
    } else if (page->getParentContent() == mainContent()) {
        CMsgEvent removePages(RemovePagesEvent);
        QCoreApplication::sendEvent(view, &removePages);
        CBatch::m_BatchSelected.clear();
    } else { // a cover
        return;
    }
    pagesChanged();
}

void CProcMenu::InsertPage()
{
    const IContent *const current = CBatch::m_CurSelectedContent;
    if (!current)
        return;
    const QString path = CpwFlp::SaveEmptyFlpFile();
    if (path.isEmpty()) {
        showMessage(m_MainFrame, tr("The new page could not be written into the album's folder."));
        return;
    }
    m_MainFrame->bookView()->setSaveContent(nullptr);
    IContent *parent = nullptr;
    const int index = current->ContentIndex(parent);
    IContent *const page = m_MainFrame->document()->Guarded_AddContent(
        mainContent(), parent == mainContent() ? index : 0, path, PageMediaType);
    if (!page)
        return;
    m_MainFrame->bookView()->ResetToContent({}, page, 0);
    pagesChanged();
}

void CProcMenu::BatchSelect()
{
    IContent *const content = CBatch::m_CurSelectedContent;
    if (!content)
        return;
    if (!CBatch::m_BatchSelected.contains(content))
        CBatch::m_BatchSelected.append(content);
    repaintEntry(content);
    m_MainFrame->DrawBatchSelectImage();
}

void CProcMenu::BatchDeselect()
{
    if (!CBatch::m_CurSelectedContent)
        return;
    CBatch::m_BatchSelected.removeOne(CBatch::m_CurSelectedContent);
    repaintEntry(CBatch::m_CurSelectedContent);
    m_MainFrame->DrawBatchSelectImage();
}

void CProcMenu::SelectAll()
{
    QList<IContent *> &selected = CBatch::m_BatchSelected;
    const QSet<IContent *> before(selected.cbegin(), selected.cend());
    for (int i = 0; i < mainContent()->getContentCount(); ++i) {
        IContent *const content = mainContent()->getContent(i);
        if (!before.contains(content))
            selected.append(content);
    }
    repaintIndexPages();
    m_MainFrame->DrawBatchSelectImage();
}

void CProcMenu::DeselectAll()
{
    CBatch::m_BatchSelected.clear();
    repaintIndexPages();
    m_MainFrame->DrawBatchSelectImage();
}

void CProcMenu::Annotate()
{
    if (m_ActiveWidget)
        m_ActiveWidget->Annotate();
}

void CProcMenu::MultiMediaObject()
{
    if (m_ActiveWidget)
        m_ActiveWidget->MultiMediaObject();
}

// The pages from this one on have changed their places.
void CProcMenu::showFrom(IContent *content, int offset)
{
    CCustomFlipview *const view = m_MainFrame->bookView();
    view->ResetContentsFrom(content);
    view->ResetToContent({}, content, offset);
    view->update();
    pagesChanged();
}

void CProcMenu::Centerfold()
{
    IContent *const content = popupContent();
    if (!content)
        return;
    content->setCenterfold(!content->getCenterfold());
    showFrom(content);
}

void CProcMenu::Centerfold(bool on, int first, int last)
{
    const int end = last < 0 ? mainContent()->getContentCount() : last + 1;
    for (int i = first; i < end; ++i) {
        if (IContent *const content = mainContent()->getContent(i))
            content->setCenterfold(on);
    }
    if (IContent *const content = mainContent()->getContent(first))
        showFrom(content);
}

void CProcMenu::AutoFlipping()
{
    m_MainFrame->slotToolsAutoFlipping();
}

void CProcMenu::Exit()
{
    if (QWidget *const window = CApplication::mainWidget())
        window->close();
}

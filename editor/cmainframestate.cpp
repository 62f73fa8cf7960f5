/*
 * Works out which menu items and toolbar buttons can be used at the moment and shows it in the
 * window. bookState takes a snapshot of the two shown pages, the album and the clipboards.
 * InitializeMenuState, setToolBarState and DrawBatchSelectImage each take a fresh one and
 * translate it, so they have to be called again after a change; setMenuToolBarState runs all
 * three. Menu items are found by their text keys in m_menuItems, and the marks come from a list
 * shared through CBatch.
 */
#include "editor/cmainframe.h"

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "album/mediatypes.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cpagewidget.h"
#include "content/ipluginpagefactory.h"
#include "flip/ccustomflipview.h"
#include "flp/cflpclipboard.h"
#include "flp/cflppage.h"

#include <QAction>
#include <QStatusBar>

// What the states depend on.
struct CMainFrame::BookState {
    // The defaults describe a side with nothing on it, so an item that depends on such a side ends
    // up disabled without a special case.
    struct Side {
        bool isShown = false;
        bool isPage = false; // a page file or a picture file, not a generated page
        bool isPicture = false;
        bool isAlbumPage = false; // neither a cover nor a generated page
        bool isMarked = false; // for the batch commands
        bool isCenterfold = false;
    };

    bool isOpen = false;
    bool isCover = false; // the front or the back cover lies on top
    bool isEmptyAlbum = false;
    bool canPaste = false;
    Side left;
    Side right;
};

CMainFrame::BookState CMainFrame::bookState() const
{
    // The fields are filled in the order of what they need. A page without content still counts as
    // shown, but all else about it stays false.
    const auto stateOf = [this](const CPageWidget *page) {
        BookState::Side side;
        IContent *const content = page ? page->Content() : nullptr;
        side.isShown = page != nullptr;
        if (!content)
            return side;
        // A page can lack a factory, and then it counts as neither a page nor a picture.
        const IPluginPageFactory *type = page->PageFactory();
        side.isPage = type && type->GetSupportedMime() == PageMediaType;
        // An edited picture has a page file. Its page type is still a picture's.
        side.isPicture = side.isPage && !isPageFile(page->ContentUrl());
        // This builds on isPage, so what is not a page file or picture is excluded before the
        // parent is compared.
        side.isAlbumPage =
            side.isPage && content->getParentContent() == m_document->GetMainContent();
        side.isMarked = CBatch::m_BatchSelected.contains(content);
        side.isCenterfold = content->getCenterfold();
        return side;
    };

    BookState state;
    state.isOpen = isOpen();
    // Set before the early return, so it holds without an open album too. Whoever uses it for a
    // command has to ask for isOpen as well.
    state.canPaste = canPaste();
    if (!state.isOpen)
        return state;
    const CPageWidget *const left = shownPage(SIDE_Left);
    const CPageWidget *const right = shownPage(SIDE_Right);
    state.left = stateOf(left);
    state.right = stateOf(right);
    // The back cover is looked for on the left and the front cover on the right. The contents are
    // tested for null first, because an album without that cover could give null too, and two
    // nulls would compare as equal.
    state.isCover = (left && left->Content() && left->Content() == m_document->backCover())
        || (right && right->Content() && right->Content() == m_document->frontCover());
    const IContent *const main = m_document->GetMainContent();
    // A missing main content does not count as an empty album.
    state.isEmptyAlbum = main && main->getContentCount() == 0;
    return state;
}

bool CMainFrame::canPaste() const
{
    // Any one source is enough: copied pages, cut pages, or an item on the page editor's
    // clipboard, which itself may not exist.
    return !CBatch::m_CopyList.isEmpty() || !CBatch::m_CutList.isEmpty()
        || (g_pFlpClipBoard && g_pFlpClipBoard->copiedItem());
}

// Items without a command are not in the table and stay disabled.
void CMainFrame::setItemEnabled(const QString &key, bool on)
{
    if (QAction *item = m_menuItems.value(key))
        item->setEnabled(on);
}

void CMainFrame::setItemChecked(const QString &key, bool on)
{
    if (QAction *item = m_menuItems.value(key)) {
        // Only a checkable action can show a check mark, so this comes before the mark is set.
        item->setCheckable(true);
        item->setChecked(on);
    }
}

void CMainFrame::InitializeMenuState()
{
    // Removed pages must leave the history before canGoBack and canGoForward are asked below, or
    // Undo and Redo could be offered with nowhere to go.
    if (m_document)
        m_flipToHistory.dropRemoved(m_document->rootContent());
    const BookState state = bookState();
    const bool isOpen = state.isOpen;
    // With a cover on top the album is open but not inside, which turns off the commands that
    // would move, delete or turn a page.
    const bool isInside = isOpen && !state.isCover;
    // This counts marks in the whole list, also those on pages that are not shown.
    const bool anyMarked = !CBatch::m_BatchSelected.isEmpty();

    const auto enable = [this](bool on, std::initializer_list<const char *> keys) {
        for (const char *key : keys)
            setItemEnabled(key, on);
    };
    // The items for the left and the right page, each by a question about its side.
    const auto enableSides = [&](bool on, const QString &key, auto question) {
        // The key Edit-Cut, for example, leads to the items Edit-Cut-Left and Edit-Cut-Right.
        setItemEnabled(key + "-Left", on && question(state.left));
        setItemEnabled(key + "-Right", on && question(state.right));
    };
    using Side = BookState::Side;
    const auto isShown = [](const Side &side) { return side.isShown; };
    const auto isPage = [](const Side &side) { return side.isPage; };

    enable(isOpen, {"File-Save", "File-Save As", "File-Print"});

    enable(isOpen, {"Folder-Copy From"});
    for (const char *key : {"Folder-Save As", "Folder-Move To", "Folder-Rename", "Folder-Delete"}) {
        setItemEnabled(key, isInside);
        enableSides(isInside, key, isPage);
    }

    enable(isOpen,
           {"Edit-Batch", "Edit-Insert Annotation", "Edit-Insert Image", "Edit-Page Properties"});
    enable(isInside,
           {"Edit-Copy", "Edit-Cut", "Edit-Rotate", "Edit-Size Change", "Edit-Insert Page",
            "Edit-Delete Page"});
    setItemEnabled("Edit-Paste", isOpen && state.canPaste);
    setItemChecked("Edit-Select Objects", m_selectObjects);

    enable(isOpen, {"Edit-Batch-Select"});
    enable(isOpen && anyMarked,
           {"Edit-Batch-Deselect", "Edit-Batch-Rotate", "Edit-Batch-Size", "Edit-Batch-Copy",
            "Edit-Batch-Move", "Edit-Batch-Delete"});
    enableSides(isInside, "Edit-Batch-Select",
                [](const Side &side) { return side.isPage && !side.isMarked; });
    enableSides(isInside, "Edit-Batch-Deselect",
                [](const Side &side) { return side.isPage && side.isMarked; });
    // This asks the list alone, so marks can be cleared even while a cover lies on top.
    setItemEnabled("Edit-Batch-Deselect-All", anyMarked);

    enableSides(isInside, "Edit-Cut", isPage);
    enableSides(isInside, "Edit-Copy", isPage);
    for (const char *turn : {"-90", "+90", " 180", ""}) {
        // The turn is appended as it stands, so the keys read Edit-Rotate-Left-90,
        // Edit-Rotate-Left+90 and Edit-Rotate-Left 180, the last one with its blank. A picture
        // that has been edited has a page file and is therefore not offered for turning.
        setItemEnabled(QStringLiteral("Edit-Rotate-Left") + turn, isInside && state.left.isPicture);
        setItemEnabled(QStringLiteral("Edit-Rotate-Right") + turn,
                       isInside && state.right.isPicture);
    }
    enableSides(isInside, "Edit-Size Change", isPage);
    enableSides(isOpen, "Edit-Insert Annotation", isPage);
    enableSides(isOpen, "Edit-Insert Image", isPage);
    // An empty album has no page to insert beside, so both sides are offered. The insert handlers
    // then fall back on whatever page is shown.
    enableSides(isInside, "Edit-Insert Page",
                [&](const Side &side) { return side.isPage || state.isEmptyAlbum; });
    enable(isOpen,
           {"Edit-Insert Page-Overview", "Edit-Insert Page-Contents", "Edit-Insert Page-Index"});
    enableSides(isInside, "Edit-Delete Page", isShown);
    enableSides(isOpen, "Edit-Page Properties", isShown);

    enable(isOpen,
           {"View-Preview", "View-Information", "View-Entire Book", "View-Left Page",
            "View-Right Page", "View-Refresh", "View-Entire Book-2-Page",
            "View-Entire Book-Centerfold"});
    enableSides(isOpen, "View-Preview", isShown);
    enableSides(isOpen, "View-Information", isShown);
    const auto setMode = [this](const QString &key, const Side &side) {
        for (const bool centerfold : {false, true}) {
            const QString item = key + (centerfold ? "-Centerfold" : "-2-Page");
            setItemEnabled(item, side.isShown);
            // The two items act as a pair: for a shown page exactly one is checked, for an empty
            // side neither. A centerfold page checks the item ending in -Centerfold and clears the
            // one ending in -2-Page.
            setItemChecked(item, side.isShown && side.isCenterfold == centerfold);
        }
    };
    setMode("View-Left Page", state.left);
    setMode("View-Right Page", state.right);
    setItemChecked("View-Toolbar", m_toolBar && !m_toolBar->isHidden());

    enable(isOpen,
           {"Flip To-Overview", "Flip To-Contents", "Flip To-Index", "Flip To-First",
            "Flip To-Front", "Flip To-Back", "Flip To-Page", "Flip To-File"});
    setItemEnabled("Flip To-Undo", isOpen && m_flipToHistory.canGoBack());
    setItemEnabled("Flip To-Redo", isOpen && m_flipToHistory.canGoForward());

    enable(isOpen, {"Tools-Control", "Tools-Auto"});
    setItemChecked("Tools-Ratio", m_keepAspectRatio);

    enable(isOpen,
           {"Options-Background-Music", "Options-Auto", "Options-More", "Options-Thumbnails"});
    // isMusicOn goes through m_document without a test, so it may be asked only with an open
    // album. Without one the disabled item keeps its last check mark.
    if (isOpen)
        setItemChecked("Options-Background-Music", isMusicOn());
}

bool CMainFrame::isMusicOn() const
{
    // Needs a document. An album without these settings counts as having its music off.
    const auto &switches = m_document->flipdoc()->miscellaneous;
    return switches && switches->backgroundMusic;
}

void CMainFrame::setToolBarState()
{
    const BookState state = bookState();
    const auto set = [this](bool on, std::initializer_list<Tool> tools) {
        for (const Tool tool : tools)
            toolButton(tool)->setAvailable(on);
    };
    set(state.isOpen, {CopyFromTool, OverviewTool});
    set(state.isOpen && state.canPaste, {PasteTool});
    set(state.left.isAlbumPage, {CopyLTool});
    set(state.right.isAlbumPage, {CopyRTool});
    set(state.left.isPage, {InsertLTool, AnnotateLTool});
    set(state.right.isPage, {InsertRTool, AnnotateRTool});

    const auto setSwitch = [this, &state](Tool tool, bool isOn) {
        toolButton(tool)->setAvailable(state.isOpen);
        // The pressed look is laid over the availability set just before. For a switch that is
        // off, setAvailable is the only call.
        if (state.isOpen && isOn)
            toolButton(tool)->setToolButton(CMacToolButton::Clicked);
    };
    setSwitch(AutoflipTool, m_isAutoFlipping);
    setSwitch(SelectTool, m_selectObjects);
    // The test has to stand here although setSwitch asks for isOpen too: the argument is worked
    // out before the call, and isMusicOn needs a document.
    setSwitch(AudioTool, state.isOpen && isMusicOn());
}

void CMainFrame::DrawBatchSelectImage()
{
    const BookState state = bookState();
    // A status bar hides its ordinary widgets while a temporary message is shown, so the message
    // is cleared before the marks are set.
    statusBar()->clearMessage();
    // Only album pages show a mark, so a marked cover is in the list but gets no sign here.
    m_statusWidget->setMarks(state.left.isMarked && state.left.isAlbumPage,
                             state.right.isMarked && state.right.isAlbumPage);
}

void CMainFrame::setMenuToolBarState()
{
    setToolBarState();
    InitializeMenuState();
    DrawBatchSelectImage();
}

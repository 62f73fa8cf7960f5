#include "editor/cmainframe.h"

#include "content/cbatch.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "Kernel/launch.h"
#include "platform/appevents.h"

#include <QApplication>
#include <QFileInfo>
#include <QMenuBar>

#include <algorithm>
#include <utility>

// One line of the menus. A line with deeper ones behind it is a submenu, one without a title a
// separator. An item without a slot leads to a web page that does not exist, or to a program that
// is not installed: it stays disabled, and so does a submenu or button that offers nothing else.
struct CMainFrame::MenuEntry {
    int depth;
    const char *title = nullptr;
    const char *key = ""; // by which its state is set
    Slot slot = nullptr;
    const char *shortcut = "";
};

template<auto command> void CMainFrame::runPageCommand()
{
    (m_pageCommands.get()->*command)();
}

template<auto command> void CMainFrame::runBatchCommand()
{
    CBatch::m_CurSelectedContent = nullptr;
    m_pageCommands->m_ActiveWidget = nullptr;
    (m_pageCommands.get()->*command)();
}

template<auto command, _ESide side> void CMainFrame::runPictureCommand()
{
    runOnContent(shownPage(side), command);
}

template<auto command> void CMainFrame::runFileCommand()
{
    (m_commands.get()->*command)();
}

template<auto command, _ESide side> void CMainFrame::runFileCommand()
{
    (m_commands.get()->*command)(side);
}

void CMainFrame::setupMenus()
{
    using F = CMainFrame;
    using Files = CMainFrameImp;
    constexpr _ESide Left = SIDE_Left;
    constexpr _ESide Right = SIDE_Right;
    const Slot burn = AppInstalled(appevents::CdBuilderCode) ? &F::slotCreateAlbumCD : nullptr;
    const MenuEntry entries[] = {
        {0, "&File", "File"},
        {1, "&New Book", "", &F::slotFileNew, "Ctrl+N"},
        {1, "&Open Book", "", &F::slotFileOpen, "Ctrl+O"},
        {1},
        {1, "&Save", "File-Save", &F::slotFileSave, "Ctrl+S"},
        {1, "Save &As...", "File-Save As", &F::slotFileSaveAs, "Ctrl+Shift+S"},
        {1, "&Print", "File-Print", &F::runPageCommand<&CRepMenu::PrintAllPages>, "Ctrl+P"},
        {1},
        {1, "&Exit", "", &F::runPageCommand<&CRepMenu::Exit>, "Ctrl+Q"},

        {0, "Fol&der", "Folder"},
        {1, "New Folder...", "", &F::slotFolderNew},
        {1, "Open Folder...", "", &F::slotFolderOpen},
        {1, "Delete Folder...", "", &F::slotFolderDelete},
        {1},
        {1, "Copy From...", "Folder-Copy From", &F::slotFolderCopyFrom},
        {1, "Save As", "Folder-Save As"},
        {2, "Left Page", "Folder-Save As-Left",
         &F::runFileCommand<&Files::impShownPageSaveAs, Left>},
        {2, "Right Page", "Folder-Save As-Right",
         &F::runFileCommand<&Files::impShownPageSaveAs, Right>},
        {1, "Move To", "Folder-Move To"},
        {2, "Left Page", "Folder-Move To-Left",
         &F::runFileCommand<&Files::impShownPageMoveTo, Left>},
        {2, "Right Page", "Folder-Move To-Right",
         &F::runFileCommand<&Files::impShownPageMoveTo, Right>},
        {1, "Rename", "Folder-Rename"},
        {2, "Left Page", "Folder-Rename-Left",
         &F::runFileCommand<&Files::impShownPageRename, Left>},
        {2, "Right Page", "Folder-Rename-Right",
         &F::runFileCommand<&Files::impShownPageRename, Right>},
        {1, "Delete", "Folder-Delete"},
        {2, "Left Page", "Folder-Delete-Left",
         &F::runFileCommand<&Files::impShownPageDelete, Left>},
        {2, "Right Page", "Folder-Delete-Right",
         &F::runFileCommand<&Files::impShownPageDelete, Right>},

        {0, "&Edit", "Edit"},
        {1, "Select Objects", "Edit-Select Objects", &F::slotEditSelectObjects},
        {1, "Batch", "Edit-Batch"},
        {2, "Select", "Edit-Batch-Select"},
        {3, "Left Page", "Edit-Batch-Select-Left", &F::slotEditLeftPageSelect},
        {3, "Right Page", "Edit-Batch-Select-Right", &F::slotEditRightPageSelect},
        {3, "All", "Edit-Batch-Select-All", &F::slotEditAllSelect},
        {2, "Deselect", "Edit-Batch-Deselect"},
        {3, "Left Page", "Edit-Batch-Deselect-Left", &F::slotEditLeftPageDeselect},
        {3, "Right Page", "Edit-Batch-Deselect-Right", &F::slotEditRightPageDeselect},
        {3, "All", "Edit-Batch-Deselect-All", &F::slotEditAllDeselect},
        {2},
        {2, "Rotate...", "Edit-Batch-Rotate", &F::runBatchCommand<&CRepMenu::OtherAngle>},
        {2, "Size Change...", "Edit-Batch-Size", &F::runBatchCommand<&CRepMenu::SizeChange>},
        {2},
        {2, "Copy Files To...", "Edit-Batch-Copy", &F::runFileCommand<&Files::impBatchCopyFiles>},
        {2, "Move Files To...", "Edit-Batch-Move", &F::runFileCommand<&Files::impBatchMoveFiles>},
        {2, "Delete Files", "Edit-Batch-Delete", &F::runFileCommand<&Files::impBatchDeleteFiles>},
        {1, "Cut", "Edit-Cut"},
        {2, "Left Page", "Edit-Cut-Left", &F::slotEditLeftPageCut},
        {2, "Right Page", "Edit-Cut-Right", &F::slotEditRightPageCut},
        {2, "Selection", "Edit-Cut-Selection", &F::slotEditSelectionCut, "Ctrl+X"},
        {1, "Copy", "Edit-Copy"},
        {2, "Left Page", "Edit-Copy-Left", &F::slotEditLeftPageCopy},
        {2, "Right Page", "Edit-Copy-Right", &F::slotEditRightPageCopy},
        {2, "Selection", "Edit-Copy-Selection", &F::slotEditSelectionCopy, "Ctrl+C"},
        {1, "Paste", "Edit-Paste", &F::slotEditPaste, "Ctrl+V"},
        {1},
        {1, "Rotate", "Edit-Rotate"},
        {2, "Left Page -90°", "Edit-Rotate-Left-90",
         &F::runPictureCommand<&CRepMenu::Left90, Left>},
        {2, "Left Page +90°", "Edit-Rotate-Left+90",
         &F::runPictureCommand<&CRepMenu::Right90, Left>},
        {2, "Left Page 180°", "Edit-Rotate-Left 180",
         &F::runPictureCommand<&CRepMenu::By180, Left>},
        {2, "Left Page...", "Edit-Rotate-Left", &F::runPictureCommand<&CRepMenu::OtherAngle, Left>},
        {2},
        {2, "Right Page -90°", "Edit-Rotate-Right-90",
         &F::runPictureCommand<&CRepMenu::Left90, Right>},
        {2, "Right Page +90°", "Edit-Rotate-Right+90",
         &F::runPictureCommand<&CRepMenu::Right90, Right>},
        {2, "Right Page 180°", "Edit-Rotate-Right 180",
         &F::runPictureCommand<&CRepMenu::By180, Right>},
        {2, "Right Page...", "Edit-Rotate-Right",
         &F::runPictureCommand<&CRepMenu::OtherAngle, Right>},
        {1, "Size Change", "Edit-Size Change"},
        {2, "Left Page", "Edit-Size Change-Left",
         &F::runPictureCommand<&CRepMenu::SizeChange, Left>},
        {2, "Right Page", "Edit-Size Change-Right",
         &F::runPictureCommand<&CRepMenu::SizeChange, Right>},
        {1},
        {1, "Insert Annotation", "Edit-Insert Annotation"},
        {2, "Left Page", "Edit-Insert Annotation-Left", &F::slotEditLeftPageAnnotation},
        {2, "Right Page", "Edit-Insert Annotation-Right", &F::slotEditRightPageAnnotation},
        {1, "Insert Image Object", "Edit-Insert Image"},
        {2, "Left Page", "Edit-Insert Image-Left", &F::slotLeftPageMultiMediaObject},
        {2, "Right Page", "Edit-Insert Image-Right", &F::slotRightPageMultiMediaObject},
        {1},
        {1, "Insert Page", "Edit-Insert Page"},
        {2, "Left Page", "Edit-Insert Page-Left", &F::slotEditLeftPageInsertPage},
        {2, "Right Page", "Edit-Insert Page-Right", &F::slotEditRightPageInsertPage},
        {2},
        {2, "Overview Page", "Edit-Insert Page-Overview", &F::slotEditInsertOverviewPage},
        {2, "Contents Page", "Edit-Insert Page-Contents", &F::slotEditInsertContentsPage},
        {2, "Index", "Edit-Insert Page-Index", &F::slotEditInsertIndexPage},
        {1, "Delete Page", "Edit-Delete Page"},
        {2, "Left Page", "Edit-Delete Page-Left", &F::slotEditDeleteLeftPage},
        {2, "Right Page", "Edit-Delete Page-Right", &F::slotEditDeleteRightPage},
        {1},
        {1, "Page Properties", "Edit-Page Properties"},
        {2, "Left Page", "Edit-Page Properties-Left", &F::slotEditLeftPageProperty},
        {2, "Right Page", "Edit-Page Properties-Right", &F::slotEditRightPageProperty},

        {0, "&View", "View"},
        {1, "Preview/Play", "View-Preview"},
        {2, "Left Page", "View-Preview-Left", &F::slotViewLeftPagePreview},
        {2, "Right Page", "View-Preview-Right", &F::slotViewRightPagePreview},
        {1, "Information", "View-Information"},
        {2, "Left Page", "View-Information-Left",
         &F::runFileCommand<&Files::impPageInformation, Left>},
        {2, "Right Page", "View-Information-Right",
         &F::runFileCommand<&Files::impPageInformation, Right>},
        {1},
        {1, "Entire Book", "View-Entire Book"},
        {2, "In 2-Page Mode", "View-Entire Book-2-Page", &F::slotViewEntire2PageMode},
        {2, "In Centerfold Mode", "View-Entire Book-Centerfold", &F::slotViewEntireCenterfoldMode},
        {1, "Left Page", "View-Left Page"},
        {2, "In 2-Page Mode", "View-Left Page-2-Page", &F::slotViewLeftPage2PageMode},
        {2, "In Centerfold Mode", "View-Left Page-Centerfold", &F::slotViewLeftPageCenterfoldMode},
        {1, "Right Page", "View-Right Page"},
        {2, "In 2-Page Mode", "View-Right Page-2-Page", &F::slotViewRightPage2PageMode},
        {2, "In Centerfold Mode", "View-Right Page-Centerfold",
         &F::slotViewRightPageCenterfoldMode},
        {1},
        {1, "Refresh", "View-Refresh", &F::slotViewRefresh},
        {1},
        {1, "Toolbar", "View-Toolbar", &F::slotViewToolbar},

        {0, "F&lip To", "Flip To"},
        {1, "Overview", "Flip To-Overview", &F::runPageCommand<&CRepMenu::FlipToOverview>},
        {1, "Contents", "Flip To-Contents", &F::runPageCommand<&CRepMenu::FlipToContent>},
        {1, "First Page", "Flip To-First", &F::runPageCommand<&CRepMenu::FlipToFirstPage>},
        {1, "Index", "Flip To-Index", &F::runPageCommand<&CRepMenu::FlipToIndex>},
        {1},
        {1, "Front Cover", "Flip To-Front", &F::runPageCommand<&CRepMenu::FlipToFrontCover>},
        {1, "Back Cover", "Flip To-Back", &F::runPageCommand<&CRepMenu::FlipToBackCover>},
        {1},
        {1, "Undo", "Flip To-Undo", &F::slotFlipToUndo},
        {1, "Redo", "Flip To-Redo", &F::slotFlipToRedo},
        {1},
        {1, "Page No...", "Flip To-Page", &F::slotFlipToPageNo},
        {1, "File Name...", "Flip To-File", &F::slotFlipToFileName},

        {0, "&Tools", "Tools"},
        {1, "Flipping Control...", "Tools-Control", &F::slotToolsFlippingControl},
        {1},
        {1, "Auto Flipping", "Tools-Auto", &F::slotMenuAutoFlipping},
        {1},
        {1, "Keep Aspect Ratio when Resize Pictures", "Tools-Ratio", &F::slotToolsKeepAspectRatio},

        {0, "&Cindral", "Cindral"},
        {1, "Create Album CD", "Cindral-AlbumCD", burn},

        {0, "&Options", "Options"},
        {1, "Enable Background Music", "Options-Background-Music", &F::slotAudio},
        {1, "Set Auto Flipping...", "Options-Auto", &F::slotOptionsAutoFlipping},
        {1, "Preferences...", "Options-More", &F::slotOptionsMoreOptions},
        {1},
        {1, "Refresh Thumbnails", "Options-Thumbnails", &F::slotOptionsRefreshThumbnails},
        {1, "Clear History", "Options-Clear", &F::slotOptionsClearHistory},

        {0, "&Help"},
        {1, "Contents", "", &F::slotHelpContents, "F1"},
        {1},
        {1, "More Information"},
        {1, "User Forum"},
        {1, "About", "", &F::slotHelpAbout},
    };

    menuBar()->setNativeMenuBar(false);

    QList<QMenu *> menus; // open at each depth
    QList<QMenu *> allMenus;
    for (const MenuEntry *entry = std::begin(entries); entry != std::end(entries); ++entry) {
        menus.resize(entry->depth);
        QMenu *const parent = menus.isEmpty() ? nullptr : menus.last();
        if (!entry->title) {
            parent->addSeparator();
            continue;
        }
        const auto *next = entry + 1;
        const bool isMenu = next != std::end(entries) && next->depth > entry->depth;
        QAction *action = nullptr;
        if (isMenu) {
            auto *menu =
                parent ? parent->addMenu(tr(entry->title)) : menuBar()->addMenu(tr(entry->title));
            connect(menu, &QMenu::aboutToShow, this, &CMainFrame::slotMenuOpened);
            // Later: the item that was chosen follows the closing. Another menu may open as well.
            const auto forget = [this] {
                m_hasMenuEndedFlipping &= QApplication::activePopupWidget() != nullptr;
            };
            connect(menu, &QMenu::aboutToHide, this, forget, Qt::QueuedConnection);
            menus.append(menu);
            allMenus.append(menu);
            action = menu->menuAction();
        } else {
            action = parent->addAction(tr(entry->title));
            action->setMenuRole(QAction::NoRole);
            action->setShortcut(QKeySequence(entry->shortcut));
            action->setEnabled(entry->slot != nullptr);
            if (const Slot slot = entry->slot) {
                connect(action, &QAction::triggered, this, &CMainFrame::slotMenuActivated);
                connect(action, &QAction::triggered, this,
                        [this, slot] { runCommand([this, slot] { (this->*slot)(); }); });
            }
        }
        action->setObjectName(entry->key);
    }
    m_fileMenu = allMenus.first();

    // What offers nothing stays disabled for good, so its state need not be set.
    const auto isEnabled = [](const QAction *item) {
        return item->isEnabled() && !item->isSeparator();
    };
    for (auto menu = allMenus.crbegin(); menu != allMenus.crend(); ++menu) {
        const QList<QAction *> items = (*menu)->actions();
        for (QAction *item : items) {
            if (isEnabled(item) && !item->objectName().isEmpty())
                m_menuItems.insert(item->objectName(), item);
        }
        const bool isTopMenu = menuBar()->actions().contains((*menu)->menuAction());
        (*menu)->menuAction()->setEnabled(isTopMenu
                                          || std::any_of(items.cbegin(), items.cend(), isEnabled));
    }

    // Their states hold while the submenu is open. Otherwise the keys would stay dead after a
    // look at the menu without a selection; the commands check for themselves.
    for (const QString &key : {QStringLiteral("Edit-Cut"), QStringLiteral("Edit-Copy")}) {
        QAction *const selection = m_menuItems.value(key + "-Selection");
        const QMenu *const menu = m_menuItems.value(key)->menu();
        connect(menu, &QMenu::aboutToShow, selection,
                [this, selection] { selection->setEnabled(hasSelection()); });
        connect(menu, &QMenu::aboutToHide, selection, [selection] { selection->setEnabled(true); });
        addAction(selection); // the keys also work on a cover, where the submenu is off
    }

    showRecentFiles(QStringLiteral("  "));
}

void CMainFrame::slotMenuOpened()
{
    m_hasMenuEndedFlipping |= m_isAutoFlipping;
    slotMenuActivated();
}

// For a user who opens the menu to end the run, it has ended already.
void CMainFrame::slotMenuAutoFlipping()
{
    if (!std::exchange(m_hasMenuEndedFlipping, false))
        slotToolsAutoFlipping();
}

// Any menu that opens, and any item that is chosen, before its own slot: what that slot begins,
// such as a new annotation, shall stay.
void CMainFrame::slotMenuActivated()
{
    stopAutoFlip();
    HideAnnotation(); // a save shall find the text that was just typed
    InitializeMenuState();
}

void CMainFrame::setupToolBar()
{
    struct Button {
        Tool key;
        const char *name;
        const char *label;
        Slot slot;
        bool feedback = true;
    };
    using F = CMainFrame;
    static constexpr Button buttons[] = {
        {NewTool, "New", "Create a new book", &F::slotFileNew},
        {OpenTool, "Open", "Open a book", &F::slotFileOpen},
        {FolderTool, "Folder", "Open a folder", &F::slotFolderOpen},
        {CopyFromTool, "CopyFrom", "Copy file from...", &F::slotFolderCopyFrom},
        {CopyLTool, "CopyL", "Copy left page", &F::slotEditLeftPageCopy},
        {CopyRTool, "CopyR", "Copy right page", &F::slotEditRightPageCopy},
        {PasteTool, "Paste", "Paste page", &F::slotEditPaste},
        {InsertLTool, "InsertL", "Insert image object on left page",
         &F::slotLeftPageMultiMediaObject},
        {InsertRTool, "InsertR", "Insert image object on right page",
         &F::slotRightPageMultiMediaObject},
        {AnnotateLTool, "AnnotateL", "Insert annotation on left page",
         &F::slotEditLeftPageAnnotation},
        {AnnotateRTool, "AnnotateR", "Insert annotation on right page",
         &F::slotEditRightPageAnnotation},
        {OverviewTool, "Overview", "Flip to overview",
         &F::runPageCommand<&CRepMenu::FlipToOverview>},
        {AudioTool, "Audio", "Enable or disable background music", &F::slotAudio, false},
        {AutoflipTool, "Autoflip", "Auto flipping", &F::slotToolsAutoFlipping, false},
        {SelectTool, "Select", "Select objects", &F::slotEditSelectObjects, false},
        {BurnTool, "Burn", "Burn CD", &F::slotCreateAlbumCD},
    };

    m_toolBar = new CToolBar(this);
    addToolBar(m_toolBar);
    for (const Button &entry : buttons) {
        auto *button = new CMacToolButton(this, entry.name, tr(entry.label), entry.feedback);
        connect(button, &QToolButton::clicked, this,
                [this, slot = entry.slot] { runCommand([this, slot] { (this->*slot)(); }); });
        m_toolBar->addWidget(button);
        m_toolButtons.insert(entry.key, button);
    }
    toolButton(BurnTool)->setAvailable(m_menuItems.contains("Cindral-AlbumCD"));
}

// The entries follow the list; those that are right already keep their captions.
void CMainFrame::showRecentFiles(const QString &gap)
{
    const QStringList paths = m_commands->recentFiles().paths().mid(0, RecentFiles::MostKept);
    if (paths.size() < m_recentFiles.size()) // another editor has cleared the list
        clearRecentFileEntries();
    for (int i = 0; i < paths.size(); ++i) {
        if (i == m_recentFiles.size())
            addRecentFileEntry();
        if (m_recentFiles[i]->data() == paths[i])
            continue;
        m_recentFiles[i]->setData(paths[i]);
        m_recentFiles[i]->setText(QStringLiteral("%1.").arg(i + 1) + gap
                                  + QString(paths[i]).replace('&', "&&"));
    }
}

// For the list position behind the last entry.
void CMainFrame::addRecentFileEntry()
{
    const int position = int(m_recentFiles.size());
    if (position == 0)
        m_recentFilesSeparator = m_fileMenu->addSeparator();
    QAction *entry = m_fileMenu->addAction(QString());
    entry->setMenuRole(QAction::NoRole);
    connect(entry, &QAction::triggered, this, &CMainFrame::slotMenuActivated);
    connect(entry, &QAction::triggered, this,
            [this, position] { runCommand([this, position] { OpenExistedFile(position); }); });
    m_recentFiles.append(entry);
}

void CMainFrame::clearRecentFileEntries()
{
    // Later: the command may have been chosen in this very menu.
    for (QAction *entry : std::exchange(m_recentFiles, {})) {
        m_fileMenu->removeAction(entry);
        entry->deleteLater();
    }
    if (QAction *separator = std::exchange(m_recentFilesSeparator, nullptr)) {
        m_fileMenu->removeAction(separator);
        separator->deleteLater();
    }
}

void CMainFrame::AddFileToMenuFileList(const QString &path)
{
    if (path.isEmpty())
        return;
    m_commands->recentFiles().add(path);
    showRecentFiles(QStringLiteral(" "));
}

void CMainFrame::OpenExistedFile(int position)
{
    const QString path = m_commands->recentFiles().paths().value(position);
    if (path.isEmpty())
        return;
    if (path.endsWith('/') || QFileInfo(path).isDir())
        m_commands->impFolderOpen(false, path, false);
    else
        m_commands->OpenExistedFile(position, {});
    if (m_commands->recentFiles().paths().contains(path)) // opening may have changed the list
        AddFileToMenuFileList(path);
}

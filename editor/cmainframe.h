#pragma once

#include "content/flipenums.h"
#include "content/imainframe.h"
#include "editor/cmactoolbutton.h"
#include "editor/fliptohistory.h"
#include "rtf/iannotation.h"

#include <QHash>
#include <QMainWindow>
#include <QTimer>

#include <functional>
#include <memory>

class CAnnoTool;
class CAudioPlay;
class CCustomFlipview;
class CFlpPgWidget;
class CIndexOpf;
class CMainFrameImp;
class CopfFileCP;
class CPageWidget;
class CProcMenu;
class CRepMenu;
class frmFlippingControl;
class QSessionManager;
class RtfEditField;

// The editor's one main window. Owns what makes up the running editor: the book view, the open
// album with its provider, the commands and the annotation editor. Its event loop duties: it
// finishes the opening of an album, follows every turn of the book with the states of menus and
// buttons, and on closing has the album saved. GUI thread only.
//
// cmainframe.cpp        making, events, closing, automatic flipping, annotations
// cmainframemenus.cpp   menus, toolbar and recent files
// cmainframestate.cpp   which items and buttons are enabled or checked
// cmainframepages.cpp   commands on the pages on screen, flip-to history
// cmainframemusic.cpp   background music
// cmainframecindral.cpp hand-off to the CD builder
class CMainFrame final : public QMainWindow, public IMainFrame, private IAnnoClicks
{
    Q_OBJECT
public:
    // Keys of the tool buttons, in their order.
    enum Tool {
        NewTool = 1,
        OpenTool,
        FolderTool,
        CopyFromTool,
        CopyLTool,
        CopyRTool,
        PasteTool,
        InsertLTool,
        InsertRTool,
        AnnotateLTool,
        AnnotateRTool,
        OverviewTool,
        AudioTool,
        AutoflipTool,
        SelectTool,
        BurnTool
    };

    CMainFrame();
    ~CMainFrame() override;

    // The open album. The document and the provider live as long as the window.
    CIndexOpf *document() const { return m_document.get(); }
    CopfFileCP *provider() const { return m_provider.get(); }
    CCustomFlipview *bookView() const { return m_bookView; }
    bool isOpen() const; // there is an album
    QString albumPath() const override { return m_albumPath; }
    bool isFolderAlbum() const { return m_isFolderAlbum; }
    void setAlbum(const QString &path, bool isFolder); // also sets the caption; empty: no path
    void setBookLoaded(); // soon afterwards CMainFrameImp::AfterOpenBook runs, once
    void setModified(bool modified);

    // Until the command has ended the window neither closes nor opens another album.
    void runCommand(const std::function<void()> &command);

    CMainFrameImp *commands() const { return m_commands.get(); }
    CProcMenu *pageCommands() const { return m_pageCommands.get(); }
    CPageWidget *shownPage(_ESide side) const; // null when there is none

    // Menus, buttons and marks follow the album, the shown pages, the selection and the clipboard.
    void InitializeMenuState(); // all menu items
    void setToolBarState();
    void DrawBatchSelectImage(); // the marks in the status bar
    void updateThumbnails(); // on the screen, of pages that have changed
    void setMenuToolBarState() override; // all three
    CMacToolButton *toolButton(Tool tool) const { return m_toolButtons.value(tool); }

    // Recent files at the end of the File menu.
    void AddFileToMenuFileList(const QString &path); // or moves it to the top
    void clearRecentFileEntries(); // after the list has been emptied

    // Where Flip To > Undo and Redo lead.
    void setCurrentContentToList(); // before a jump: the place that the user leaves
    void setFlipToList(IContent *content, bool keepPosition); // the target
    void CleanFlipToList(); // after another album has been opened

    // Automatic flipping is on while the Autoflip button shows Clicked.
    bool isAutoFlipping() const { return m_isAutoFlipping; }
    void ToggleAutoFlipButton(); // the switch alone; ToggleAutoFlipEvent makes the book follow
    void stopAutoFlip(); // soon, when it is on
    void endAutoFlip(); // at once: before the album is saved, replaced or closed

    // Background music of the open album, while its switch is on.
    void StartAudioPlay(); // anew
    void StopAudioPlay();
    void setAudioEnabled(); // after the switch or the list has changed

    // IMainFrame
    QWidget *window() override { return this; }
    bool selectObjects() const override { return m_selectObjects; }
    bool keepAspectRatio() const override { return m_keepAspectRatio; }
    void EditAnnotation(CPgWidget *page, const QString &richText, const QRect &annotationRect,
                        const QString &background) override;
    bool isAnnoEditable() const override;
    void HideAnnotation() override;
    void HideAnnotationByEvent() override;
    void InsertAnnotationInPage(CPgWidget *page) override;
    void InsertMultiMediaObject(CPgWidget *page) override;
    void SelectedFilePreview(const QString &path) override;
    void SelectedImageFilePrint(const QString &path) override;
    void SelectedFileInformation(const QString &path) override;
    QString SelectedFileMoveTo(const QString &path) override;
    QString SelectedFileRename(const QString &path) override;
    void SelectedFileSaveAs(const QString &path) override;
    std::optional<PictureTurn> askPictureTurn(const QString &path) override;
    std::optional<PictureSizeChange> askPictureSize(QSize present) override;

public slots:
    void slotFileNew();
    void slotFileOpen();
    void slotFileSave();
    void slotFileSaveAs();
    void slotFolderNew();
    void slotFolderOpen();
    void slotFolderDelete();
    void slotFolderCopyFrom();

    void slotEditSelectObjects();
    void slotEditLeftPageSelect() { selectPage(SIDE_Left, true); }
    void slotEditRightPageSelect() { selectPage(SIDE_Right, true); }
    void slotEditAllSelect();
    void slotEditLeftPageDeselect() { selectPage(SIDE_Left, false); }
    void slotEditRightPageDeselect() { selectPage(SIDE_Right, false); }
    void slotEditAllDeselect();
    void slotEditLeftPageCut();
    void slotEditRightPageCut();
    void slotEditSelectionCut();
    void slotEditLeftPageCopy();
    void slotEditRightPageCopy();
    void slotEditSelectionCopy();
    void slotEditPaste();
    void slotEditLeftPageAnnotation();
    void slotEditRightPageAnnotation();
    void slotLeftPageMultiMediaObject();
    void slotRightPageMultiMediaObject();
    void slotEditLeftPageInsertPage();
    void slotEditRightPageInsertPage();
    void slotEditInsertOverviewPage();
    void slotEditInsertContentsPage();
    void slotEditInsertIndexPage();
    void slotEditDeleteLeftPage();
    void slotEditDeleteRightPage();
    void slotEditLeftPageProperty();
    void slotEditRightPageProperty();

    void slotViewLeftPagePreview();
    void slotViewRightPagePreview();
    void slotViewEntire2PageMode() { setBookCenterfold(false); }
    void slotViewEntireCenterfoldMode() { setBookCenterfold(true); }
    void slotViewLeftPage2PageMode() { setPageCenterfold(SIDE_Left, false); }
    void slotViewLeftPageCenterfoldMode() { setPageCenterfold(SIDE_Left, true); }
    void slotViewRightPage2PageMode() { setPageCenterfold(SIDE_Right, false); }
    void slotViewRightPageCenterfoldMode() { setPageCenterfold(SIDE_Right, true); }
    void slotViewRefresh();
    void slotViewToolbar();

    void slotFlipToUndo();
    void slotFlipToRedo();
    void slotFlipToPageNo();
    void slotFlipToFileName();
    void slotToolsFlippingControl();
    void slotToolsAutoFlipping();
    void slotToolsKeepAspectRatio();
    void slotOptionsAutoFlipping();
    void slotOptionsMoreOptions();
    void slotOptionsRefreshThumbnails();
    void slotOptionsClearHistory();
    void slotHelpContents();
    void slotHelpAbout();

    void slotAudio(); // Enable Background Music
    void slotCreateAlbumCD();
    void slotCindralExit(); // the CD builder has ended
    void OpenExistedFile(int position); // of the recent files

protected:
    void customEvent(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    bool saveBeforeEnd();
    void endProgram(); // once running commands have ended, and unless the user wants to go on
    void commitSession(QSessionManager &session);
    using Slot = void (CMainFrame::*)();
    struct MenuEntry;
    struct BookState;

    // IAnnoClicks
    void setNoteClicksOnly(bool on) override;
    bool isClickNoted() const override;

    void COK(); // the heartbeat
    bool isBusy() const;
    void openChosenPath();
    void ProcessAutoFlipping();

    void setupMenus();
    void setupToolBar();
    void slotMenuOpened();
    void slotMenuActivated();
    void slotMenuAutoFlipping();
    void showRecentFiles(const QString &gap);
    void addRecentFileEntry();

    template<auto command> void runPageCommand(); // that needs no page
    template<auto command> void runBatchCommand(); // a page command for all selected pages
    template<auto command, _ESide side> void runPictureCommand(); // a page command on a shown page
    template<auto command> void runFileCommand(); // of CMainFrameImp
    template<auto command, _ESide side> void runFileCommand(); // on the file of a shown page

    BookState bookState() const;
    bool canPaste() const;
    bool isMusicOn() const;
    void setItemEnabled(const QString &key, bool on);
    void setItemChecked(const QString &key, bool on);

    CFlpPgWidget *editorOf(_ESide side) const; // null when no page or picture file is shown
    bool hasSelection() const; // an item on a shown page
    CPageWidget *shownPage() const; // the left one, else the right one
    void flipToPage(int page);
    void runOnPage(CPageWidget *page, void (CRepMenu::*command)());
    void runOnContent(CPageWidget *page, void (CRepMenu::*command)()); // that is about its content
    void selectPage(_ESide side, bool on);
    void afterInsertion();
    void setBookCenterfold(bool on);
    void setPageCenterfold(_ESide side, bool on);

    QTimer m_heartbeat;
    QString m_albumPath;
    bool m_isFolderAlbum = false;
    bool m_selectObjects = false;
    bool m_keepAspectRatio = true;
    bool m_isAutoFlipping = false;
    bool m_hasMenuEndedFlipping = false; // by opening; until no menu is open any more
    bool m_isBookLoaded = false; // until the next heartbeat
    int m_runningCommands = 0; // one may run inside another
    bool m_isPathWaiting = false; // for the running command to end
    bool m_isAskingToSave = false; // before the end
    bool m_isSessionEnding = false; // the desktop has asked, and may end the program now
    bool m_mayClose = false; // everything is saved, or need not be
    bool m_isClosing = false;
    bool m_isMusicPaused = false; // by the hand-off to the CD builder

    QHash<QString, QAction *> m_menuItems; // by menu path such as "Edit-Copy-Left"
    QMenu *m_fileMenu = nullptr;
    QAction *m_recentFilesSeparator = nullptr;
    QList<QAction *> m_recentFiles; // by position in the list
    QHash<int, CMacToolButton *> m_toolButtons;
    CToolBar *m_toolBar = nullptr;
    CStatusWidget *m_statusWidget = nullptr;
    FlipToHistory m_flipToHistory;

    CCustomFlipview *m_bookView = nullptr;
    std::unique_ptr<CIndexOpf> m_document;
    std::unique_ptr<CopfFileCP> m_provider;
    std::unique_ptr<CMainFrameImp> m_commands;
    std::unique_ptr<CProcMenu> m_pageCommands;
    RtfEditField *m_annoField = nullptr;
    CAnnoTool *m_annoTool = nullptr;
    frmFlippingControl *m_flippingControl = nullptr; // a child of this window once it was asked for
    CAudioPlay *m_music = nullptr; // a child of this window while it plays
};

#pragma once

#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cgeometry.h"
#include "content/ibookview.h"
#include "flip/bookspread.h"
#include "flip/ccustomstagectrl.h"
#include "flip/cpageparameters.h"
#include "flip/iflipstage.h"
#include "Kernel/iimagelistener.h"

#include <QPointer>
#include <QSet>

#include <functional>
#include <memory>
#include <optional>

class CCacheImage;
class CFlipAnimator;
class CFlipObserver;
class COverlay;
class CPagewarp;
class CPgWidget;
class CPrestreamer;

// The book on screen: two facing pages of the open album that turn like the leaves of a book.
// Owns all that turns them: animator, renderer, caches and preloading. The album's document is
// borrowed. GUI thread only, except where said.
class CCustomFlipview : public CCustomStageCtrl,
                        public IBookView,
                        public IFlipStage,
                        public IImageListener,
                        public ICustomOpfListener
{
    Q_OBJECT
public:
    explicit CCustomFlipview(QWidget *parent = nullptr);
    ~CCustomFlipview() override;

    void SetOpf(CCustomOpf *document); // null: no album
    CCustomOpf *GetOpf() const { return m_document; }
    void CloseView(); // before the window goes: lets go of the album and ends the animation thread

    // IBookView
    QWidget *viewWidget() override { return this; }
    CFlipdoc *GetFlipdoc() const override;
    void GetFaceWidgets(CPageWidget *&left, CPageWidget *&right) const override;

    void GetFacePages(int &left, int &right, IContent *&leftContent, IContent *&rightContent) const;
    const BookSpread &spread() const { return m_spread; } // shown, or that the leaves turn to
    int pageCount() const { return m_spread.pageCount(); }
    bool InPageRange(int page) const { return m_spread.isInBook(page); }
    bool IsBookClosed() const; // lies shut at its front cover, and nothing moves
    QPoint lastPointerPosition() const { return m_lastPointer; }

    // Turning leaves. All return before the leaves have landed unless wait is set; event 1200 then
    // reaches the main window, as after a reset. FlipToPage returns false when there is nothing to
    // turn.
    bool FlipToPage(int page, bool hold = false, bool wait = false);
    bool FlipOnePage(_ESide side, bool hold = false); // the leaf on that side
    void FlipToContent(const QString &url, const IContent *content);
    bool CloseBook(); // turns to the front cover; returns when it lies there

    // Showing a spread at once.
    void ResetToPage(int page);
    void ResetToContent(const QString &url, const IContent *content, int offset);
    void PostResetPages(int page);

    // Before contents are moved or removed: what the view shows afterwards. Null lets it choose.
    void setSaveContent(const IContent *content);
    void ResetContentsFrom(const IContent *content); // draws its pages and all behind it anew
    bool SavePgWidget(); // the shown pages' edits; false when one could not be written
    void ClearAllCache();

    void SetBookBackground(const QString &file, int kindOrColour, bool tiled);
    void DoResize(); // lays the book out again
    // One page, centred and with its proportions kept, in a rectangle of the target's size at the
    // painter's origin. False, and nothing drawn: no such page, or the second half of a centerfold.
    bool PrintPage(QPainter *painter, int page, const QRect &target);
    // The page that prints what is on that page: itself, the first half of a centerfold, or -1 when
    // there is nothing.
    int PrintedPage(int page) const;

    // While an annotation is edited or the book turns by itself, a press is only noted.
    void setNoteClicksOnly(bool on);
    bool isClickNoted() const { return m_clickNoted; }

    QPointer<CPageWidget> m_PopupPageWidget; // whose menu was opened last, or null

    CFlipAnimator &animator() { return *m_animator; }
    CPagewarp &renderer() { return *m_renderer; }
    CFlipObserver &observer() { return *m_observer; }
    CPrestreamer &prestreamer() { return *m_prestreamer; }
    CCacheImage &drawbookCache() { return *m_drawbookCache; }

    COverlay &overlay() { return *m_overlay; }

    const CGeometry &bookGeometry() const { return m_geometry; } // in this widget

    // For the observer, as leaves lift and land.
    void setUncoveredPage(_ESide side, int page) { m_base.setPage(side, page); }
    void setLandedPage(_ESide side, int page); // over the page that lay there
    void letGoOf(CP *agent); // which is covered now, unless another leaf has it
    void listenTo(CP *agent);
    void listenOnlyTo(const QSet<CP *> &agents);

    // IFlipStage
    int getDefaultSpeed() const override;
    void PreparePageParam(CPageParameters &record, int page, bool forFlip) override;
    CP *AddImageListener(const CPageParameters &page) override;
    void RemoveImageListener(CP *agent) override;
    bool RefreshLeafPage(CPageParameters &page) override;
    void NotifyFlipLifting(CFlip &leaf, _ESide side) override;
    void NotifyFlipLanding(CFlip &leaf, _ESide side) override;
    void RedrawBase() override;
    void DrawPageNumber(const CPageParameters &page, CFlipImage &image, int x,
                        int y) const override;
    void DrawPageFileName(const CPageParameters &page, CFlipImage &image, int x,
                          int y) const override;

    // Redraws the book under the leaves. The hook sees the prepared left and right page before
    // they are drawn.
    using PagesHook = std::function<void(const CPageParameters &, const CPageParameters &)>;
    void DrawBaseDuringFlip(const PagesHook &hook = {});

    void OnBeforeNavigation() override;
    void OnAfterNavigation() override;

    // IImageListener
    void OnImageChange(ILoadAgent *page) override;
    int ImageListenerHandle() const override { return m_listenerHandle; }
    bool DoHighPriorityIdleProcessing() override { return false; }

    // ICustomOpfListener
    void OL_ReleaseContents(CCustomOpf *document) override;
    void OL_NewContents(CCustomOpf *document) override;
    void OL_ResetContents(CCustomOpf *document) override;
    void OL_ViewdocChanged() override;
    QRect GetClientRectangle() const override { return geometry(); }

protected:
    std::optional<_ESide> pageAt(QPoint point) const; // of the book that lies there
    CPageWidget *pageWidgetAt(QPoint point) const; // null beside the shown pages
    void HandleMouseDown(QMouseEvent *event) override;
    void HandleMouseMove(QMouseEvent *event) override;
    void InteractiveMouseDown(QMouseEvent *event) override;
    void InteractiveMouseMove(QMouseEvent *event) override;
    void AboutToShow() override;
    void AboutToHide() override;

    void customEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    // Stamps of all that the picture of the book depends on.
    struct DrawnBook {
        QList<qint64> book;
        QList<qint64> left; // of that side alone
        QList<qint64> right;
        bool operator==(const DrawnBook &) const = default;
    };

    void SetCurrentPage(int page);
    int pageOf(const QString &url, const IContent *content) const;
    void postRefreshState(); // menus and buttons follow the shown spread
    void presentAgain(_ECausedBy cause, const std::function<void()> &change);
    void layOut();
    int renumbered(int page, const IContent *content) const;
    void SetViewSize(int &usedWidth);
    int screenDensity() const;
    void UnparentAllPageWidgets();

    void DrawBook(const PagesHook &hook = {});
    void DisplayBook();
    DrawnBook present() const; // differs from the drawn one when that must be drawn anew
    void drawLabel(const CPageParameters &page, const CTextType &setting, const QImage &label,
                   CFlipImage &image, int x, int y) const;

    void takePicture(CPageParameters &page);
    void addLabels(CPageParameters &page) const;
    void waitForPages(int page);
    void enqueueLeaf(const BookTurn &turn, const BookTurn::Leaf &pages, bool hold);
    void ReorderedContents();
    void AddFiles();
    void RemovePages();

    bool inCorner(QPoint point) const;
    void SetFlipCursor(QPoint point);
    CPgWidget *editorAt(QPoint point) const;
    void createBookMenu(QMenu *menu);

    CCustomOpf *m_document = nullptr;
    bool m_activatable = false; // editing widgets lie over the pages
    BookSpread m_spread;
    BookSpread m_base; // under the lifted leaves
    CGeometry m_geometry;
    QPoint m_lastPointer;
    DrawnBook m_drawn;
    int m_screenDensity = 1; // that the book was laid out for

    bool m_navigating = false; // from before the first frame until all leaves have landed
    bool m_resizePending = false; // these two wait for the end of the navigation
    std::optional<int> m_pendingReset;
    std::optional<int> m_requestedPage; // last asked for: leaves may have met on the way there
    std::optional<_ESide> m_turnAfterwards; // a key was pressed while a leaf hung on the pointer
    bool m_resetAfterResize = false; // a new album opens at its cover
    ContentPlace m_returnPlace; // to show when the contents have changed
    const IContent *m_keptContent = nullptr; // what the last resize kept in sight; only compared
    bool m_noteClicksOnly = false;
    bool m_clickNoted = false;

    int m_listenerHandle;
    QSet<CP *> m_listened; // pages of which the view hears; that keeps them and their pictures
    QList<QObject *> *m_cacheOwners; // the kernel's list of this view's caches
    std::unique_ptr<CPagewarp> m_renderer;
    std::unique_ptr<CFlipAnimator> m_animator;
    std::unique_ptr<CCacheImage> m_drawbookCache;
    std::unique_ptr<CFlipObserver> m_observer;
    std::unique_ptr<CPrestreamer> m_prestreamer;
    std::unique_ptr<COverlay> m_overlay;
};

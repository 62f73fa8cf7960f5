#pragma once

#include "content/flipenums.h"
#include "Kernel/iloadagent.h"

#include <QObject>
#include <QPointer>
#include <QRect>

#include <memory>

class CFlipImage;
class CP;
class CPgWidget;
class IContent;
class ILoadThread;
class IPluginPageFactory;
class QPainter;

// The drawing side of a page: loads it (the slow part on a load thread), draws it into the
// page's picture or onto the screen, and prints it. Not a window; it owns the editing widget
// that is laid over the page when it is shown. Made by a page type, owned by its page agent.
class CPageWidget : public QObject
{
    Q_OBJECT
public:
    explicit CPageWidget(CP *agent);
    ~CPageWidget() override;

    CP *agent() const { return m_agent; }
    CPgWidget *host() const; // the editing widget, or null
    void setHost(CPgWidget *host); // takes ownership

    int x() const { return m_rect.x(); }
    int y() const { return m_rect.y(); }
    int width() const { return m_rect.width(); }
    int height() const { return m_rect.height(); }
    void setGeometry(int x, int y, int width, int height) { m_rect = {x, y, width, height}; }
    int density() const; // dots of the screen for each pixel
    void markAlbumModified(); // so that it is offered for saving
    void UpdateSize(); // the document's present content size

    _ELoadStatus status() const { return m_status; }
    int progress() const { return m_progress; } // how far a partial load has come

    // The load, in this order. ThreadedLoad runs on a load thread: it reads files into values
    // of its own, which AfterLoaded adopts; it touches no content, no widget and no QPixmap.
    virtual void BeforeLoading() { }
    virtual _ELoadStatus ThreadedLoad(ILoadThread *thread);
    virtual void AfterLoaded() { }
    virtual _ELoadStatus FastLoad() { return LS_Loaded; } // at once, on the GUI thread
    virtual bool QueueItAgain() const { return false; } // its page changed after it was loaded

    // With a painter the page is drawn on the screen at the painter's origin, else into the
    // target at the origin given. Page types call the base first and draw nothing when it
    // returns false.
    virtual bool DrawOnTo(CFlipImage *target, QPoint origin, QPainter *painter);
    // The page rectangle and its content rectangle on the paper.
    virtual void PrintOnTo(QPainter *painter, const QRect &page, const QRect &content);
    virtual void RefreshBackground();
    void DrawBackground(CFlipImage *target, QPainter *painter);

    virtual void OnPresenting(_ECausedBy, QWidget * /*view*/, bool /*editable*/, _ESide) { }
    virtual void OnUnpresenting(_ECausedBy, QWidget * /*view*/, bool /*editable*/, _ESide) { }

    // Copies the drawing into the page's picture again and tells the views that listen.
    void RefreshImage(bool redrawBackground);

    IContent *Content() const;
    QString ContentUrl() const;
    IPluginPageFactory *PageFactory() const;
    int RelativePageNum() const; // the page within its content

    // The pages that the view shows beside each other; null without a view.
    CPageWidget *getLeftWidget() const;
    CPageWidget *getRightWidget() const;
    bool isShown(_ESide &side) const; // and on which side

protected:
    int m_progress = 0;

private:
    friend class CP;

    QRect contentRect() const;

    CP *m_agent;
    QRect m_rect;
    _ELoadStatus m_status = LS_Unloaded;
    int m_holds = 0;
    QPointer<QWidget> m_host; // deleted with this widget
};

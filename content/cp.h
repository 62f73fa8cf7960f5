#pragma once

#include "content/flipenums.h"
#include "Kernel/iloadagent.h"

#include <QObject>
#include <QRect>

#include <atomic>
#include <memory>
#include <utility>

class CFlipdoc;
class CGeometry;
class CPageBackground;
class CPageImage;
class CPageWidget;
class CTextType;
class IContent;
class IImageListener;
class QMenu;
class QPainter;

// The page agent: owns a page's widget and picture, which exist only while somebody holds
// them, and brings the page through its load. Made by contents; deletes itself when the
// content and all holders have let go. GUI thread only, except for ThreadedLoad.
class CP final : public QObject, public ILoadAgent
{
    Q_OBJECT
public:
    CP(IContent *content, CFlipdoc *document, int pageNo, int index);

    IContent *content() const { return m_content; } // null once the content has let go
    CFlipdoc *document() const { return m_document; }
    int pageNo() const { return m_pageNo; }
    void setPageNo(int pageNo) { m_pageNo = pageNo; }
    int index() const { return m_index; } // the page within its content
    bool isCenterfold() const;
    bool liesLeft() const; // on the left side of the open book, or begins there
    const CGeometry &FlipdocGeometry() const;

    CPageWidget *widget() const { return m_widget.get(); } // null when nobody holds it
    CPageImage *image() const { return m_image.get(); }
    bool getImageLoaded() const;
    bool unloadable() const { return m_unloadable; }
    bool isQueued() const { return m_queued; } // waits for its load, or is being loaded

    CPageWidget *HoldWidget(); // null for a page without content
    void ReleaseWidget();
    CPageImage *HoldImage(_EUsageContext context); // up to date, or its load has begun
    void ReleaseImage();
    void HoldThruContent();
    void ReleaseThruContent();

    // The picture is drawn anew when it is next held. With reload the page also reads its files
    // again.
    void Invalidate(bool reload = false);
    void LoadWhenPossible();
    void AddImageListener(IImageListener *listener); // holds the picture
    void RemoveImageListener(IImageListener *listener);
    void BroadcastImageListeners();

    void OnPresenting(_ECausedBy cause, QWidget *view, bool editable, _ESide side);
    void OnUnpresenting(_ECausedBy cause, _ESide side);
    void PrintThisPage(QPainter *painter, const QRect &page, const QRect &content);

    // The page's own background, or the album's default for its side.
    std::shared_ptr<CPageBackground> GetBackground();
    void SetBackground(const QString &path, bool tiled, int kindOrColour);
    bool GetBackgroundChanged(); // since it was last asked or noted
    void SetBackgroundChanged(); // notes the present one
    void DrawPageNumber(); // brings the picture's labels up to date
    void DrawPageFileName();

    // Fills the menu with the commands on this page and points the page commands at it.
    void CreatePopupMenu(QMenu *menu);

    void SynBeforeThreadedLoad() override;
    void SynAfterThreadedLoad() override;
    _ELoadStatus ThreadedLoad(ILoadThread *thread) override;
    bool NoLongerNeedToLoad() override;
    bool IsImageListening() override;
    void NotifyQueued() override;
    void NotifyDeQueued(bool definitely) override;
    void NotifyUnloadable() override;
    void NotifyLoadEnded(bool loaded, _ELoadStatus status) override;
    QString Peek(int detail) override;

private:
    ~CP() override;
    void releaseAgent(); // may delete this
    void releaseQueueHold();
    void releaseBackground();
    void loadAtOnce();

    int m_holds = 0;
    std::unique_ptr<CPageWidget> m_widget;
    std::unique_ptr<CPageImage> m_image;
    bool m_queued = false;
    bool m_queueHold = false; // the load holds the widget, also between its passes
    std::atomic<bool> m_unloadable = false;
    bool m_centerfold = false; // of the content that has let go
    CPageWidget *m_loading = nullptr; // what the load thread works on
    QSize m_pictureSize; // of the page, in dots, for the load thread
    _ELoadStatus m_loadResult = LS_Unloaded; // written there, adopted afterwards
    int m_listeners = 0; // a bit for each registered listener
    int m_pageNo;
    int m_index;
    IContent *m_content;
    CFlipdoc *m_document;
    std::shared_ptr<CPageBackground> m_background; // the one last drawn with
    int m_backgroundStamp = -1; // its change count then
};

// Holds a page's widget or picture for as long as it lives. Moving it hands the hold over.
template<class Held> class CPageHold
{
public:
    CPageHold() = default;
    explicit CPageHold(CP *agent)
        : m_agent(agent && Held::hold(agent) ? agent : nullptr)
    {
    }
    CPageHold(CPageHold &&other) noexcept
        : m_agent(std::exchange(other.m_agent, nullptr))
    {
    }
    CPageHold &operator=(CPageHold &&other) noexcept
    {
        std::swap(m_agent, other.m_agent);
        other.reset();
        return *this;
    }
    ~CPageHold() { reset(); }

    void reset()
    {
        if (CP *agent = std::exchange(m_agent, nullptr))
            Held::release(agent);
    }
    CP *agent() const { return m_agent; }
    explicit operator bool() const { return m_agent; }

private:
    CP *m_agent = nullptr;
};

struct HeldWidget {
    static bool hold(CP *agent) { return agent->HoldWidget() != nullptr; }
    static void release(CP *agent) { agent->ReleaseWidget(); }
};
struct HeldImage {
    static bool hold(CP *agent) { return agent->HoldImage(UC_Normal) != nullptr; }
    static void release(CP *agent) { agent->ReleaseImage(); }
};
using CWidgetHold = CPageHold<HeldWidget>;
using CImageHold = CPageHold<HeldImage>;

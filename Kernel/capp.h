#pragma once

#include <QList>

#include <memory>
#include <vector>

class CApplication;
class CIdlingServer;
class CImageListeningMgr;
class CLoadScheduler;
class IAppMonitor;
class QObject;

// The kernel object: idle dispatcher, load scheduler and listeners of page pictures. One per
// program, made by the application object and reached as CApplication::m_app. GUI thread only.
class CApp
{
public:
    explicit CApp(CApplication *app);
    ~CApp();
    Q_DISABLE_COPY_MOVE(CApp)

    CApplication *application() const { return m_application; }
    CIdlingServer *idlingServer() const { return m_idlingServer.get(); }
    CLoadScheduler *loadScheduler() const { return m_loadScheduler.get(); }
    CImageListeningMgr *imageListeningMgr() const { return m_imageListeningMgr.get(); }

    void StartLoadScheduler();
    void EndLoadScheduler(); // when the main window closes; may be called again

    bool getLoadThreadWaiting() const; // true when no page is being loaded
    // Returns when no page is being loaded, and lets no new load begin meanwhile. User input waits.
    void waitForLoadThread();

    // Each book view keeps its page caches in a list that the kernel knows.
    QList<QObject *> *RegisterCacheOwner();
    void UnregisterCacheOwner(QList<QObject *> *list);

    IAppMonitor *monitor() const { return m_monitor; }
    void setMonitor(IAppMonitor *monitor) { m_monitor = monitor; }

private:
    CApplication *m_application;
    // In the order of their making: the listeners go first, the dispatcher last.
    std::unique_ptr<CIdlingServer> m_idlingServer;
    std::unique_ptr<CLoadScheduler> m_loadScheduler;
    std::unique_ptr<CImageListeningMgr> m_imageListeningMgr;
    std::vector<std::unique_ptr<QList<QObject *>>> m_cacheOwners;
    IAppMonitor *m_monitor = nullptr;
};

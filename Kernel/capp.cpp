#include "Kernel/capp.h"

#include "Kernel/cidlingserver.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/cloadscheduler.h"

#include <QCoreApplication>

CApp::CApp(CApplication *app)
    : m_application(app)
    , m_idlingServer(std::make_unique<CIdlingServer>(app))
    , m_loadScheduler(std::make_unique<CLoadScheduler>(m_idlingServer.get()))
    , m_imageListeningMgr(std::make_unique<CImageListeningMgr>())
{
}

CApp::~CApp()
{
    EndLoadScheduler(); // first: a load that still runs needs the other parts
}

void CApp::StartLoadScheduler()
{
    m_loadScheduler->StartThreads();
}

void CApp::EndLoadScheduler()
{
    m_loadScheduler->Destroy();
}

bool CApp::getLoadThreadWaiting() const
{
    return !m_loadScheduler->IsLoading();
}

void CApp::waitForLoadThread()
{
    m_idlingServer->Preempt();
    while (!getLoadThreadWaiting())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents
                                        | QEventLoop::WaitForMoreEvents);
    m_idlingServer->UPreempt();
}

QList<QObject *> *CApp::RegisterCacheOwner()
{
    return m_cacheOwners.emplace_back(std::make_unique<QList<QObject *>>()).get();
}

void CApp::UnregisterCacheOwner(QList<QObject *> *list)
{
    std::erase_if(m_cacheOwners, [list](const auto &owned) { return owned.get() == list; });
}

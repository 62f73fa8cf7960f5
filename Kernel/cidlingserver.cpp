#include "Kernel/cidlingserver.h"

#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/interlock.h"

CIdlingServer::CIdlingServer(CApplication *app)
    : m_app(app)
{
    SetEnabled(true);
}

CIdlingServer::~CIdlingServer()
{
    SetEnabled(false);
}

void CIdlingServer::SetEnabled(bool on)
{
    if (on)
        m_app->SetOnIdle([this] { Dispatcher(); });
    else
        m_app->SetOnIdle(nullptr);
}

void CIdlingServer::Preempt()
{
    const QMutexLocker lock(&InterLock::mutex);
    ++m_preemptionCount;
}

void CIdlingServer::UPreempt()
{
    const QMutexLocker lock(&InterLock::mutex);
    --m_preemptionCount;
}

int CIdlingServer::preemptionCount() const
{
    const QMutexLocker lock(&InterLock::mutex);
    return m_preemptionCount;
}

void CIdlingServer::AddClient(CIdlingClient *client)
{
    if (!m_clients.contains(client))
        m_clients.append(client);
}

void CIdlingServer::RemoveClient(CIdlingClient *client)
{
    m_clients.removeOne(client);
}

void CIdlingServer::WakeupMainThread()
{
    m_app->idleSoon();
}

void CIdlingServer::Dispatcher()
{
    if (CApplication::m_app->imageListeningMgr()->DoHighPriorityIdleProcessing())
        return;
    if (preemptionCount() != 0)
        return;
    const QList<CIdlingClient *> clients = m_clients; // a client may leave during its call
    for (CIdlingClient *client : clients) {
        if (m_clients.contains(client))
            client->WakeUp();
    }
}

CIdlingClient::CIdlingClient(CIdlingServer *server)
    : m_server(server)
{
    m_server->AddClient(this);
}

CIdlingClient::~CIdlingClient()
{
    m_server->RemoveClient(this);
}

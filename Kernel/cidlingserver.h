#pragma once

#include <QList>

class CApplication;
class CIdlingClient;

// Hands out the quiet moments of the GUI thread: first to views with urgent work, then, unless
// somebody preempts idle work, to every client. GUI thread only, except Preempt and UPreempt.
class CIdlingServer
{
public:
    explicit CIdlingServer(CApplication *app); // installs itself as the idle handler
    ~CIdlingServer();
    Q_DISABLE_COPY_MOVE(CIdlingServer)

    void SetEnabled(bool on);

    // The calls nest.
    void Preempt();
    void UPreempt();
    int preemptionCount() const;

    void AddClient(CIdlingClient *client);
    void RemoveClient(CIdlingClient *client);

    // Clients have more to do: the next quiet moment need not wait for the tick.
    void WakeupMainThread();

private:
    void Dispatcher();

    CApplication *m_app;
    QList<CIdlingClient *> m_clients;
    int m_preemptionCount = 0; // guarded by InterLock::mutex
};

// Something that works in quiet moments. Belongs to its server's list while it lives.
class CIdlingClient
{
public:
    explicit CIdlingClient(CIdlingServer *server);
    virtual ~CIdlingClient();
    Q_DISABLE_COPY_MOVE(CIdlingClient)

    virtual void WakeUp() = 0; // the idle call

protected:
    CIdlingServer *m_server;
};

#pragma once

#include <QThread>

#include <functional>
#include <memory>

// Gets files of the album on a thread of its own while the user goes on: a server may be slow or
// silent. One work at a time. GUI thread only.
class TSlowWork final
{
public:
    TSlowWork() = default;
    ~TSlowWork() { stop(); }
    Q_DISABLE_COPY_MOVE(TSlowWork)

    // The work handles values only. Then comes done, on the GUI thread.
    void start(const std::function<void()> &work, const std::function<void()> &done);
    bool isRunning() const { return m_thread != nullptr; }
    void stop(); // done does not come any more

private:
    std::unique_ptr<QThread> m_thread;
};

/*
 * Drives the load scheduler with test agents and checks the steps they go through, their order and
 * their thread. The agents write to one shared log, which a test empties and compares as a line of
 * words. An application, and with it the scheduler, is made before each test and destroyed after
 * it. The tests run on the GUI thread and wait with QTRY_VERIFY or qWait, which handle events
 * meanwhile, so that timers and calls from other threads get their turn. Further tests cover idle
 * handlers, steps that a thread hands to the GUI thread, and the end of the program.
 */
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/cloadscheduler.h"
#include "Kernel/cxthread.h"
#include "Kernel/iloadagent.h"

#include <QTest>
#include <QTimer>

#include <memory>
#include <optional>

namespace
{

QMutex s_logMutex;
QStringList s_log; // guarded by s_logMutex

// Called from both threads. A step that moves to the wrong thread gains or loses its star and so
// no longer matches the expected text.
void record(const QString &step)
{
    const bool onGuiThread = QThread::currentThread() == qApp->thread();
    const QMutexLocker lock(&s_logMutex);
    s_log.append(onGuiThread ? step : step + '*');
}

// Empties the log under the same lock that reads it, so a step recorded meanwhile lands either in
// this text or in the next.
QString takeLog()
{
    const QMutexLocker lock(&s_logMutex);
    return std::exchange(s_log, {}).join(' ');
}

// Records what happens to it, with a star for what happens on the load thread.
class Agent final : public ILoadAgent
{
public:
    // Each load takes one result off the list, so there must be one for every part: LS_Partial,
    // LS_Loaded serves two loads. The load time is in milliseconds and applies to each part.
    explicit Agent(QList<_ELoadStatus> results = {LS_Loaded}, int loadTime = 0)
        : m_results(std::move(results))
        , m_loadTime(loadTime)
    {
    }

    void SynBeforeThreadedLoad() override { record("before" + name); }
    void SynAfterThreadedLoad() override { record("after"); }
    _ELoadStatus ThreadedLoad(ILoadThread *) override
    {
        record("load" + name);
        QThread::msleep(m_loadTime);
        return m_results.takeFirst();
    }
    bool NoLongerNeedToLoad() override { return !isNeeded; }
    bool IsImageListening() override { return isAwaited; }
    void NotifyQueued() override { isQueued = true; }
    void NotifyDeQueued(bool definitely) override
    {
        // The expected texts have this step without a star, so it runs on the GUI thread, as the
        // waiting tests do. Once they see isQueued false, the word is in the log too.
        isQueued = false;
        record(definitely ? "gone" : "dequeued");
    }
    void NotifyUnloadable() override { record("unloadable"); }
    void NotifyLoadEnded(bool loaded, _ELoadStatus status) override
    {
        record(QString("ended(%1,%2)").arg(loaded).arg(status));
    }
    QString Peek(int) override { return {}; }

    QString name;
    bool isNeeded = true;
    bool isAwaited = false;
    bool isQueued = false;

private:
    QList<_ELoadStatus> m_results;
    int m_loadTime;
};

// Asks for one step on the GUI thread.
class Worker final : public CXThread
{
public:
    explicit Worker(std::function<void()> call)
        : m_call(std::move(call))
    {
    }
    // The thread has to end here, while m_call still exists: run uses it, and members are
    // destroyed after this body.
    ~Worker() override { Finish(); }
    void run() override { Synchonize(m_call); }

private:
    std::function<void()> m_call;
};

} // namespace

class LoadSchedulerTest : public QObject
{
    Q_OBJECT
private:
    // Qt keeps references to argc and argv, so they are members declared before m_app and outlive
    // it.
    int m_argc = 1;
    char m_name[10] = "test";
    char *m_argv[2] = {m_name, nullptr};
    std::optional<CApplication> m_app;

    static CLoadScheduler *scheduler() { return CApplication::m_app->loadScheduler(); }

private slots:
    void init() { m_app.emplace(m_argc, m_argv); }
    void cleanup()
    {
        // The application goes first, so that steps recorded while it ends are cleared as well and
        // don't reach the next test.
        m_app.reset();
        takeLog();
    }

    void stepsOfALoad_data()
    {
        QTest::addColumn<QList<_ELoadStatus>>("results");
        QTest::addColumn<QString>("steps");
        // LS_Partial prints as 3 and LS_Loaded as 1. The first part brings a second round, and the
        // agent leaves the queue once, at the end.
        QTest::newRow("in two parts")
            << QList {LS_Partial, LS_Loaded}
            << "before load* after ended(1,3) before load* after ended(1,1) dequeued";
        QTest::newRow("failed") << QList {LS_Unloaded}
                                << "before load* unloadable* after ended(0,0) dequeued";
    }
    void stepsOfALoad()
    {
        QFETCH(QList<_ELoadStatus>, results);
        Agent agent(results);
        scheduler()->Enqueue(&agent);
        QTRY_VERIFY(!agent.isQueued);
        QTEST(takeLog(), "steps");
    }

    void awaitedPagesGoFirst()
    {
        Agent first, second, third, fourth;
        first.name = "1";
        second.name = "2";
        third.name = "3";
        fourth.name = "4";
        first.isAwaited = second.isAwaited = true;
        // Queued as 3, 1, 2, 4 and loaded as 1, 2, 3, 4: the awaited ones overtake 3, and within
        // both groups the order of the queue holds.
        for (Agent *agent : {&third, &first, &second, &fourth})
            scheduler()->Enqueue(agent);
        for (const Agent *agent : {&first, &second, &third, &fourth})
            QTRY_VERIFY(!agent->isQueued);
        QCOMPARE(takeLog().split(' ').filter("before").join(' '),
                 "before1 before2 before3 before4");
    }

    // Not even between the parts of its load, and though there are threads without work.
    void nothingElseLoadsMeanwhile()
    {
        Agent awaited({LS_Partial, LS_Partial, LS_Loaded}, 5), ahead;
        awaited.name = "1";
        ahead.name = "2";
        awaited.isAwaited = true;
        scheduler()->Enqueue(&awaited);
        scheduler()->Enqueue(&ahead);
        QTRY_VERIFY(!ahead.isQueued);
        QCOMPARE(takeLog().split(' ').filter("before").join(' '),
                 "before1 before1 before1 before2");
    }

    void dropsWhatNobodyNeeds()
    {
        Agent a, b, c;
        for (Agent *agent : {&a, &b, &c}) {
            agent->isNeeded = false;
            scheduler()->Enqueue(agent);
        }
        QTRY_VERIFY(!a.isQueued);
        // The front one is loaded all the same: pages are fetched ahead of need this way.
        QCOMPARE(takeLog(), "dequeued dequeued before load* after ended(1,1) dequeued");
    }

    void discardDuringALoad_data()
    {
        QTest::addColumn<int>("delay");
        for (const int delay : {0, 1, 50, 150})
            QTest::addRow("after %d ms", delay) << delay;
    }
    void discardDuringALoad()
    {
        QFETCH(int, delay);
        // Each part takes 200 ms, longer than any of the delays, so the first one is still running
        // when Dequeue comes. The agent is on the heap so that it can be deleted while the
        // scheduler lives on.
        auto agent = std::make_unique<Agent>(QList {LS_Partial, LS_Loaded}, 200);
        scheduler()->Enqueue(agent.get());
        QTRY_VERIFY(scheduler()->IsLoading());
        QTest::qWait(delay);
        scheduler()->Dequeue(agent.get()); // too early: it is being loaded
        QVERIFY(agent->isQueued);
        CApplication::m_app->waitForLoadThread();
        QVERIFY(!scheduler()->IsLoading());
        scheduler()->DefinetlyDequeue(agent.get()); // was kept for the rest of its load
        QVERIFY(!agent->isQueued);
        agent.reset();
        QTest::qWait(150); // a tick must not touch it any more
        // Only one round: the second part, though promised by LS_Partial, must not begin.
        QCOMPARE(takeLog(), "before load* after ended(1,3) gone");
    }

    void endDuringALoad()
    {
        Agent agent({LS_Loaded}, 300), next;
        scheduler()->Enqueue(&agent);
        scheduler()->Enqueue(&next);
        QTRY_VERIFY(scheduler()->IsLoading());
        // Ends the application within the 300 ms of the load. Both agents, the one being loaded
        // and the one waiting, must be told that they have left the queue.
        m_app.reset();
        QVERIFY(!agent.isQueued && !next.isQueued);
    }

    void nothingLoadsAfterTheEnd()
    {
        CApplication::m_app->EndLoadScheduler();
        Agent agent;
        scheduler()->Enqueue(&agent);
        QVERIFY(!agent.isQueued);
        QVERIFY(CApplication::m_app->getLoadThreadWaiting());
    }

    void idleHandlersTakeTurns()
    {
        QString calls;
        QList<int> ids;
        for (const char name : {'a', 'b', 'c'})
            ids.append(scheduler()->RegisterIdleHandler([&calls, name] {
                calls += name;
                return false;
            }));
        const auto callsOfSix = [&] {
            calls.clear();
            for (int i = 0; i < 6; ++i)
                scheduler()->WakeUp();
            return calls;
        };
        // One handler runs at each call. The turn moves on before the call, so b is first; a is
        // last of the six, which is why c follows once b is gone.
        QCOMPARE(callsOfSix(), "bcabca");
        scheduler()->UnRegisterIdleHandler(ids.at(1));
        QCOMPARE(callsOfSix(), "cacaca");
        scheduler()->ActivateIdleLoad(ids.at(0), false);
        QCOMPARE(callsOfSix(), "cccccc");
    }

    void eachStepRunsOnce()
    {
        int first = 0;
        int second = 0;
        Worker later([&] { ++second; });
        // The first step waits inside itself while the second is served, so the two are nested on
        // the GUI thread. Handling events in there must not start the first step again.
        Worker worker([&] {
            ++first;
            later.start();
            QTRY_VERIFY(later.isFinished()); // serves events, and so the other worker
        });
        worker.start();
        QTRY_VERIFY(worker.isFinished());
        QCOMPARE(first, 1);
        QCOMPARE(second, 1);
    }

    void closingTheMainWindowEndsTheProgram()
    {
        QWidget window;
        // Stays open, so the program can't end by Qt's rule of the last closed window.
        QWidget other;
        window.show();
        other.show();
        CApplication::setMainWidget(&window);
        QTimer::singleShot(0, &window, &QWidget::close);
        QCOMPARE(m_app->exec(), 0);
    }
};
QTEST_APPLESS_MAIN(LoadSchedulerTest)
#include "loadschedulertest.moc"

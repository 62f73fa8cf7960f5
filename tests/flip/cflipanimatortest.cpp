/*
 * Tests the animator without a book view. Two tests advance a single CFlip by hand and check its
 * arithmetic; the others queue turns on a TestStage, which records begin, lift, land and end as
 * strings and keeps the pages lying left and right. Commands and turns are only queued, so a test
 * waits for the leaf to appear before acting on it, and for the animator to rest before reading
 * the result.
 */
#include "tests/flip/testclock.h"
#include "tests/flip/teststage.h"

#include <QTest>

class FlipAnimatorTest : public QObject
{
    Q_OBJECT
private slots:
    // Each test gets a fresh stage, open at pages 7 and 8, with the test clock in place before the
    // first frame is shown.
    void init()
    {
        m_stage = std::make_unique<TestStage>();
        m_stage->animator.clock = testClock;
        m_stage->resize(400, 300);
        m_stage->show();
        m_stage->open(7);
    }
    void cleanup() { m_stage.reset(); }

    void leafMovesWithTime()
    {
        CFlip leaf;
        leaf.direction = FD_ToRight;
        leaf.duration = 200;
        leaf.position = 15;
        // 20 ms of 200 are a tenth of 800, so 80 positions a step. From 735 that would overshoot
        // to 815; the leaf stops at 798 for one frame and reaches 800 in the next.
        for (int expected : {95, 175, 255, 335, 415, 495, 575, 655, 735, 798, 800}) {
            leaf.advance(20'000, 800);
            QCOMPARE(leaf.position, expected);
        }
        leaf.direction = FD_ToLeft;
        leaf.position = 5;
        leaf.duration = 2286; // 7 positions in 20 ms
        // Here 5 - 7 would fall below 0, so the leaf stops at 1 first. The 10 extra microseconds
        // lift the step just over 7 positions, where 20 ms alone give slightly less.
        for (int expected : {1, 0}) {
            leaf.advance(20'010, 800);
            QCOMPARE(leaf.position, expected);
        }
    }

    void leafTakesItsTimeAtAnyRefreshRate()
    {
        CFlip leaf;
        leaf.direction = FD_ToRight;
        leaf.duration = 2200;
        int frames = 0;
        // A frame of 6944 microseconds is worth about 2.5 positions. If the fraction were lost
        // each time, 800 positions would take 400 frames, or nearly 2.8 seconds instead of 2.2.
        for (; leaf.position < 800; ++frames)
            leaf.advance(1'000'000 / 144, 800);
        QVERIFY(std::abs(frames * 1000 / 144 - 2200) < 20);
    }

    void leavesTurnInOrder()
    {
        m_stage->turn(3);
        QTRY_VERIFY(!m_stage->animator.isNavigating());
        // The leaves overlap: the third lifts before the first lands. They still land in the order
        // in which they were lifted, with one begin and one end for the whole turn.
        QCOMPARE(m_stage->events,
                 QStringList({"begin", "lift 8 9", "lift 10 11", "lift 12 13", "land 8 9",
                              "land 10 11", "land 12 13", "end"}));
        QCOMPARE(m_stage->left, 13);
        QCOMPARE(m_stage->right, 14);
    }

    // Leaves are queued at any moment, also while the animation is about to end.
    void noTurnIsForgotten()
    {
        for (int i = 0; i < 60; ++i) {
            // Forward and backward alternate, and the pauses run from 0 to 54 ms, so that new
            // leaves arrive before, during and after the end of the last animation.
            m_stage->turn(i % 2 == 0 ? 1 : -1, false, 1 + i % 5);
            QTest::qWait(i % 7 * 9);
            if (i % 3 == 0)
                QTRY_VERIFY(!m_stage->animator.isNavigating());
        }
        QTRY_VERIFY(!m_stage->animator.isNavigating());
        QCOMPARE(m_stage->events.count("begin"), m_stage->events.count("end"));
    }

    void splitLeafTurnsBack()
    {
        m_stage->turn(1, false, 2000);
        QTRY_COMPARE(m_stage->animator.GetNumberFlips(), 1);
        QCOMPARE(m_stage->animator.DetermineAllFlipDir(), FD_ToLeft);
        // The split sends the leaf back to the right, so the pages end as they began.
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::SplitCommand, -1);
        QTRY_VERIFY(!m_stage->animator.isNavigating());
        QCOMPARE(m_stage->left, 7);
        QCOMPARE(m_stage->right, 8);
    }

    void heldLeafFollowsTheMouse()
    {
        const CurlBook &book = m_stage->renderer.book();
        m_stage->turn(1, false, 0, true);
        QTRY_COMPARE(m_stage->animator.GetNumberFlips(), 1);
        QVERIFY(m_stage->animator.IsHoldingFlip());

        const int x = book.spineX + book.pageWidth / 2;
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::MoveCommand, x);
        // The corner lies under the pointer: beside it shows the page below.
        const QPoint corner(x, m_stage->height() / 2);
        QTRY_COMPARE(m_stage->grab().toImage().pixel(corner), 0xFF000000);

        m_stage->animator.PostInteractiveCommand(CFlipAnimator::MoveCommand, 0);
        // No drop command is needed: moving the pointer to the left edge of the stage lands the
        // leaf.
        QTRY_VERIFY(!m_stage->animator.isNavigating()); // at the outer edge it lies down
        QVERIFY(!m_stage->animator.IsHoldingFlip());
        QCOMPARE(m_stage->left, 9);
    }

    void droppedLeafFallsToItsSide()
    {
        m_stage->turn(1, false, 0, true);
        QTRY_COMPARE(m_stage->animator.GetNumberFlips(), 1);
        const CurlBook &book = m_stage->renderer.book();
        // 60 pixels right of the spine, so the dropped leaf falls back to the right and page 8
        // stays there.
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::MoveCommand, book.spineX + 60);
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::DropCommand);
        QTRY_VERIFY(!m_stage->animator.isNavigating());
        QCOMPARE(m_stage->right, 8);
    }

    void leafLeavesAHeldStack()
    {
        m_stage->turn(5, true, 0, true); // pages 8 to 17
        QTRY_COMPARE(m_stage->animator.GetNumberFlips(), 1);
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::MoveCommand,
                                                 m_stage->renderer.book().spineX + 30);
        // The lowest leaf of the stack, 16/17, leaves it for the right side. The rest stays in the
        // hand as a single leaf, now 8/15, which is why one flip still counts.
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::SeparateCommand, FD_ToRight, 100);
        QTRY_VERIFY(m_stage->events.contains("land 16 17"));
        QCOMPARE(m_stage->animator.GetNumberFlips(), 1);
        m_stage->animator.PostInteractiveCommand(CFlipAnimator::MoveCommand, 0);
        QTRY_VERIFY(!m_stage->animator.isNavigating());
        QVERIFY(m_stage->events.contains("land 8 15"));
        QCOMPARE(m_stage->left, 15);
        QCOMPARE(m_stage->right, 16);
    }

    void closingEndsATurn()
    {
        m_stage->turn(2, false, 5000);
        QTRY_COMPARE(m_stage->animator.GetNumberFlips(), 2);
        m_stage->OnDestroy();
        // Checked without waiting: OnDestroy has to end the turn before it returns, although both
        // leaves still have most of their way to go.
        QVERIFY(!m_stage->animator.isNavigating());
        QCOMPARE(m_stage->events.last(), QString("end"));
        m_stage->turn(1, false, 50); // and the next one starts anew
        QTRY_VERIFY(!m_stage->animator.isNavigating());
    }

private:
    std::unique_ptr<TestStage> m_stage;
};
QTEST_MAIN(FlipAnimatorTest)
#include "cflipanimatortest.moc"

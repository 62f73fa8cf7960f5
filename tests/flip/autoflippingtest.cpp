/*
 * Checks the page sequence of automatic turning. A data row gives a start page, a direction, an
 * end action and the words they should yield. The test then calls advance(true) on one
 * TAutoFlipRecord again and again and joins the answers into a string of the same form.
 */
#include "flip/autoflipping.h"

#include <QTest>

class AutoFlippingTest final : public QObject
{
    Q_OBJECT
private slots:
    void targets_data()
    {
        QTest::addColumn<TAutoFlipRecord>("record");
        QTest::addColumn<QString>("targets");
        const auto row = [](auto name, int current, int direction, int endAction, auto targets) {
            QTest::newRow(name) << TAutoFlipRecord {0, 10, current, direction, endAction}
                                << QString(targets);
        };
        using R = TAutoFlipRecord;
        row("stop", 0, R::Forward, R::StopAtEnd, "1 3 5 7 9 end");
        row("exit", 6, R::Forward, R::Exit, "7 9 end");
        row("repeat", 0, R::Forward, R::Repeat, "1 3 5 7 9 0 1");
        row("reverse", 0, R::Forward, R::Reverse, "1 3 5 7 9 7 6 4 2 0 2 3");
        row("backward", 6, R::Backward, R::StopAtEnd, "4 2 0 end");
        row("backward, repeat", 2, R::Backward, R::Repeat, "0 9 8");
        row("after the mouse", 8, R::FollowMouse, R::Reverse, "9 wait wait");
    }
    void targets()
    {
        QFETCH(TAutoFlipRecord, record);
        QFETCH(QString, targets);
        QStringList turned;
        // One call per expected word, on the same record, since its state carries over. "9 wait
        // wait" makes three calls: one target, then Wait twice, so a state that must last is
        // listed more than once.
        for (int i = 0; i < targets.split(' ').size(); ++i) {
            const int page = record.advance(true);
            turned += page == TAutoFlipRecord::End ? "end"
                : page == TAutoFlipRecord::Wait    ? "wait"
                                                   : QString::number(page);
        }
        QCOMPARE(turned.join(' '), targets);
    }
};
QTEST_APPLESS_MAIN(AutoFlippingTest)
#include "autoflippingtest.moc"

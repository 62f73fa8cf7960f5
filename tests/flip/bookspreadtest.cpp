/*
 * Checks how a jump between two spreads is divided into leaves. The rows list start and target
 * page with the expected direction, extra leaves and leaf pages. The test asks a BookSpread of 20
 * pages for the turn, then puts the landing page of the last leaf into that spread, which must
 * then equal one opened directly at the target.
 */
#include "flip/bookspread.h"

#include <QTest>

using Leaves = QList<QPair<int, int>>; // front and back page of each

class BookSpreadTest final : public QObject
{
    Q_OBJECT
private slots:
    void turn_data()
    {
        QTest::addColumn<bool>("leftToRight");
        QTest::addColumn<int>("from");
        QTest::addColumn<int>("to");
        QTest::addColumn<bool>("asOne");
        QTest::addColumn<int>("direction");
        QTest::addColumn<int>("extraLeaves");
        QTest::addColumn<Leaves>("leaves");
        const auto row = [](auto rule, bool leftToRight, int from, int to, bool asOne,
                            _EFlipDir direction, int extraLeaves, const Leaves &leaves) {
            QTest::newRow(rule) << leftToRight << from << to << asOne << int(direction)
                                << extraLeaves << leaves;
        };
        row("cover opens", true, 0, 1, false, FD_ToLeft, 0, {{0, 1}});
        row("leaf by leaf", true, 2, 6, false, FD_ToLeft, 0, {{2, 3}, {4, 5}});
        row("backward", true, 6, 2, false, FD_ToRight, 0, {{4, 5}, {2, 3}});
        // From 2 to 12 there are five leaves, 2/3 to 10/11. One leaf stands for them, with front 2
        // and back 11, and the other four are counted in extraLeaves.
        row("a long way as one", true, 2, 12, false, FD_ToLeft, 4, {{2, 11}});
        row("a long way back", true, 12, 2, false, FD_ToRight, 4, {{2, 11}});
        row("a held stack", true, 2, 6, true, FD_ToLeft, 1, {{2, 5}});
        row("right to left", false, 2, 6, false, FD_ToRight, 0, {{3, 2}, {5, 4}});
        row("right to left, backward", false, 6, 2, false, FD_ToLeft, 0, {{5, 4}, {3, 2}});
    }
    void turn()
    {
        QFETCH(bool, leftToRight);
        QFETCH(int, from);
        QFETCH(int, to);
        QFETCH(bool, asOne);
        BookSpread spread(20, leftToRight, from);
        const BookTurn turn = spread.turnTo(to, asOne);
        QTEST(int(turn.direction), "direction");
        QTEST(turn.extraLeaves, "extraLeaves");
        Leaves leaves;
        for (const BookTurn::Leaf &leaf : turn.leaves)
            leaves.append({leaf.front, leaf.back});
        QTEST(leaves, "leaves");

        // A leaf that goes left shows its back there, one that goes right shows its front. Right
        // to left from 2 to 6 the last leaf is {5, 4}, so page 5 lands on the right.
        const _ESide landing = turn.direction == FD_ToLeft ? SIDE_Left : SIDE_Right;
        const auto &last = turn.leaves.back();
        spread.setPage(landing, landing == SIDE_Left ? last.back : last.front);
        QCOMPARE(spread, BookSpread(20, leftToRight, to));
    }
};
QTEST_APPLESS_MAIN(BookSpreadTest)
#include "bookspreadtest.moc"

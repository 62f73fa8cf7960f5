#pragma once

#include "content/flipenums.h"

#include <vector>

class IContent;

// The way from one spread to another: the leaves in the order in which they lift.
struct BookTurn {
    struct Leaf {
        int front = 0; // seen while it lies on the right
        int back = 0; // seen while it lies on the left
    };

    _EFlipDir direction = FD_ToLeft;
    int extraLeaves = 0; // that turn with the only one
    std::vector<Leaf> leaves; // none when others are on their way there already
};

// A page of a content, to be found again when the book has new page numbers.
struct ContentPlace {
    const IContent *content = nullptr; // only compared: it may have gone
    int offset = 0; // to its first page
};

// The two facing pages of an open book. In a left-to-right book odd pages lie on the left, in a
// right-to-left book on the right; the closed book has -1 beside its front cover and the page count
// beside its back cover. While leaves turn the two need not be neighbours.
class BookSpread
{
public:
    BookSpread() = default; // the closed book without a page
    BookSpread(int pageCount, bool standardDirection, int page); // with that page

    bool operator==(const BookSpread &) const = default;

    int pageCount() const { return m_pageCount; }
    bool standardDirection() const { return m_standardDirection; } // left to right
    bool isInBook(int page) const { return page >= 0 && page < m_pageCount; }

    int left() const { return m_standardDirection ? m_odd : m_even; }
    int right() const { return m_standardDirection ? m_even : m_odd; }
    int page(_ESide side) const { return side == SIDE_Left ? left() : right(); }
    void setPage(_ESide side, int page); // a leaf has lifted from there, or landed
    int odd() const { return m_odd; }
    int even() const { return m_even; }
    bool isShown(int page) const { return evenPage(page) == m_even; }
    bool isAtFrontCover() const { return m_odd == -1; }

    int outward(_ESide side) const; // 1 where page numbers rise toward the outer edge, else -1
    int pagesBeyond(_ESide side) const; // in the stack under that page, with it
    int behindLeaf(_ESide side) const { return page(side) + 2 * outward(side); }

    // Shows the page once the leaves have landed. More than four turn as one, others if asked for.
    BookTurn turnTo(int page, bool asOne);

    ContentPlace placeIn(const IContent *content) const; // its last page that is shown

    static int evenPage(int page) { return 2 * (page - page / 2); } // of the spread with that page

private:
    int m_pageCount = 0;
    bool m_standardDirection = true;
    int m_odd = -1;
    int m_even = 0;
};

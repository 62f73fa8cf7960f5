/*
 * Works out which pages face each other and which leaves must lift to reach another spread. Page
 * arithmetic runs on the odd and even page; the reading direction only decides which of them lies
 * left. turnTo changes at once the page that lifting leaves uncover, and the other one waits for
 * setPage.
 */
#include "flip/bookspread.h"

#include "album/icontent.h"

namespace
{
constexpr int PerLeafLimit = 4; // a longer way turns as one thick leaf
}

BookSpread::BookSpread(int pageCount, bool standardDirection, int page)
    : m_pageCount(pageCount)
    , m_standardDirection(standardDirection)
    , m_odd(evenPage(page) - 1)
    , m_even(evenPage(page))
{
}

void BookSpread::setPage(_ESide side, int page)
{
    ((side == SIDE_Left) == m_standardDirection ? m_odd : m_even) = page;
}

int BookSpread::outward(_ESide side) const
{
    return (side == SIDE_Right) == m_standardDirection ? 1 : -1;
}

int BookSpread::pagesBeyond(_ESide side) const
{
    return outward(side) < 0 ? page(side) : m_pageCount - page(side);
}

BookTurn BookSpread::turnTo(int page, bool asOne)
{
    const int target = evenPage(page);
    const bool forward = target > m_even;
    const int count = (forward ? target - m_even : m_odd - target + 1) / 2;
    BookTurn turn;
    turn.direction = forward == m_standardDirection ? FD_ToLeft : FD_ToRight;
    asOne = asOne || count > PerLeafLimit;
    if (asOne)
        turn.extraLeaves = count - 1;
    const int last = asOne ? 0 : count - 1;
    for (int i = 0; i <= last; ++i) {
        // From pages 3 and 4 to page 7 the target is 8 and count is 2: the leaves are 4/5, then
        // 6/7. As one leaf it is 4/7 with one extra.
        const int even = forward ? m_even + 2 * i : target + 2 * (last - i);
        const int odd = forward ? target - 2 * (last - i) - 1 : m_odd - 2 * i;
        turn.leaves.push_back(m_standardDirection ? BookTurn::Leaf {even, odd}
                                                  : BookTurn::Leaf {odd, even});
    }
    if (forward)
        m_even = target;
    else
        m_odd = target - 1;
    return turn;
}

ContentPlace BookSpread::placeIn(const IContent *content) const
{
    ContentPlace place {content, 0};
    for (const int page : {right(), left()}) {
        // A null content gives -1, so it is not asked for its pages and the offset stays 0.
        const int offset = content ? page - content->getAuxData() : -1;
        if (offset >= 0 && offset < content->GetComputedPageNo())
            place.offset = offset;
    }
    return place;
}

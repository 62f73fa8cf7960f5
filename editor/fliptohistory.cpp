/*
 * Keeps a line of visited contents and a position in it: insert() cuts off what could be redone,
 * and each entry leaves through remove(), which gives its reference back and corrects the
 * position.
 */
#include "editor/fliptohistory.h"

#include "album/icontent.h"

namespace
{

bool isBelow(const IContent *root, const IContent *content)
{
    // The root counts as below itself. With a null root the walk ends at null, so dropRemoved()
    // drops every entry.
    while (content && content != root)
        content = content->getParentContent();
    return content != nullptr;
}

} // namespace

void FlipToHistory::insert(IContent *content, bool keepPosition)
{
    // Taken before any release, so that replacing an entry by the same content cannot drop its
    // last reference.
    content->_AddRef();
    if (m_position + 1 >= m_entries.size()) {
        m_entries.append(content);
        m_position = m_entries.size() - 1;
        return;
    }
    // With A B C D and the position on B, inserting X gives A B X, or A X with keepPosition.
    if (!keepPosition)
        ++m_position;
    m_entries[m_position]->_Release();
    m_entries[m_position] = content;
    while (canGoForward())
        remove(m_entries.size() - 1);
}

void FlipToHistory::clear()
{
    while (!m_entries.isEmpty())
        remove(m_entries.size() - 1);
}

void FlipToHistory::dropRemoved(const IContent *root)
{
    // Runs from the end so that a removal does not shift the entries still to be checked.
    for (qsizetype i = m_entries.size() - 1; i >= 0; --i) {
        if (!isBelow(root, m_entries[i]))
            remove(i);
    }
}

// The position moves down with an entry before it, and never behind the last one.
void FlipToHistory::remove(qsizetype index)
{
    m_entries.takeAt(index)->_Release();
    // Removing the only entry leaves size 0 and position 0, which becomes -1, the mark for an
    // empty history.
    if (index < m_position || m_position >= m_entries.size())
        --m_position;
}

IContent *FlipToHistory::goBack()
{
    return canGoBack() ? m_entries[--m_position] : nullptr;
}

IContent *FlipToHistory::goForward()
{
    return canGoForward() ? m_entries[++m_position] : nullptr;
}

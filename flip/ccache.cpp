/*
 * Holds recently used pages in a list that runs from oldest to newest. add puts a page at the end
 * and shorten drops pages from the front until the capacity is met. An item leaves through takeAt,
 * and its holds end when the returned item is destroyed.
 */
#include "flip/ccache.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr qint64 UsualPage = 5 * 1024 * 1024; // bytes
constexpr int FewestPages = 2; // a spread
}

CCache::CCache(QList<QObject *> *owners, int capacity, const QString &name)
    : m_owners(owners)
    , m_name(name)
    , m_capacity(capacity)
{
    m_owners->append(this);
}

CCache::~CCache()
{
    // Done while this object is still whole and listed, because giving a page back can call into
    // the cache.
    ReleaseItems();
    m_owners->removeAll(this);
}

QString CCache::Desc() const
{
    return QStringLiteral("%1(%2)").arg(m_name).arg(count());
}

QStringList CCache::lines() const
{
    QStringList lines;
    for (const Item &item : m_items)
        lines << item.agent()->Peek(1);
    return lines;
}

int CCache::indexOf(const CP *agent) const
{
    const auto found = std::find_if(m_items.begin(), m_items.end(),
                                    [agent](const Item &item) { return item.agent() == agent; });
    return found == m_items.end() ? -1 : int(found - m_items.begin());
}

bool CCache::Exists(const CP *agent) const
{
    return indexOf(agent) >= 0;
}

void CCache::renew(const CP *agent)
{
    const int index = indexOf(agent);
    // Moves one item to the end and keeps the order of the rest: A, B, C becomes B, C, A when A is
    // renewed.
    if (index >= 0)
        std::rotate(m_items.begin() + index, m_items.begin() + index + 1, m_items.end());
}

void CCache::add(Item item)
{
    if (!item.agent() || !m_enabled || capacity() < 1)
        return; // the holds go with the item
    // The new item already has its holds, so the page stays held while its older entry goes.
    Prune(item.agent());
    m_items.push_back(std::move(item));
    shorten();
}

void CCache::Prune(const CP *agent)
{
    const int index = indexOf(agent);
    if (index >= 0)
        takeAt(index);
}

// Giving a page back can come back here: the list is in order before the item goes.
CCache::Item CCache::takeAt(int index)
{
    Item item = std::move(m_items[index]);
    m_items.erase(m_items.begin() + index);
    return item;
}

void CCache::ReleaseItems()
{
    while (!m_items.empty())
        takeAt(count() - 1);
}

CP *CCache::GetPage(int index) const
{
    return index >= 0 && index < count() ? m_items[index].agent() : nullptr;
}

int CCache::capacity() const
{
    if (m_pageBytes <= UsualPage || m_capacity <= FewestPages)
        return m_capacity;
    // A capacity of 20 with pages of 10 MB gives 20 * 5 / 10 = 10.
    return std::max(int(m_capacity * UsualPage / m_pageBytes), FewestPages);
}

void CCache::setCapacity(int capacity)
{
    m_capacity = capacity;
    shorten();
}

void CCache::setPageBytes(qint64 bytes)
{
    m_pageBytes = bytes;
    shorten();
}

void CCache::shorten()
{
    // Without the 0, a negative capacity would have takeAt called on an empty list.
    while (count() > std::max(capacity(), 0))
        takeAt(0);
}

void CCache::SetEnabled(bool on)
{
    // Cleared first, so that an add during the release is refused.
    m_enabled = on;
    if (!on)
        ReleaseItems();
}

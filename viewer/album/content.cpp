/*
 * Holds one album item as an address, a media type and a set of attributes, and derives from them
 * the files and the sort key that callers ask for. The address is stored already joined to the
 * base, so the relative form is worked out anew on each request. Attribute names are lowered both
 * when stored and when looked up. Sorting takes two steps: GetSortKey reduces an item to place,
 * time and name, and sortsBefore then compares two such keys without touching the items.
 */
#include "viewer/album/content.h"

#include "album/mediatypes.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/userfolders.h"
#include "viewer/files/util.h"

#include <QDateTime>
#include <QFileInfo>

#include <tuple>

TContent::TContent(const QString &id, const QString &base, const QString &href,
                   const QString &mediaType, const QString &postData)
    : m_id(id)
    , m_base(TPathUtil::NormalizePath(base))
    , m_url(TPathUtil::CombinePath(m_base, href))
    , m_mediaType(mediaType)
    , m_postData(postData)
{
    // The counter is shared by all items and only goes up, so a generated id is not handed out
    // twice in one run.
    static int count = 0;
    if (m_id.isEmpty())
        m_id = u'#' + QString::number(++count);
}

QString TContent::GetItemID() const
{
    return m_itemId.trimmed().isEmpty() ? m_id : m_itemId;
}

QString TContent::GetRelativeURL() const
{
    return TPathUtil::MakeRelativePath(m_base, m_url);
}

bool TContent::HasFileName() const
{
    return !TPathUtil::ExtractName(m_url).isEmpty();
}

void TContent::SetHref(const QString &href)
{
    m_url = TPathUtil::CombinePath(m_base, href);
}

QString TContent::GetAttribute(const QString &name) const
{
    const CItemAttr *const attribute = getAttribute(name);
    return attribute ? attribute->value : QString();
}

void TContent::SetAttribute(const QString &name, const QString &value)
{
    m_attributes[name.toLower()].value = value;
}

void TContent::RemoveAttribute(const QString &name)
{
    m_attributes.erase(name.toLower());
}

AttributeMap TContent::GetAttributesWithoutMarks() const
{
    // Erases from a copy, so the item itself keeps its marks.
    AttributeMap attributes = m_attributes;
    attributes.erase("bookmark");
    attributes.erase("marker");
    return attributes;
}

const CItemAttr *TContent::getAttribute(const QString &name) const
{
    const auto found = m_attributes.find(name.toLower());
    return found == m_attributes.end() ? nullptr : &found->second;
}

QStringList TContent::attributeNames() const
{
    QStringList names;
    for (const auto &[name, value] : m_attributes)
        names.append(name);
    return names;
}

QString TContent::getResourceFile() const
{
    const QString value = GetAttribute("page_background");
    const qsizetype place = value.indexOf(QStringLiteral("texture:"));
    // The 8 is the length of "texture:", and the name ends at the next semicolon: "texture:
    // a.png;x" gives "a.png".
    const QString file = place < 0 ? QString() : value.mid(place + 8).section(u';', 0, 0).trimmed();
    return file.isEmpty() ? file : FindFile(TPathUtil::CombinePath(m_base, file));
}

QString TContent::getMusicFile() const
{
    const QString file = GetAttribute("music").section(u';', 0, 0).trimmed();
    return file.isEmpty() ? file : FindFile(TPathUtil::CombinePath(m_base, file));
}

TContent::SortKey TContent::GetSortKey(SortKind kind) const
{
    // Ordinary pages get place 2, between the generated pages with 0 and 1 and the index with 3.
    if (m_mediaType == OverviewMediaType)
        return {0, 0, {}};
    if (m_mediaType == TocMediaType)
        return {1, 0, {}};
    if (m_mediaType == IndexMediaType)
        return {3, 0, {}};
    switch (kind) {
    case ByName:
        return {2, 0, TPathUtil::ExtractName(m_url).toLower()};
    case ByDate:
        return {2, DosDateTime(QFileInfo(FindFile(m_url)).lastModified()), {}};
    case ByDateTaken: {
        const qint64 taken = DosDateTime(PictureTakenTime(FindFile(m_url)));
        // A negative time is taken as no usable date, and the file's creation time stands in.
        return {2, taken < 0 ? TUtil::GetFileCreationTime(m_url) : taken, {}};
    }
    default:
        return {2, 0, {}};
    }
}

bool sortsBefore(const TContent::SortKey &first, const TContent::SortKey &second, bool ascending)
{
    if (first.place != second.place)
        return first.place < second.place;
    // Descending order swaps the operands instead of negating the result. Equal keys thus compare
    // false both ways, which std::stable_sort requires.
    const auto &lower = ascending ? first : second;
    const auto &higher = ascending ? second : first;
    return std::tie(lower.time, lower.name) < std::tie(higher.time, higher.name);
}

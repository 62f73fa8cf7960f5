#pragma once

#include "album/citemattr.h"
#include "album/iopfpage.h"

#include <algorithm>
#include <vector>

// One item of the open album: a page of its package, or one that was added later. Owned by the
// package; the book's document reads its page attributes from here.
class TContent final : public IOpfPage
{
public:
    // Without an id it gets one of its own, "#" with a number. The href starts from the base.
    TContent(const QString &id, const QString &base, const QString &href, const QString &mediaType,
             const QString &postData = {});

    QString GetID() const { return m_id; } // unique while the viewer runs
    QString GetItemID() const; // the package's own, else the same
    void SetItemID(const QString &id) { m_itemId = id; }

    QString GetAbsoluteURL() const { return m_url; }
    QString GetRelativeURL() const;
    QString GetBaseURL() const { return m_base; }
    bool HasFileName() const;
    void SetHref(const QString &href);

    QString GetMediaType() const { return m_mediaType; }
    void SetMediaType(const QString &type) { m_mediaType = type; }
    QString GetPostData() const { return m_postData; } // that a web page sends when it is shown
    void SetPostData(const QString &data) { m_postData = data; }

    // Attributes by name in any letter case.
    QString GetAttribute(const QString &name) const; // empty when there is none
    void SetAttribute(const QString &name, const QString &value);
    void RemoveAttribute(const QString &name);
    void AssignAttributes(const TContent &other) { m_attributes = other.m_attributes; }
    AttributeMap GetAttributesWithoutMarks() const; // no bookmark, no marker

    QString getId() const override { return m_id; }
    QString getHref() const override { return m_url; }
    QString getMediaType() const override { return m_mediaType; }
    const CItemAttr *getAttribute(const QString &name) const override;
    QStringList attributeNames() const override;
    QString getResourceFile() const override; // full path
    QString getMusicFile() const override; // the first one, full path

    enum SortKind { Unsorted, ByName, ByDate, ByDateTaken };
    struct SortKey {
        int place; // the overview goes first, then the contents; the index goes last
        qint64 time;
        QString name;
    };
    SortKey GetSortKey(SortKind kind) const;

private:
    QString m_id;
    QString m_base;
    QString m_url;
    QString m_mediaType;
    QString m_postData;
    QString m_itemId;
    AttributeMap m_attributes; // by lower-case name
};

// Whether a page goes before another one. Generated pages keep their places in both directions.
bool sortsBefore(const TContent::SortKey &first, const TContent::SortKey &second, bool ascending);

// Sorts part of a list whose elements point to contents. Equal pages keep their order.
template<class Iterator>
void SortContentList(Iterator first, Iterator last, TContent::SortKind kind, bool ascending)
{
    using Element = typename std::iterator_traits<Iterator>::value_type;
    std::vector<std::pair<TContent::SortKey, Element>> pages; // each file is looked at only once
    for (Iterator i = first; i != last; ++i) {
        TContent::SortKey key = (*i)->GetSortKey(kind);
        pages.emplace_back(std::move(key), std::move(*i));
    }
    std::stable_sort(pages.begin(), pages.end(), [ascending](const auto &a, const auto &b) {
        return sortsBefore(a.first, b.first, ascending);
    });
    for (auto &page : pages)
        *first++ = std::move(page.second);
}

#include "album/keptpages.h"

#include "album/copfpage.h"
#include "album/icontent.h"
#include "Kernel/files.h"

#include <algorithm>

ContentReference referenceTo(IContent *content)
{
    if (!content)
        return {};
    content->_AddRef();
    return ContentReference(content, [](IContent *referenced) { referenced->_Release(); });
}

void KeptPages::clear()
{
    m_pages.clear();
    m_order.clear();
}

void KeptPages::keep(const CopfPage *page, const QString &basePath, IContent *followed)
{
    // A save may put an empty entry first, for a group of pages: that one is no page.
    if (page->getHref().isEmpty() && page->getMediaType().isEmpty())
        return;
    // The document may build its tree from the same package again.
    auto place = std::find_if(m_pages.begin(), m_pages.end(),
                              [&](const auto &kept) { return kept->page == page; });
    if (place == m_pages.end())
        place = m_pages.insert(place, std::make_unique<KeptPage>());

    const auto fullPath = [&](const QString &href) {
        return href.isEmpty() ? QString() : MakeFullPath(href, basePath);
    };
    KeptPage &kept = **place;
    kept.page = page;
    kept.attributes = page->attributes;
    if (page->getMediaType().isEmpty()) // the writer takes such a page for a group
        kept.attributes["media-type"].value = "application/octet-stream";
    kept.file = fullPath(page->getHref());
    kept.texture = fullPath(page->getResourceFile());
    kept.music = fullPath(page->getMusicFile());
    kept.followed = referenceTo(followed);
}

void KeptPages::rememberOrder(IContent *root)
{
    m_order.clear();
    if (m_pages.empty() || !root)
        return;
    const auto add = [this](const auto &self, IContent *content) -> void {
        m_order.push_back(referenceTo(content));
        for (int i = 0; i < content->getContentCount(); ++i)
            self(self, content->getContent(i));
    };
    add(add, root);
}

QHash<IContent *, QList<KeptPage *>> KeptPages::places(const QSet<IContent *> &left) const
{
    QHash<IContent *, QList<KeptPage *>> places;
    for (const auto &kept : m_pages) {
        IContent *anchor = kept->followed.get();
        if (anchor && !left.contains(anchor)) {
            const auto followed = std::find(m_order.rbegin(), m_order.rend(), kept->followed);
            const auto earlier = std::find_if(followed, m_order.rend(), [&](const auto &content) {
                return left.contains(content.get());
            });
            anchor = earlier == m_order.rend() ? nullptr : earlier->get();
        }
        places[anchor].append(kept.get());
    }
    return places;
}

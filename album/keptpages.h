#pragma once

#include "album/citemattr.h"

#include <QHash>
#include <QSet>

#include <memory>
#include <vector>

class CopfPage;
class IContent;

// Holds one reference on a content, so that its address cannot pass to another one.
using ContentReference = std::shared_ptr<IContent>;
ContentReference referenceTo(IContent *content);

// A page of the package that the document has no page type for. It travels beside the content
// tree and goes back to its place with every save.
struct KeptPage {
    const CopfPage *page = nullptr; // the page in the book that it stands for
    AttributeMap attributes;
    QString file; // full paths; empty without such a file
    QString texture;
    QString music;
    ContentReference followed; // null: at the front
};

class KeptPages
{
public:
    void clear();
    void keep(const CopfPage *page, const QString &basePath, IContent *followed);
    void rememberOrder(IContent *root); // of the contents, as the album was built

    // The kept pages by the content that they come right after, when only these contents are
    // left; with a null key those that come before all.
    QHash<IContent *, QList<KeptPage *>> places(const QSet<IContent *> &left) const;

private:
    std::vector<std::unique_ptr<KeptPage>> m_pages;
    std::vector<ContentReference> m_order;
};

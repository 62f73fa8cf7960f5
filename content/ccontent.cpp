/*
 * Holds the album as a tree of counted contents, hands out the page agents that show them and
 * tells listeners about changes. A parent owns one reference to each child, so inserting and
 * removing also decides how long a child lives. Agents are made on demand by GetPage and released
 * by FlushPages, which runs before a content is removed or its pages change. CIdxContent listens
 * with bare pointers to the children, so it has to hear of a removal before the child is released.
 */
#include "content/ccontent.h"

#include "content/cbatch.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/ipluginpagefactory.h"
#include "Kernel/capp.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"

#include <QDir>
#include <QFileInfo>
#include <QHash>

#include <algorithm>
#include <ranges>

namespace
{

// Pages that are being loaded keep their agent alive, but files of contents that go may be
// renamed or deleted next.
void waitForLoads()
{
    if (CApplication::m_app)
        CApplication::m_app->waitForLoadThread();
}

} // namespace

std::vector<std::unique_ptr<IPluginPageFactory>> CContent::PageFactories;

CContent::CContent(const QString &name, IPluginPageFactory *factory)
    : m_name(name)
    , m_factory(factory)
{
    // This runs before the constructors of derived classes, so the factory sees a plain CContent:
    // the url of a CContentUrl is not set yet.
    if (factory) {
        m_preferredSide = factory->GetPreferredSide(this);
        m_centerfold = factory->GetCenterfold(this);
    }
}

CContent::~CContent()
{
    // Must come first, while the children still point here: forget finds listed descendants by
    // their parent links.
    CBatch::forget(this);
    // A virtual call would no longer reach derived classes here; CMultiPageContent flushes its own
    // agents in its destructor.
    CContent::FlushPages();
    for (IContent *child : std::exchange(m_children, {})) {
        // A child can outlive this content through another reference and must not keep a parent
        // that is gone.
        child->AsObject()->m_parent = nullptr;
        child->_Release();
    }
}

void CContent::_AddRef()
{
    ++m_references;
}

void CContent::_Release()
{
    // The count starts at 0, so a new content belongs to nobody until its first _AddRef or
    // InsertContent; the matching _Release then deletes it.
    if (--m_references == 0)
        delete this;
}

bool CContent::Supported(const QString &name) const
{
    return name == "IContent" || IContent::Supported(name);
}

void CContent::setPreferredSide(const QString &side)
{
    m_preferredSide = side == "left" ? -1 : side == "right" ? 1 : 0;
}

QString CContent::getPageBackground() const
{
    if (m_backgroundKind != PictureBackground) {
        const QRgb colour = m_backgroundKind;
        // QRgb keeps blue in the lowest byte, this text keeps red there: red 255, green 128, blue
        // 0 gives 255 + 32768 = 33023.
        return "color:" + QString::number(qRed(colour) | qGreen(colour) << 8 | qBlue(colour) << 16);
    }
    if (m_resourceFile.isEmpty())
        return {};
    return m_tiled ? "tiled:yes texture:" : "texture:";
}

void CContent::setOtherAttributes(const QMap<QString, QString> &attributes)
{
    m_otherAttributes = attributes;
}

void CContent::setBackground(const QString &file, bool tiled, int kindOrColour)
{
    m_resourceFile = file;
    m_tiled = tiled;
    m_backgroundKind = kindOrColour;
}

QString CContent::GetSupportedMime() const
{
    return m_factory ? m_factory->GetSupportedMime() : QString();
}

int CContent::GetNumPages(int width, int height)
{
    return m_factory ? m_factory->GetNumPages(this, width, height) : 0;
}

int CContent::GetNumPhysicalPages(int width, int height)
{
    return GetNumPages(width, height) * (m_centerfold ? 2 : 1);
}

CP *CContent::GetPage(QObject *container, int pageNo, int index)
{
    if (!m_agent) {
        // Only an odd page number makes the agent of a centerfold; an even one gets null until
        // there is an agent.
        if (m_centerfold && pageNo % 2 == 0)
            return nullptr;
        m_agent = new CP(this, qobject_cast<CFlipdoc *>(container), pageNo, index);
        m_agent->HoldThruContent();
    }
    // One agent serves the whole content, so its number is the first page from setAuxData, not the
    // pageNo asked for.
    m_agent->setPageNo(m_firstPage);
    return m_agent;
}

void CContent::FlushPages()
{
    // The member is cleared first, so a call that comes back here during the release finds nothing
    // to release twice.
    if (CP *agent = std::exchange(m_agent, nullptr))
        agent->ReleaseThruContent();
    for (IContent *child : std::views::reverse(m_children))
        child->FlushPages();
}

void CContent::AddListener(IContentListener *listener)
{
    if (m_listeners.contains(listener))
        return;
    m_listeners.prepend(listener);
    listener->CL_Listening(this);
}

void CContent::RemoveListener(IContentListener *listener)
{
    m_listeners.removeOne(listener);
    listener->CL_UnListening(this);
}

void CContent::BroadcastAddContent(IContent *child, int index)
{
    for (IContentListener *listener : QList(m_listeners))
        listener->CL_AddContent(this, child, index);
}

void CContent::BroadcastRemoveContent(IContent *child)
{
    for (IContentListener *listener : QList(m_listeners))
        listener->CL_RemoveContent(this, child);
}

void CContent::BroadcastRefreshContents()
{
    const QList listeners(m_listeners);
    for (IContentListener *listener : std::views::reverse(listeners))
        listener->CL_RefreshContents(this);
}

void CContent::BroadcastDiscardContents()
{
    const QList listeners(m_listeners);
    for (IContentListener *listener : std::views::reverse(listeners))
        listener->CL_DiscardContents(this);
}

int CContent::ContentIndex(IContent *&parent) const
{
    parent = m_parent;
    return m_parent ? m_parent->m_children.indexOf(this) : -1;
}

int CContent::AddContent(IContent *child, bool notify)
{
    const int index = m_children.size();
    InsertContent(index, child, notify);
    return index;
}

void CContent::InsertContent(int index, IContent *child, bool notify)
{
    // The index has to lie between 0 and the child count. The child is referenced and knows its
    // parent before listeners hear of it.
    child->_AddRef();
    child->AsObject()->m_parent = this;
    m_children.insert(index, child);
    if (notify)
        BroadcastAddContent(child, index);
}

int CContent::RemoveContent(IContent *child, bool notify)
{
    const int index = m_children.indexOf(child);
    if (index < 0)
        return -1;
    // Listeners are told while the child is still in place and alive; the _Release below may
    // delete it, so a caller that needs it later holds its own reference.
    if (notify)
        BroadcastRemoveContent(child);
    child->FlushPages();
    CBatch::forget(child);
    child->AsObject()->m_parent = nullptr;
    m_children.removeAt(index);
    child->_Release();
    return index;
}

int CContent::Discard(bool notify)
{
    FlushPages();
    waitForLoads();
    // The parent may delete this content in RemoveContent, so nothing here touches a member
    // afterwards.
    return m_parent ? m_parent->RemoveContent(this, notify) : -1;
}

void CContent::DiscardContents(bool notify)
{
    FlushPages();
    waitForLoads();
    while (!m_children.isEmpty())
        RemoveContent(m_children.last(), false);
    if (notify)
        BroadcastDiscardContents();
}

// The group follows the target, or the nearest child before it that does not move itself.
void CContent::MoveContentsTo(QList<IContent *> &group, IContent *target)
{
    const int targetIndex = m_children.indexOf(target);
    if (targetIndex < 0)
        return;

    QHash<IContent *, int> places;
    for (int i = 0; i < m_children.size(); ++i)
        places.insert(m_children[i], i);
    if (!std::ranges::all_of(group, [&](IContent *content) { return places.contains(content); }))
        return;
    // Keeps the children's own order, whatever order they were picked in, and drops duplicates,
    // which would list a child twice. The caller's list is changed too.
    std::ranges::sort(group, {}, [&](IContent *content) { return places.value(content); });
    group.erase(std::unique(group.begin(), group.end()), group.end());

    std::vector<bool> moves(m_children.size());
    for (IContent *content : std::as_const(group))
        moves[places.value(content)] = true;

    // With children A B C D E, group B D and target D, the anchor steps back from D to C and the
    // result is A C B D E. It ends at -1 when the target and all before it move; the group then
    // goes to the front.
    int anchor = targetIndex;
    while (anchor >= 0 && moves[anchor])
        --anchor;
    // Nothing could change place: at most the last child stands outside the group.
    if (anchor <= 0 && moves[targetIndex]
        && std::find(moves.begin() + targetIndex, moves.end() - 1, false) >= moves.end() - 1)
        return;

    QList<IContent *> order;
    order.reserve(m_children.size());
    if (anchor < 0)
        order = group;
    for (int i = 0; i < m_children.size(); ++i) {
        if (!moves[i])
            order.append(m_children[i]);
        if (i == anchor)
            order.append(group);
    }
    m_children = order;
    BroadcastRefreshContents();
}

void CContent::ContentChange()
{
    FlushPages();
    for (IContentListener *listener : QList(m_listeners))
        listener->CL_RefreshContents(this);
}

CContentUrl::CContentUrl(const QString &url, IPluginPageFactory *factory)
    : CContent({}, factory)
    , m_url(url)
{
}

bool CContentUrl::Supported(const QString &name) const
{
    return name == "IContentUrl" || CContent::Supported(name);
}

QString CContentUrl::Name() const
{
    return QFileInfo(m_url).fileName();
}

void CContentUrl::Rename(const QString &newName)
{
    if (const QString path = RenameFile(m_url, newName); !path.isEmpty())
        m_url = path;
}

CMultiPageContent::~CMultiPageContent()
{
    CMultiPageContent::FlushPages();
}

CP *CMultiPageContent::GetPage(QObject *container, int pageNo, int index)
{
    // Both halves of a centerfold share one agent: indexes 4 and 5 give key 2.
    const int key = getCenterfold() ? index / 2 : index;
    auto found = std::ranges::find(m_agents, key, &CP::index);
    if (found == m_agents.end()) {
        m_agents.append(new CP(this, qobject_cast<CFlipdoc *>(container), pageNo, key));
        found = m_agents.end() - 1;
        (*found)->HoldThruContent();
    }
    (*found)->setPageNo(pageNo);
    return *found;
}

void CMultiPageContent::FlushPages()
{
    const QList agents = std::exchange(m_agents, {});
    for (CP *agent : std::views::reverse(agents))
        agent->ReleaseThruContent();
    CContent::FlushPages();
}

bool CIdxContent::Supported(const QString &name) const
{
    return name == "IContentListener" || name == "CIdxContent"
        || CMultiPageContent::Supported(name);
}

void CIdxContent::CL_AddContent(IContent *, IContent *child, int index)
{
    FlushPages();
    m_listed.insert(std::min<qsizetype>(index, m_listed.size()), child);
}

void CIdxContent::CL_RemoveContent(IContent *, IContent *child)
{
    FlushPages();
    m_listed.removeOne(child);
}

void CIdxContent::CL_Listening(IContent *source)
{
    for (int i = 0; i < source->getContentCount(); ++i)
        m_listed.append(source->getContent(i));
}

void CIdxContent::CL_DiscardContents(IContent *)
{
    ClearAll();
}

void CIdxContent::CL_RefreshContents(IContent *source)
{
    // CL_Listening only appends, so without clearing first the children would be listed twice.
    ClearAll();
    CL_Listening(source);
}

void CIdxContent::CL_UnListening(IContent *)
{
    ClearAll();
}

void CIdxContent::ClearAll()
{
    FlushPages();
    m_listed.clear();
}

bool CIdxContent::setPageSize(int width, int height)
{
    // An unchanged size keeps the agents; a new one releases them, since they were made for the
    // old size.
    if (width == m_pageWidth && height == m_pageHeight)
        return false;
    FlushPages();
    m_pageWidth = width;
    m_pageHeight = height;
    return true;
}

/*
 * Loads an album package from disk or from the web, checks it, and keeps its spine as an ordered
 * list of items that can then be edited. Open runs load, the integrity checks and parse in this
 * order, and only then sets up the album and the settings, which need the metas that parse has
 * stored. The editing methods find items by the id from GetID, change the list, tell the
 * registered views and set Modified. Reading the spine goes through add as well, but leaves
 * Modified alone.
 */
#include "viewer/album/opf.h"

#include "album/packageseal.h"
#include "album/packagexml.h"
#include "dialogs/busywork.h"
#include "Kernel/files.h"
#include "viewer/album/iopfview.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/httpclient.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/settings/attribute.h"
#include "viewer/settings/attributeset.h"

#include <QApplication>
#include <QDir>
#include <QDomDocument>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUuid>

#include <algorithm>

namespace
{

const QString Version = QStringLiteral("1.40");

// Visits direct children only and passes over text and comments. The next sibling is sought after
// the step has run, so a step must not remove its element.
template<class Step> void forEachElement(const QDomElement &parent, Step step)
{
    for (QDomElement e = parent.firstChildElement(); !e.isNull(); e = e.nextSiblingElement())
        step(e);
}

// Music stands in elements of its own below its meta.
QString musicMeta(const QDomElement &meta)
{
    // A content of "yes a.mp3" with an item element for b.mp3 becomes "yes a.mp3;b.mp3". Cutting
    // three characters also fits "no a.mp3", where it takes the blank along.
    const QString content = meta.attribute("content");
    QStringList files(content.mid(3).trimmed());
    forEachElement(meta, [&files](const QDomElement &item) {
        if (item.tagName() == u"item")
            files.append(item.attribute("href").trimmed());
    });
    // Empty names would leave stray semicolons in the joined list.
    files.removeAll(QString());
    const bool isOn = content.startsWith(QStringLiteral("yes"), Qt::CaseInsensitive);
    return ((isOn ? "yes " : "no ") + files.join(u';')).trimmed();
}

} // namespace

QString CorruptedAlbumText(const QString &part)
{
    return QCoreApplication::translate("TOpf",
                                       "Your album has been corrupted. Lorvane CD cannot be run.")
        + QStringLiteral("\r\n") + QCoreApplication::translate("TOpf", "Error in \"%1\"").arg(part);
}

// The settings are reached through shared instances and not owned by the package, so they are put
// back to their starting state before an album is read. Each package also gets a new session id
// for the web requests.
TOpf::TOpf()
{
    THttpClient::SetDefaultHeader("Session_ID", QUuid::createUuid().toByteArray());
    TAttributeSet::Instance().LoadDefaults();
    TAttribute::Instance().ClearBookAttributes();
    SetMeta("QuorvexVersion", Version);
    TCNDUtil::ClearAlbum();
}

// The album in TCNDUtil is shared, not kept per package, so an old package has to be gone before
// the next one is opened.
TOpf::~TOpf()
{
    TCNDUtil::ClearAlbum();
}

// Throws when the album cannot be read, is damaged or cannot be parsed. The book path, and perhaps
// some items, are already set by then, so a package whose opening failed is only partly filled.
void TOpf::Open(const QString &location)
{
    Modified = false;
    TPathUtil::SetBookPath(location);
    const QByteArray text = load(location);
    if (!HasIntactText(text))
        throw EOpfOpenException(CorruptedAlbumText(m_fileName), true);
    // The sizes of files on a web server are not known.
    if (!m_isRemote) {
        // The result is carried out of the work and thrown afterwards, so the exception does not
        // have to pass through workBehindBusyCursor.
        std::optional<QString> changed;
        workBehindBusyCursor([&] { changed = FindChangedFile(text, GetBaseFolder()); });
        if (changed)
            throw EOpfOpenException(CorruptedAlbumText(*changed), true);
    }
    parse(text);

    // Has to come before the next line overwrites the version that was read. The texts are
    // compared by characters, so "1.41" is newer than "1.40". An album without this meta still has
    // the constructor's value and is not newer.
    m_isNewer = GetMeta("QuorvexVersion") > Version;
    SetMeta("QuorvexVersion", Version);
    QString owner;
    GetProtectedMeta("cindral_info3", owner);
    QString isEncrypted;
    GetProtectedMeta("cindral_encrypted", isEncrypted);
    QString filesFolder = TPathUtil::GetBookFilesFolder();
    if (m_isRemote) {
        // For a remote album, TCNDUtil gets a local cache folder in place of the book's files
        // folder.
        filesFolder = TPathUtil::SetBookCacheFolder(text);
        QDir().mkpath(filesFolder);
    }
    TCNDUtil::SetAlbum(TPathUtil::GetMD5Text(owner), isEncrypted.toLower() == u"yes", filesFolder);
    TAttributeSet::Instance().ReadFromOpf(*this);
    TAttribute::Instance().ReadBookAttributes(*this);
}

// The package as it lies there; its files folder and base folder are known then.
QByteArray TOpf::load(const QString &location)
{
    // The flag is false for reading errors, while Open passes true for a damaged album.
    const auto fail = [](const QString &reason) {
        throw EOpfOpenException(QCoreApplication::translate("TOpf", "IO error: ") + reason, false);
    };
    m_isRemote = TPathUtil::IsUrl(location);
    QByteArray text;
    if (m_isRemote) {
        m_fileName = location;
        QApplication::setOverrideCursor(Qt::BusyCursor);
        const THttpClient::Answer answer = THttpClient::Get(location);
        // Restored before the status is checked, because fail throws and would leave the busy
        // cursor in place.
        QApplication::restoreOverrideCursor();
        if (answer.status != 200)
            fail(QCoreApplication::translate("TOpf", "Failed to load OPF."));
        text = answer.body;
    } else {
        m_fileName = QFileInfo(FindFile(TPathUtil::NormalizePath(location))).absoluteFilePath();
        QFile file(m_fileName);
        if (file.open(QIODevice::ReadOnly))
            text = file.readAll();
        // Checked after reading, so it catches a failed open as well as a failed read. An empty
        // file is no error here and yields an empty text.
        if (file.error() != QFile::NoError)
            fail(file.errorString());
    }
    // Open needs the base folder to look for changed files, and readSpine needs it to build the
    // items' addresses.
    SetBaseFolder(TPathUtil::ExtractPath(m_fileName));
    TPathUtil::SetBookFilesFolder(m_fileName, GetBaseFolder());
    return text;
}

void TOpf::parse(const QByteArray &text)
{
    QDomDocument document;
    if (const QString error = ReadPackageXml(text, document); !error.isEmpty())
        throw EOpfParseException("Parse fail: " + error);
    const QDomElement root = document.documentElement();
    if (root.tagName() != u"package")
        throw EOpfParseException("Unrecognized start element");
    m_uniqueId = root.attribute("unique-identifier");

    bool hasManifest = false;
    bool hasSpine = false;
    Manifest manifest;
    // The parts are handled once, in document order. The spine resolves its ids while it is read,
    // which is why the manifest must stand before it. Unknown parts are skipped, and a package
    // without a spine simply has no items.
    forEachElement(root, [&](const QDomElement &part) {
        if (part.tagName() == u"metadata") {
            readMetadata(part);
        } else if (part.tagName() == u"manifest") {
            // The exchange sets the flag and returns its old value, so the first manifest passes
            // and a second one throws.
            if (std::exchange(hasManifest, true))
                throw EOpfParseException("More than one manifest defined.");
            forEachElement(part, [&](const QDomElement &item) {
                const QString id = item.attribute("id");
                // Of several items with the same id, the first one counts.
                if (item.tagName() == u"item" && !manifest.contains(id))
                    manifest.insert(id, item);
            });
        } else if (part.tagName() == u"spine") {
            if (std::exchange(hasSpine, true))
                throw EOpfParseException("More than one spine defined.");
            if (!hasManifest)
                throw EOpfParseException("Spine encountered b4 manifest.");
            readSpine(part, manifest);
        }
    });
}

void TOpf::readMetadata(const QDomElement &metadata)
{
    // Only metas inside x-metadata are read; those directly below metadata are passed over.
    forEachElement(metadata, [this](const QDomElement &part) {
        if (part.tagName() != u"x-metadata")
            return;
        forEachElement(part, [this](const QDomElement &meta) {
            const QString name = meta.attribute("name");
            if (meta.tagName() == u"meta" && !name.isEmpty())
                SetMeta(name,
                        name == u"background_music" ? musicMeta(meta) : meta.attribute("content"));
        });
    });
}

void TOpf::readSpine(const QDomElement &spine, const Manifest &manifest)
{
    // Turns a list of manifest ids into hrefs and leaves names that are no ids as they are. If m1
    // stands for a.mp3, the list of m1 and b.mp3 becomes "a.mp3;b.mp3".
    const auto hrefs = [&manifest](const QString &ids) {
        QStringList files = TUtil::SplitList(ids);
        for (QString &file : files) {
            if (const auto item = manifest.constFind(file); item != manifest.cend())
                file = item->attribute("href");
        }
        return files.join(u';');
    };
    forEachElement(spine, [&](const QDomElement &itemref) {
        if (itemref.tagName() != u"itemref")
            return;
        const QString id = itemref.attribute("idref");
        if (id.isEmpty())
            throw EOpfParseException("Illegal spine itemref");
        const auto item = manifest.constFind(id);
        if (item == manifest.cend())
            throw EOpfParseException("Unreferenced Spine itemref");
        // The empty id makes the constructor generate one, so two itemrefs to the same manifest
        // item remain distinct. The idref is kept only as the item id.
        auto content = std::make_unique<TContent>(
            QString(), GetBaseFolder(), item->attribute("href"), item->attribute("media-type"));
        content->SetItemID(id);
        const QDomNamedNodeMap attributes = itemref.attributes();
        for (int i = 0; i < attributes.size(); ++i) {
            const QDomAttr attribute = attributes.item(i).toAttr();
            QString value = attribute.value();
            if (attribute.name() == u"music") {
                value = hrefs(value.trimmed());
            } else if (attribute.name() == u"page_background") {
                const QString label = QStringLiteral("texture:");
                const qsizetype place = value.indexOf(label);
                if (place >= 0) {
                    const qsizetype start = place + label.size();
                    // The text up to and including the label is kept: "texture:t1" becomes
                    // "texture:bg.png" if t1 stands for bg.png.
                    value = value.left(start) + hrefs(value.mid(start).trimmed());
                }
            }
            content->SetAttribute(attribute.name(), value);
        }
        // An empty anchor appends, which keeps the order of the spine.
        add(std::move(content), {}, false);
    });
}

// The pointer stays valid while the list grows or is reordered, since the list holds pointers to
// the items. DeleteContent and ReplaceContent destroy the item behind it.
TContent *TOpf::FindContent(const QString &id) const
{
    const qsizetype index = indexOf(id);
    return index < 0 ? nullptr : m_contents[size_t(index)].get();
}

// An empty id finds nothing, because the constructor of TContent replaces empty ids. Callers use
// this to mean the end of the list.
qsizetype TOpf::indexOf(const QString &id) const
{
    const auto found = std::find_if(m_contents.cbegin(), m_contents.cend(),
                                    [&id](const auto &content) { return content->GetID() == id; });
    return found == m_contents.cend() ? -1 : found - m_contents.cbegin();
}

bool TOpf::GetProtectedMeta(const QString &name, QString &value) const
{
    // The value is filled in either way; only the result tells whether the seal is intact.
    const SealedValue sealed = ReadSealedValue(name, GetMeta(name));
    value = sealed.value;
    return sealed.isIntact;
}

bool TOpf::GetWatermarkSpec(const QString &name, QString &value) const
{
    if (!GetProtectedMeta(name, value)
        || value.startsWith(QStringLiteral("no"), Qt::CaseInsensitive) || value.isEmpty())
        return true;
    const QString location = TPathUtil::GetBookFilesFolder() + WatermarkFileName(m_uniqueId);
    QString picture = location;
    if (m_isRemote)
        workBehindBusyCursor([&] { TUtil::GetCachedCopy(location, picture); },
                             QEventLoop::AllEvents);
    const qint64 size = TPathUtil::GetFileSize(picture);
    static const QRegularExpression sizeText("size:(\\d+)");
    const QRegularExpressionMatch sealedSize = sizeText.match(value);
    // A negative size means that there is no picture to measure. With "size:2048" in the value the
    // picture must have exactly 2048 bytes; without a size its presence is enough, and no file
    // name is appended below.
    if (size < 0 || (sealedSize.hasMatch() && sealedSize.captured(1).toLongLong() != size))
        return false;
    if (sealedSize.hasMatch())
        value += " filename:" + picture;
    return true;
}

// Adding a view twice has no effect. Items already in the list are not announced one by one; the
// view gets the package to read them from. It must be removed before it is destroyed, as only its
// pointer is kept.
void TOpf::AddView(IOpfView *view)
{
    if (std::find(m_views.cbegin(), m_views.cend(), view) != m_views.cend())
        return;
    m_views.push_back(view);
    view->AttachPackage(this);
}

void TOpf::RemoveView(IOpfView *view)
{
    // The view is off the list before it is detached, so no further notices reach it.
    if (std::erase(m_views, view) > 0)
        view->DetachPackage();
}

void TOpf::add(std::unique_ptr<TContent> content, const QString &anchorId, bool before)
{
    const qsizetype anchor = anchorId.isEmpty() ? -1 : indexOf(anchorId);
    // In a list A, B, C, adding after A gives place 1 and B as the next id. An empty or unknown
    // anchor gives the end and an empty next id.
    const qsizetype place = anchor < 0 ? qsizetype(m_contents.size()) : anchor + (before ? 0 : 1);
    TContent *const added = content.get();
    const auto next = m_contents.insert(m_contents.begin() + place, std::move(content)) + 1;
    const QString nextId = next == m_contents.end() ? QString() : (*next)->GetID();
    // This walks the live list of views, so a view should not add or remove views while it handles
    // a notice.
    for (IOpfView *view : m_views)
        view->ContentInserted(added, nextId);
}

// Returns the first of the new items, or null when the count is below one.
TContent *TOpf::InsertContent(const QString &href, const QString &id,
                              const AttributeMap &attributes, const QString &mediaType,
                              const QString &anchorId, bool before, const QString &postData,
                              int count)
{
    // Some text must stand before "://" to make an address. Only an address gets its missing type
    // looked up; a plain path without a type keeps it empty.
    const bool isAddress = href.indexOf(QStringLiteral("://")) > 0;
    const QString type = mediaType.isEmpty() && isAddress ? TUtil::GetMimeType(href) : mediaType;
    TContent *first = nullptr;
    for (int i = 0; i < count; ++i) {
        // Only one can have the id.
        auto content = std::make_unique<TContent>(i == 0 ? id : QString(), GetBaseFolder(), href,
                                                  type, postData);
        // Set before add, so that the views are told of an item that already has its attributes.
        for (const auto &[name, attribute] : attributes)
            content->SetAttribute(name, attribute.value);
        if (!first)
            first = content.get();
        // Each copy is placed against the same anchor. Before A the copies keep their order, but
        // after A three of them end up as A, 3, 2, 1.
        add(std::move(content), anchorId, before);
        Modified = true;
    }
    return first;
}

void TOpf::MoveContent(const QString &id, const QString &nextId)
{
    // Without this check the item would not be found as its own successor once taken out, and
    // would land at the end.
    if (id == nextId)
        return;
    const qsizetype index = indexOf(id);
    if (index < 0)
        return;
    std::unique_ptr<TContent> content = std::move(m_contents[size_t(index)]);
    m_contents.erase(m_contents.begin() + index);
    // Looked up only after the removal, which shifts the indexes. Moving A before C in A, B, C
    // leaves B, C, finds C at 1 and gives B, A, C. An empty or unknown next id means the end.
    const qsizetype next = indexOf(nextId);
    m_contents.insert(next < 0 ? m_contents.end() : m_contents.begin() + next, std::move(content));
    for (IOpfView *view : m_views)
        view->ContentMoved(id, nextId);
    Modified = true;
}

bool TOpf::DeleteContent(const QString &id)
{
    const qsizetype index = indexOf(id);
    if (index < 0)
        return false;
    // The index found above is used again after this loop, so a view must not change the list
    // while it handles the notice.
    for (IOpfView *view : m_views)
        view->ContentDeleted(id);
    m_contents.erase(m_contents.begin() + index);
    Modified = true;
    return true;
}

bool TOpf::SetContentHref(const QString &id, const QString &href)
{
    TContent *const content = FindContent(id);
    if (!content)
        return false;
    // Has to be fetched before SetHref overwrites it. The media type stays as it was, even if the
    // new href names another kind of file.
    const QString oldUrl = content->GetAbsoluteURL();
    content->SetHref(href);
    for (IOpfView *view : m_views)
        view->ContentHrefChanged(content, oldUrl);
    Modified = true;
    return true;
}

// Puts a new item with the same id in the same position. Its media type comes from the new href
// and its attributes from the old item, but the item id and the post data are not carried over.
void TOpf::ReplaceContent(const QString &id, const QString &href)
{
    const qsizetype index = indexOf(id);
    if (index < 0)
        return;
    std::unique_ptr<TContent> &place = m_contents[size_t(index)];
    auto content = std::make_unique<TContent>(id, GetBaseFolder(), href, TUtil::GetMimeType(href));
    // Must come before the assignment below, which destroys the old item.
    content->AssignAttributes(*place);
    place = std::move(content);
    for (IOpfView *view : m_views)
        view->ContentReplaced(place.get(), id);
    Modified = true;
}

void TOpf::SortContents(TContent::SortKind kind, bool ascending)
{
    // The first and the last item stay where they are, so three items leave nothing to sort.
    // Sorting A, D, C, B by name gives A, C, D, B. The views are told and Modified is set in
    // either case.
    if (m_contents.size() > 3)
        SortContentList(m_contents.begin() + 1, m_contents.end() - 1, kind, ascending);
    for (IOpfView *view : m_views)
        view->ContentsSorted(kind, ascending);
    Modified = true;
}

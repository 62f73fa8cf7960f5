/*
 * Reads a package file into a CopfBook, writes the book back as XML text, and adapts the
 * references in a saved package when files have moved. Parse adds to whatever the book holds, so
 * init has to empty it before a second use. When writing, the manifest hands out the ids that the
 * spine then refers to. FollowMoves works without the book: it replaces single references in the
 * bytes of the file and leaves everything else as it stands.
 */
#include "album/copffile.h"

#include "album/copfbook.h"
#include "album/packagefolder.h"
#include "album/packagexml.h"
#include "Kernel/files.h"

#include <QDomDocument>
#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

#include <algorithm>

namespace
{

// Direct children only; without a tag, all child elements are returned.
QList<QDomElement> elements(const QDomElement &parent, const QString &tag = {})
{
    QList<QDomElement> found;
    for (auto child = parent.firstChildElement(tag); !child.isNull();
         child = child.nextSiblingElement(tag))
        found.append(child);
    return found;
}

// A section by its tag, or by its place when no element has the tag.
QDomElement section(const QDomElement &package, int place)
{
    static const QStringList tags {"metadata", "manifest", "spine"};
    const QDomElement named = package.firstChildElement(tags[place]);
    if (!named.isNull())
        return named;
    // An element that carries the name of another section is no substitute. In a package without
    // metadata the first element may be the manifest, and the result is then an empty element
    // rather than the manifest read as metadata.
    const QDomElement placed = elements(package).value(place);
    return tags.contains(placed.tagName()) ? QDomElement() : placed;
}

QString withSlashes(QString path)
{
    return path.replace('\\', '/');
}

// The manifest id in a value such as "tiled:yes texture: resource1_0_0"; empty without one.
QString textureId(const QString &value)
{
    const qsizetype place = value.indexOf("texture", 0, Qt::CaseInsensitive);
    if (place < 0)
        return {};
    // Skips the 7 letters of "texture"; the id counts only when a colon follows.
    const QString rest = value.sliced(place + 7).simplified();
    return rest.startsWith(':') ? rest.sliced(1).simplified() : QString();
}

// Text for an attribute value. "&amp;" stays as it is: values may have been escaped before.
QString escaped(const QString &text)
{
    // Tabs and line ends are written as character references, since an XML reader would turn them
    // into blanks inside an attribute.
    QString result;
    result.reserve(text.size() + 16);
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        // "a & b" becomes "a &amp; b", while "a &amp; b" is not escaped a second time. Only this
        // one entity is recognised: "&lt;" becomes "&amp;lt;".
        if (c == '&')
            result += QStringView(text).sliced(i).startsWith(u"&amp;") ? "&" : "&amp;";
        else if (c == '<')
            result += "&lt;";
        else if (c == '>')
            result += "&gt;";
        else if (c == '"')
            result += "&quot;";
        else if (c == '\t' || c == '\n' || c == '\r')
            result += "&#" + QString::number(c.unicode()) + ';';
        else if (c < ' ' || c.unicode() >= 0xFFFE)
            result += QChar::ReplacementCharacter; // no XML file may hold these
        else
            result += c;
    }
    return result;
}

// Text that means the same in every encoding.
QByteArray inAscii(const QString &text)
{
    QByteArray result;
    // Goes by whole characters, so one outside the basic plane becomes one reference and not two
    // halves. An e with acute accent becomes "&#233;".
    for (const uint character : text.toUcs4())
        result += character < 0x80 ? QByteArray(1, char(character))
                                   : "&#" + QByteArray::number(character) + ';';
    return result;
}

// For what reads back exactly as it is, also with "&amp;" in it.
QString escapedExactly(QString text)
{
    // escaped() would leave "&amp;" alone, and a reader would then see a mere "&". Doubled
    // beforehand, "a&amp;b" is written as "a&amp;amp;b" and reads back as "a&amp;b".
    return escaped(text.replace("&amp;", "&amp;amp;"));
}

QString attribute(const QString &name, const QString &value)
{
    return name + " = \"" + escaped(value) + '"';
}

// A reference to a file that is really called that way, such as a page saved from the web.
QString hrefAttribute(const QString &href, const QString &folder)
{
    // The text alone does not tell whether "&amp;" is an escape or part of the name, so the disk
    // decides.
    const bool isExact = href.contains("&amp;") && QFileInfo::exists(MakeFullPath(href, folder));
    return "href = \"" + (isExact ? escapedExactly(href) : escaped(href)) + '"';
}

} // namespace

const QString CopfFile::EditorIdentifier = QStringLiteral("{BA6924C0-7DC1-11D4-8A6F-0080C7E70573}");

CopfFile::CopfFile(CopfBook *book)
    : m_book(book)
{
}

void CopfFile::init()
{
    m_book->Init();
}

// On failure the book is left untouched, because it is filled only after the whole document was
// read.
bool CopfFile::Parse(const QString &path)
{
    QDomDocument document;
    m_error = ReadDocument(path, document);
    if (!m_error.isEmpty())
        return false;
    ReadBook(document);
    return true;
}

QString CopfFile::ReadDocument(const QString &path, QDomDocument &document)
{
    // Has to come before the file is opened, so that the reading starts from its result.
    FinishInterruptedSave(path);
    QFile file(path);
    if (!openToRead(file))
        return tr("Cannot open file %1").arg(path);
    // A non-empty result means failure; its text is replaced by a message that names the file.
    return ReadPackageXml(file.readAll(), document).isEmpty()
        ? QString()
        : tr("Parsing error for file %1").arg(path);
}

void CopfFile::ReadBook(const QDomDocument &document)
{
    const QDomElement package = document.documentElement();
    // Kept among the named attributes, where CBook::ReadAttributes looks for it.
    m_book->setAttribute("unique-identifier", package.attribute("unique-identifier", ""));
    ParseMetadata(section(package, 0));
    // The numbers are places in the tag list of section(): 0 metadata, 1 manifest, 2 spine.
    ParseSpine(section(package, 2), section(package, 1));
}

void CopfFile::ParseMetadata(const QDomElement &metadata)
{
    for (const QDomElement &xMetadata : elements(metadata, "x-metadata")) {
        for (const QDomElement &meta : elements(xMetadata, "meta")) {
            const QString name = meta.attribute("name", "");
            // A missing content stays null, which the readers of CBook tell from an empty one. The
            // attribute must exist before its sub-items are added, as AddItemAttr ignores unknown
            // names.
            m_book->setAttribute(name, withSlashes(meta.attribute("content")));
            for (const QDomElement &item : elements(meta, "item"))
                m_book->AddItemAttr(name, withSlashes(item.attribute("href", "")));
        }
    }
}

void CopfFile::ParseSpine(const QDomElement &spine, const QDomElement &manifest)
{
    QHash<QString, QDomElement> items;
    for (const QDomElement &item : elements(manifest, "item")) {
        // The first of several items with the same id wins.
        if (item.hasAttribute("id") && !items.contains(item.attribute("id")))
            items.insert(item.attribute("id"), item);
    }
    const auto resource = [&](const QString &id) -> CResourceItem * {
        const auto item = items.constFind(id);
        if (item == items.constEnd())
            return nullptr;
        // Each reference makes a resource of its own, even when pages share a picture, so changing
        // the path for one page does not affect another. The id stays empty until the package is
        // written.
        return m_book->setResource("", withSlashes(item->attribute("href", "")),
                                   item->attribute("media-type", ""));
    };

    for (const QDomElement &itemref : elements(spine, "itemref")) {
        const auto item = items.constFind(itemref.attribute("idref"));
        // An itemref that leads to no manifest item makes no page.
        if (!itemref.hasAttribute("idref") || item == items.constEnd())
            continue;
        CopfPage *page = m_book->newOpfPage(-1);
        page->setAttribute("id", item->attribute("id"));
        page->setAttribute("href", withSlashes(item->attribute("href", "")));
        page->setAttribute("media-type", item->attribute("media-type", ""));

        const QDomNamedNodeMap attributes = itemref.attributes();
        // Set after the manifest's values, so the itemref has the last word when both carry the
        // same name.
        for (int i = 0; i < attributes.count(); ++i) {
            const QDomAttr attribute = attributes.item(i).toAttr();
            page->setAttribute(attribute.name(), attribute.value());
        }
        // Any attribute may name a texture; the page's background goes first.
        QStringList names = page->attributeNames();
        names.prepend("page_background");
        for (const QString &name : names) {
            const CItemAttr *value = page->getAttribute(name);
            // The first texture found is kept. The test on the itemref leaves out values that came
            // from the manifest, such as an href that happens to contain "texture".
            if (!page->texture && value && itemref.hasAttribute(name))
                page->texture = resource(textureId(value->value));
        }
        if (itemref.hasAttribute("music"))
            page->music = resource(itemref.attribute("music"));
    }
}

// The text is complete in memory before the file is touched. The folder is passed on to check
// references against the disk.
bool CopfFile::SaveToOpf(const QString &path)
{
    if (WriteWholeFile(path, packageText(QFileInfo(path).absolutePath())))
        return true;
    // Looked at only after a failure, to choose the fitting message.
    const bool canOpen = QFileInfo(QFileInfo(path).absolutePath()).isWritable();
    m_error = (canOpen ? tr("Cannot write file %1") : tr("Cannot open file %1")).arg(path);
    return false;
}

// Returns true as well when there is no file to open or nothing to replace; false means that
// writing failed.
bool CopfFile::FollowMoves(const QString &path, const MovedFiles &files)
{
    QFile package(path);
    if (!openToRead(package))
        return true; // the album was never saved
    const QByteArray text = package.readAll();
    const QString base = QFileInfo(path).absolutePath();
    // Files of the manifest, and those behind "texture:" in the album's backgrounds. A page's own
    // background names the manifest there.
    static const QRegularExpression reference(
        R"re(\bhref\s*=\s*"([^"]*)"|\btexture\s*:\s*([^"<]*?)(?:\s+tiled\s*:\s*\w+)?\s*")re");
    QByteArray result;
    qsizetype copied = 0;
    // Latin-1 turns every byte into exactly one character, so the positions of a match are also
    // offsets into the bytes, whatever encoding the file uses.
    const QString bytes = QString::fromLatin1(text); // one character for each
    for (auto found = reference.globalMatch(bytes); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        // Group 1 holds an href, group 2 a path behind "texture:"; only one of them takes part in
        // a match.
        const int place = match.lastCapturedIndex();
        // toLatin1 gives back the original bytes, which are then decoded for the comparison.
        const QString present =
            withSlashes(DecodeXmlValue(DecodeLocalText(match.captured(place).toLatin1())));
        const QString moved = MovedReference(present, base, files);
        if (moved == present)
            continue;
        // Completing a full path changes nothing, so a difference shows that the reference is
        // relative. It is then written as a relative one again.
        const bool isRelative = MakeFullPath(moved, base) != moved;
        // Takes over the bytes since the last replacement, then the new reference in plain ASCII,
        // so that it fits into the file without knowing its encoding.
        result += text.sliced(copied, match.capturedStart(place) - copied);
        result += inAscii(escapedExactly(isRelative ? RelativeReference(moved) : moved));
        copied = match.capturedEnd(place);
    }
    // A replaced reference always stands behind its label, so copied is 0 only when nothing was
    // replaced; the file is then not written at all.
    return copied == 0 || WriteWholeFile(path, result + text.sliced(copied));
}

// Writes what the book holds now, so changed settings must have gone through
// CBook::WriteAttributes before. WriteManifest has to run ahead of WriteSpine, which uses the ids
// it gives to pages and resources.
QByteArray CopfFile::packageText(const QString &folder)
{
    m_folder = folder;
    // Ids of an earlier save would pass for resources that are written already.
    for (const auto &resource : m_book->resources)
        resource->id.clear();

    m_text.clear();
    writeLine(0, R"(<?xml version = "1.0" encoding = "UTF-8"?>)");
    writeLine(0, "");
    writeLine(0, "<package " + attribute("unique-identifier", identifier) + '>');
    writeLine(3, "<metadata>");
    writeLine(6, "<dc-metadata>");
    writeLine(10, "<dc:Title>Unknown</dc:Title>");
    writeLine(10, "<dc:Subject>Unknown</dc:Subject>");
    writeLine(10, "<dc:Description/>");
    writeLine(6, "</dc-metadata>");
    writeLine(6, "<x-metadata>");
    WriteXMetaData();
    writeLine(6, "</x-metadata>");
    writeLine(3, "</metadata>");
    writeLine(3, "<manifest>");
    WriteManifest();
    writeLine(3, "</manifest>");
    writeLine(3, "<spine>");
    WriteSpine();
    writeLine(3, "</spine>");
    writeLine(0, "</package>");
    // Hands the text over and leaves the buffer empty for the next save.
    return std::exchange(m_text, {});
}

void CopfFile::writeLine(int indent, const QString &text)
{
    // UTF-8 has to match the encoding named in the first line of the package.
    m_text += QByteArray(indent, ' ') + text.toUtf8() + "\r\n";
}

void CopfFile::WriteXMetaData()
{
    for (const auto &[name, value] : m_book->attributes) {
        const QString meta =
            "<meta " + attribute("name", name) + ' ' + attribute("content", value.value);
        if (value.items.isEmpty()) {
            writeLine(10, meta + "/>");
            continue;
        }
        writeLine(10, meta + '>');
        for (const QString &item : value.items)
            writeLine(14, "<item " + hrefAttribute(item, m_folder) + "/>");
        writeLine(10, "</meta>");
    }
}

void CopfFile::WriteManifest()
{
    // The first page is item0 and is written even without a media type. Later pages without one
    // are skipped and use up no number: a cover, a group and a page give item0, nothing and item1.
    int number = 0;
    for (const auto &page : m_book->pages) {
        if (page != m_book->pages.front()) {
            if (page->getMediaType().isEmpty())
                continue; // a group of pages
            ++number;
        }
        page->setAttribute("id", "item" + QString::number(number));
        WriteManifest(page->getId(), page->getHref(), page->getMediaType());
        const auto writeResource = [&](CResourceItem *resource, const char *kind) {
            // A resource with an id was already written in this pass for an earlier page, so pages
            // that share it refer to one entry. The id carries the number of the first page that
            // uses it, as in resource1_0_0.
            if (!resource || !resource->id.isEmpty())
                return;
            resource->id = "resource" + QString::number(number) + kind;
            WriteManifest(resource->id, resource->href, resource->mediaType);
        };
        writeResource(page->texture, "_0_0");
        writeResource(page->music, "_1_0");
    }
}

void CopfFile::WriteManifest(const QString &id, const QString &href, const QString &mediaType)
{
    writeLine(7,
              "<item " + attribute("id", id) + ' ' + hrefAttribute(href, m_folder) + ' '
                  + attribute("media-type", mediaType) + "/>");
}

void CopfFile::WriteSpine()
{
    for (const auto &page : m_book->pages) {
        // The same choice of pages as in WriteManifest; a page let through only here would refer
        // to an item that the manifest does not have.
        if (page == m_book->pages.front() || !page->getMediaType().isEmpty())
            WriteSpine(*page);
    }
}

void CopfFile::WriteSpine(const CopfPage &page)
{
    // These are left out because idref is already on the line and the other three belong to the
    // manifest item.
    static const QStringList ownNames {"idref", "id", "href", "media-type"};
    QString line = "<itemref " + attribute("idref", page.getId()) + ' ';
    for (const auto &[name, item] : page.attributes) {
        if (ownNames.contains(name))
            continue;
        QString value = item.value;
        // The id read from the old package is replaced by the one that this save gave to the
        // music.
        if (name == "music" && page.music) {
            value = page.music->id;
        } else if (name == "page_background" && page.texture && value.contains("texture")) {
            // A page as it was read still has its old id behind the label.
            if (const qsizetype label = value.indexOf("texture:"); label >= 0)
                value.truncate(label + 8);
            // "tiled: yes texture: resource3_0_0" is cut behind the 8 characters of "texture:" and
            // becomes "tiled: yes texture:resource1_0_0"; textureId reads it with or without the
            // blank.
            value += page.texture->id;
        }
        line += attribute(name, value) + ' ';
    }
    writeLine(7, line + "/>");
}

/*
 * Finds where a page file names other files and uses those places to list the files, to copy the
 * page with new names, or to follow moved pictures. allReferences scans the text once and returns
 * spans in text order; the functions that rewrite depend on that order. Spans are positions in
 * exactly the text that was scanned, so text and spans must stay together. ReplaceIntoTrash,
 * haveSameBytes and isUnstorable help with putting files and names in place.
 */
#include "flp/flpcopying.h"

#include "flp/cutil.h"
#include "Kernel/files.h"
#include "Kernel/pagetext.h"
#include "platform/trash.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QTemporaryFile>

#include <algorithm>

namespace
{

// The start comes first because the default comparison goes by member order, which sorts spans by
// their place in the text.
struct Span {
    qsizetype start;
    qsizetype length;
    bool isMask = false;
    bool isLink = false;
    auto operator<=>(const Span &) const = default;
};

// The link of the element that begins at end.
std::optional<Span> linkBefore(const QString &text, qsizetype start, qsizetype end)
{
    // The dollar sign ties the link to the element: only white space may stand between its tag and
    // the end of the searched piece.
    static const QRegularExpression link(R"re(<A\s[^>"]*"([^">]+)"[^>]*>\s*$)re",
                                         QRegularExpression::CaseInsensitiveOption);
    const auto match = link.match(text.mid(start, end - start));
    if (!match.hasMatch())
        return std::nullopt;
    // The match counts from the start of the piece, so start is added to get a position in the
    // whole text.
    return Span {start + match.capturedStart(1), match.capturedLength(1), false, true};
}

// Where the text of a page file names other files: its paper, the pictures with the masks that crop
// them, texts kept apart, and what their links lead to.
QList<Span> allReferences(const QString &text)
{
    const auto find = [&text](const char *what, qsizetype from) {
        // Not found gives the text size, so that std::min picks whichever tag comes first and the
        // loop ends by itself.
        const qsizetype found = text.indexOf(QLatin1String(what), from, Qt::CaseInsensitive);
        return found < 0 ? text.size() : found;
    };
    QList<Span> references;
    // The head comes before all elements.
    static const QRegularExpression paper(R"(BACKGROUND-IMAGE[^<;}]*<\s*([^>\s][^>]*)>)",
                                          QRegularExpression::CaseInsensitiveOption);
    // Limits the search to the head, so that words inside an annotation are not taken for the
    // paper.
    const auto head = paper.match(text.first(std::min(find("<IMG", 0), find("<DIV", 0))));
    if (head.hasMatch())
        references.append({head.capturedStart(1), head.capturedLength(1)});
    qsizetype picture = -1;
    qsizetype annotation = -1;
    for (qsizetype pos = 0; pos < text.size();) {
        // The next picture and annotation are remembered and searched again only once passed,
        // which avoids rescanning the rest of the page for each element.
        if (picture < pos)
            picture = find("<IMG", pos);
        if (annotation < pos)
            annotation = find("<DIV", pos);
        const qsizetype element = std::min(picture, annotation);
        const auto link = linkBefore(text, pos, element);
        if (link)
            references.append(*link);
        const qsizetype end = std::min(find(">", element), text.size());
        const QStringView tag = QStringView(text).sliced(element, end - element);
        const auto value = [&](QStringView name) {
            // Begins behind the opening bracket and steps over the equals sign. With <IMG
            // SRC="a.jpg"> at 100, the name is at 5 and the quotes at 9 and 15, so the span starts
            // at 110 with length 5.
            const qsizetype found = tag.indexOf(name, 1, Qt::CaseInsensitive);
            const qsizetype open = found < 0 ? -1 : tag.indexOf(u'"', found + name.size() + 1);
            const qsizetype close = open < 0 ? -1 : tag.indexOf(u'"', open + 1);
            const Span span {element + open + 1, std::max<qsizetype>(close - open - 1, 0)};
            // A blank value names no file; resolving it would not give a file of the page.
            const bool isNamed = !tag.mid(open + 1, span.length).trimmed().isEmpty();
            return open >= 0 && close >= 0 && isNamed ? std::optional(span) : std::nullopt;
        };
        const auto first = value(element == picture ? u"SRC" : u"RTFSRC");
        auto mask = element == picture ? value(u"CROP-FILE") : std::nullopt;
        if (mask)
            mask->isMask = true;
        // Puts picture and mask in the order of the text, whichever attribute comes first. An
        // empty optional sorts before a filled one and is skipped.
        for (const auto &span : {std::min(first, mask), std::max(first, mask)}) {
            if (span)
                references.append(*span);
        }
        // What a text says is no reference, even when it looks like a picture.
        const bool isText = element == annotation && !tag.contains(u"IDBODY", Qt::CaseInsensitive);
        pos = (isText ? find("</DIV", end) : end) + 1;
    }
    return references;
}

// Those that belong to the page: its links are left out.
QList<Span> fileReferences(const QString &text)
{
    QList<Span> references = allReferences(text);
    references.removeIf([](const Span &span) { return span.isLink; });
    return references;
}

std::optional<QString> pageText(const QString &path)
{
    const auto lines = CUtil::LoadFromFile(path);
    // Rejoined from lines that are not empty, so positions in this text differ from those in the
    // file on disk.
    return lines ? std::optional(lines->join(u'\n')) : std::nullopt;
}

// A name that is broken over two lines counts as one.
QString referencedFile(const QString &page, const QString &text, const Span &span)
{
    const QString reference = text.mid(span.start, span.length).remove(u'\n').trimmed();
    return MakeFullPath(reference, QFileInfo(page).absolutePath());
}

// What a link leads to. Behind it there may be a place on that page.
QString linkedFile(const QString &page, const QString &text, Span &link)
{
    const QString file = referencedFile(page, text, link);
    // A number sign may also be part of a file name, so the whole text is tried as a file first.
    const qsizetype place = QStringView(text).sliced(link.start, link.length).indexOf(u'#');
    if (place <= 0 || QFileInfo::exists(FindFile(file)))
        return file;
    // Shortens the caller's span too. For next.flp#top it becomes 8 long, so CopyPageText replaces
    // next.flp and leaves #top behind it.
    link.length = place;
    return referencedFile(page, text, link);
}

} // namespace

bool haveSameBytes(const QString &first, const QString &second)
{
    constexpr qint64 BlockSize = 1 << 16;
    QFile a(first);
    QFile b(second);
    // Different sizes settle it without reading. Equal sizes also mean that both files end in the
    // same block.
    if (a.size() != b.size() || !a.open(QIODevice::ReadOnly) || !b.open(QIODevice::ReadOnly))
        return false;
    while (!a.atEnd()) {
        if (a.read(BlockSize) != b.read(BlockSize))
            return false;
    }
    return true;
}

bool isUnstorable(const QString &reference)
{
    // A quote ends the value, a closing bracket ends the tag, line breaks are removed or split the
    // line, and outer blanks are trimmed when the name is read.
    return reference.contains(u'"') || reference.contains(u'>') || reference.contains(u'\n')
        || reference.contains(u'\r') || reference != reference.trimmed();
}

bool ReplaceIntoTrash(const QString &target, const std::function<bool(const QString &path)> &write)
{
    const QFileInfo old(target);
    // exists follows links and is false for one that leads nowhere, so such a link is asked for
    // separately and not written through.
    if (!old.exists() && !old.isSymLink())
        return write(target);
    // Refuses folders, and also links that lead to no file.
    if (!old.isFile())
        return false;
    // Only its name is wanted: the new file shall have the permissions of a new one.
    QTemporaryFile name(old.path() + "/.XXXXXX");
    // Opening reserves a unique name beside the target; the empty file is then removed so that
    // write creates its own.
    if (!name.open() || !QFile::remove(name.fileName()))
        return false;
    // The old file is touched only after write has succeeded.
    const bool isReplaced = write(name.fileName()) && SwapIntoTrash(target, name.fileName());
    QFile::remove(name.fileName()); // also when both were names of the same file
    return isReplaced;
}

std::optional<QStringList> FilesOfPage(const QString &page)
{
    const std::optional<QString> text = pageText(page);
    if (!text)
        return std::nullopt;
    QStringList files;
    // A file that the page names twice is listed twice.
    for (const Span &span : fileReferences(*text))
        files.append(referencedFile(page, *text, span));
    return files;
}

std::optional<PageFiles> ReadPageFiles(const QString &page)
{
    const std::optional<QString> text = pageText(page);
    if (!text)
        return std::nullopt;
    PageFiles files;
    for (Span &span : allReferences(*text)) {
        // linkedFile may shorten the span, which is why the loop takes it by a reference that can
        // change.
        if (span.isLink)
            files.links.append(linkedFile(page, *text, span));
        else
            (span.isMask ? files.masks : files.files).append(referencedFile(page, *text, span));
    }
    return files;
}

bool CopyPageText(const QString &source, const QString &target, const NewFileName &newName,
                  const NewFileName &newLink, const std::function<void(QStringList &lines)> &change)
{
    const std::optional<QString> text = pageText(source);
    if (!text)
        return false;
    QString result;
    qsizetype copied = 0;
    for (Span &span : allReferences(*text)) {
        const QString name = !span.isLink ? newName(referencedFile(source, *text, span))
            : newLink                     ? newLink(linkedFile(source, *text, span))
                                          : QString();
        // Since copied does not move on, the old link text goes along with the next piece.
        if (name.isEmpty() && span.isLink)
            continue;
        // Gives up before anything is saved, so no half-changed copy is left.
        if (name.isEmpty())
            return false;
        // Takes over the text between the last reference and this one, which works only with spans
        // in rising order that do not overlap.
        result += QStringView(*text).sliced(copied, span.start - copied);
        result += name;
        copied = span.start + span.length;
    }
    result += QStringView(*text).sliced(copied);
    // A new name replaces the whole span, so a name once broken over two lines now stands on one.
    // change sees the lines after all names are replaced.
    QStringList lines = result.split(u'\n', Qt::SkipEmptyParts);
    if (change)
        change(lines);
    return CUtil::SaveToFile(lines, target);
}

std::optional<QString> PageAfterMoves(const QString &page, const MovedFiles &moved)
{
    // Does not go through pageText, which would drop empty lines and change the line ends of the
    // page.
    std::optional<QString> text = ReadPageText(page, moved);
    if (!text)
        return std::nullopt;
    const QString folder = QFileInfo(page).absolutePath();
    const QString before = *text;
    const QList<Span> references = fileReferences(before);
    // Works from the back, because a new name of another length shifts everything behind it; the
    // positions in front, taken from the unchanged text, stay right.
    for (auto span = references.crbegin(); span != references.crend(); ++span) {
        const QString reference = before.mid(span->start, span->length);
        text->replace(span->start, span->length, MovedReference(reference, folder, moved));
    }
    return *text == before ? std::nullopt : text;
}

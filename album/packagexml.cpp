#include "album/packagexml.h"

#include "Kernel/files.h"

#include <QCoreApplication>
#include <QDomDocument>
#include <QXmlStreamReader>

namespace
{

constexpr int MaximumDepth = 64; // a package is five elements deep

// Why the document cannot be kept as a tree; empty when it can.
template<class Text> QString fault(const Text &text)
{
    QXmlStreamReader reader(text);
    reader.setNamespaceProcessing(false);
    for (int depth = 0; !reader.atEnd();) {
        reader.readNext();
        depth += reader.isStartElement() - reader.isEndElement();
        if (depth > MaximumDepth)
            return QCoreApplication::translate("CopfFile", "The elements are nested too deeply.");
    }
    return reader.errorString();
}

template<class Text> QString read(const Text &text, QDomDocument &document)
{
    QString error = fault(text);
    // Without namespaces "dc:Title" is a plain name.
    if (error.isEmpty())
        document.setContent(text, false, &error);
    return error;
}

// Older programs wrote some names in the old code page into packages that say UTF-8.
QString decodeLines(const QByteArray &bytes)
{
    QString text;
    for (const QByteArray &line : bytes.split('\n'))
        text += DecodeLocalText(line) + '\n';
    return text;
}

// The character of "#228" or "#xE4"; 0 for any other entity.
char32_t numbered(QStringView entity)
{
    if (!entity.startsWith('#'))
        return 0;
    const bool isHexadecimal = entity.startsWith(u"#x");
    const char32_t code =
        entity.sliced(isHexadecimal ? 2 : 1).toUInt(nullptr, isHexadecimal ? 16 : 10);
    return code <= 0x10FFFF ? code : 0;
}

} // namespace

QString ReadPackageXml(const QByteArray &text, QDomDocument &document)
{
    const QString error = read(text, document);
    return error.isEmpty() || read(decodeLines(text), document).isEmpty() ? QString() : error;
}

QString DecodeXmlValue(const QString &written)
{
    static const QHash<QString, char32_t> names {
        {"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};
    QString result;
    qsizetype copied = 0;
    for (qsizetype i = 0; (i = written.indexOf('&', i)) >= 0; ++i) {
        const qsizetype end = written.indexOf(';', i);
        if (end < 0)
            break;
        if (end - i > 10) // longer than any character's name
            continue;
        const QString entity = written.sliced(i + 1, end - i - 1);
        const char32_t character = names.value(entity, numbered(entity));
        if (character == 0)
            continue;
        result += written.sliced(copied, i - copied) + QString::fromUcs4(&character, 1);
        copied = end + 1;
        i = end;
    }
    return result + written.sliced(copied);
}

#include "album/webpage.h"

#include "Kernel/files.h"

#include <QRegularExpression>
#include <QStringDecoder>
#include <QUrl>

namespace
{

// The full path that a reference leads to. Empty for an address, and for a place on the same page.
QString fileOf(QString reference, const QString &folder)
{
    static const QRegularExpression scheme("^[a-z][a-z0-9+.-]*:",
                                           QRegularExpression::CaseInsensitiveOption);
    reference = reference.trimmed();
    if (reference.startsWith("file:", Qt::CaseInsensitive))
        return QUrl(reference).toLocalFile();
    if (reference.isEmpty() || reference.startsWith("//") || scheme.match(reference).hasMatch())
        return {};
    reference = QUrl::fromPercentEncoding(reference.toUtf8()).replace('\\', '/');
    return reference.startsWith('/') ? reference : folder + '/' + reference;
}

} // namespace

QList<WebReference> ReferencesOfWebPage(const QByteArray &page, const QString &folder)
{
    // Pages also open others by a script: launchwin('other.html').
    static const QRegularExpression reference(
        R"re((?:\b(?:src|background|href)\s*=|\blaunchwin\s*\()\s*)re"
        R"re((?:"([^"]*)"|'([^']*)'|([^\s>"']+)))re",
        QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression place("(?<!&)[#?]"); // "&#39;" is a letter
    QList<WebReference> references;
    const QString bytes = QString::fromLatin1(page); // one letter for each
    for (qsizetype from = 0;;) {
        const QRegularExpressionMatch match = reference.match(bytes, from);
        if (!match.hasMatch())
            return references;
        const int value = match.lastCapturedIndex();
        const qsizetype start = match.capturedStart(value);
        qsizetype length = bytes.sliced(start, match.capturedLength(value)).indexOf(place);
        if (length < 0)
            length = match.capturedLength(value);
        const QString text = DecodeWebText(page.sliced(start, length), page);
        const QString file = fileOf(DecodeHtmlValue(text), folder);
        if (!file.isEmpty())
            references.append({file, start, length});
        // The address of a script may hold a reference of its own.
        const bool isScript = text.trimmed().startsWith("javascript:", Qt::CaseInsensitive);
        from = isScript ? start : match.capturedEnd();
    }
}

QByteArray WebReferenceTo(const QString &name)
{
    return QUrl::toPercentEncoding(name);
}

QString DecodeHtmlValue(QString value)
{
    return value.replace("&quot;", "\"").replace("&#39;", "'").replace("&amp;", "&");
}

QString DecodeWebText(const QByteArray &text, const QByteArray &page)
{
    QStringDecoder decoder = QStringDecoder::decoderForHtml(page);
    const QByteArray name = QByteArray(decoder.name()).toUpper();
    // Pages often name these two when they are written in Windows' letters.
    if (!decoder.isValid() || name == "UTF-8" || name == "ISO-8859-1")
        return DecodeLocalText(text);
    return decoder(text);
}

bool isWebPage(const QString &path)
{
    return path.endsWith(".htm", Qt::CaseInsensitive)
        || path.endsWith(".html", Qt::CaseInsensitive);
}

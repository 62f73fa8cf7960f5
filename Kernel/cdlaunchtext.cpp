#include "Kernel/cdlaunchtext.h"

#include <QUrl>

#include <algorithm>

namespace
{

constexpr char16_t Mark = 0x9D;

QByteArray pathField(const QString &path)
{
    const bool isPlain =
        std::all_of(path.cbegin(), path.cend(), [](QChar c) { return c < u'\u0100' && c != Mark; });
    return isPlain ? path.toLatin1() : QUrl::fromLocalFile(path).toEncoded();
}

QString pathOf(const QByteArray &field)
{
    return field.startsWith("file://") ? QUrl::fromEncoded(field).toLocalFile()
                                       : QString::fromLatin1(field);
}

// What stands between the first and second mark, the third and fourth, and so on.
QByteArrayList fieldsOf(const QByteArray &text)
{
    QByteArrayList fields;
    const QByteArrayList parts = text.split(char(Mark));
    for (qsizetype i = 1; i + 1 < parts.size(); i += 2)
        fields << parts.at(i);
    return fields;
}

} // namespace

QByteArray CdLaunchText(appevents::ProcessSerialNumber editor, CdMode mode, const QString &path,
                        const QString &package)
{
    const QByteArray mark(1, char(Mark));
    const QByteArray process =
        QByteArray::number(editor.high) + ':' + QByteArray::number(editor.low);
    const QByteArrayList fields {process, QByteArray::number(int(mode)) + ' ', pathField(path),
                                 pathField(package)};
    return mark + fields.join(mark + ' ' + mark) + mark;
}

std::optional<CdLaunch> ReadCdLaunchText(const QByteArray &text)
{
    if (text == "sorethopened")
        return std::nullopt;
    const QByteArrayList fields = fieldsOf(text);
    CdLaunch launch;
    const QByteArray process = fields.value(0);
    if (const qsizetype colon = process.indexOf(':'); colon >= 0)
        launch.editor = {process.first(colon).toUInt(), process.mid(colon + 1).toUInt()};
    if (!fields.value(1).isEmpty())
        launch.mode = fields.at(1).trimmed().toInt();
    launch.path = pathOf(fields.value(2));
    launch.package = pathOf(fields.value(3));
    return launch;
}

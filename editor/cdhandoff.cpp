#include "editor/cdhandoff.h"

#include "platform/openfile.h"

#include <QDir>
#include <QFileInfo>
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

QString HandedOverPackage(const QString &workFolder, const QString &albumPath)
{
    const QFileInfo album(QDir::cleanPath(albumPath));
    QString name = QStringLiteral("Cindral.opf");
    if (!albumPath.isEmpty() && album.isDir() && !album.completeBaseName().isEmpty())
        name = album.completeBaseName() + ".opf";
    else if (!albumPath.isEmpty() && album.isFile())
        name = album.fileName();
    return workFolder + '/' + name;
}

QString MakeCdWorkFolder()
{
    const QString folder = QDir::homePath() + "/Tmp/Cindral";
    if (QFileInfo::exists(folder))
        MoveToTrash(folder);
    QDir().mkpath(folder);
    return folder;
}

#pragma once

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <QImage>
#include <QMap>

inline QByteArray readFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll()
                                          : QByteArray("missing: " + path.toUtf8());
}

inline void writeFile(const QString &path, const QByteArray &bytes)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size())
        qFatal("cannot write %s", qPrintable(path));
}

// Each path has a colour of its own, unless one is given. Pictures of one colour are equal files.
inline void makePicture(const QString &path, QSize size = {60, 40}, QColor colour = {})
{
    QDir().mkpath(QFileInfo(path).path());
    static QStringList paths;
    if (!paths.contains(path))
        paths.append(path);
    const int hue = int(paths.indexOf(path)) * 137 % 360; // far from those made just before
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(colour.isValid() ? colour : QColor::fromHsv(hue, 150, 220));
    if (!picture.save(path))
        qFatal("cannot write %s", qPrintable(path));
}

// Every file below a folder, hidden ones included, with its content.
inline QMap<QString, QByteArray> filesBelow(const QString &folder)
{
    QMap<QString, QByteArray> files;
    QDirIterator entries(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QString path = entries.next();
        files.insert(QDir(folder).relativeFilePath(path), readFile(path));
    }
    return files;
}

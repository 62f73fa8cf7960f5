#pragma once

#include "album/albumcopier.h"

#include <QStringList>

namespace cdbuilder
{

// Copies an album's files as the viewer on the CD wants them: GIF pictures become JPEGs, the texts
// of page files are smaller, and a web page has a folder of its own with the pictures it shows.
class CdCopier final : public AlbumCopier
{
public:
    CdCopier(const QString &folder, const QStringList &files);

    // With the pictures on the pages. Any thread.
    int filesDone() const { return m_filesDone; }
    qint64 bytesDone() const { return m_bytesDone; }

protected:
    QString newName(const QString &source) override;
    FileCopy copyFile(const QString &source, const QString &target) override;
    bool copyPageFile(const QString &source, const QString &target,
                      const PictureName &pictureName) override;

private:
    void count(const QString &source);
    bool becomesJpeg(const QString &source) const;

    QSet<QString> m_masks; // crop pictures, and stay as they are
    int m_webPages = 0;
    std::atomic<int> m_filesDone = 0;
    std::atomic<qint64> m_bytesDone = 0;
};

bool isWebPage(const QString &path);

// The viewer shows texts by a third larger than the editor does.
void AdjustRtfFontSize(QStringList &pageLines);

// Copies a file, or a folder with all but its hidden files, into a folder. Programs stay
// executable. -1 when something was not copied, or when the target lies in the source; else 0.
int copydir(const QString &source, const QString &targetFolder);

} // namespace cdbuilder

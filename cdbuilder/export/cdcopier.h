#pragma once

#include "album/albumcopier.h"

#include <QStringList>

namespace cdbuilder
{

// Copies an album's files as the viewer on the CD wants them: GIF pictures become JPEGs, and the
// texts of page files are smaller.
class CdCopier final : public AlbumCopier
{
public:
    CdCopier(const QString &folder, const QStringList &files, const QString &albumFolder);

protected:
    QString newName(const QString &source, Use use) override;
    FileCopy copyFile(const QString &source, const QString &target) override;
    std::optional<PageFiles> filesOfPage(const QString &page) override;
    bool copyPageFile(const QString &source, const QString &target, const NewReference &newName,
                      const NewReference &newLink) override;
};

// The viewer shows texts by a third larger than the editor does.
void AdjustRtfFontSize(QStringList &pageLines);

// Copies a file, or a folder with all but its hidden files, into a folder. Programs stay
// executable. -1 when something was not copied, or when the target lies in the source; else 0.
int copydir(const QString &source, const QString &targetFolder);

} // namespace cdbuilder

#pragma once

#include <QByteArrayList>
#include <QHash>
#include <QString>

class QWidget;

namespace cdbuilder
{

enum class AlbumUpdate { Done, Stopped, Failed };

// Gives the album on the CD whose sealed package lies at path another package text: lines without
// seals, as CKeyMaker::OpenOpx reads them. When they say so for the first time, the album's files
// are enciphered, or are plain again; the key is the album's own "cindral_info3". changedFiles, by
// their names in the album's folder, are written as they are given.
//
// Text and files change together, or all stays as it was. It shows its progress above the
// parent. GUI thread only.
AlbumUpdate updateAlbum(const QString &path, const QByteArrayList &lines,
                        const QHash<QString, QByteArray> &changedFiles, QWidget *parent);

} // namespace cdbuilder

#pragma once

#include "Kernel/pagefiles.h"

#include <QStringList>

#include <functional>
#include <optional>

class MovedFiles;

bool haveSameBytes(const QString &first, const QString &second); // false when one cannot be read

// What stands between quotes in a page file, and would not be read back as it is.
bool isUnstorable(const QString &reference);

// Puts a new file of the user's in the place of the target. Another one that is there goes to the
// Trash, but not before write has made the new one whole, under the path it is given. False when
// any of this fails, or when there is something else than a file.
bool ReplaceIntoTrash(const QString &target, const std::function<bool(const QString &path)> &write);

// The full path of each file that a page file names, in its order. Nothing when it cannot be read.
std::optional<QStringList> FilesOfPage(const QString &page);
std::optional<PageFiles> ReadPageFiles(const QString &page); // also where its links lead to

// Writes a copy of a page file that refers to its files by other names: newName is given the full
// path of each and returns what to write; an empty text gives the copy up. newLink does the same
// for its links; where it returns an empty text they stay as they are. change may then edit the
// lines of the copy. False when there is no copy. Any thread.
using NewFileName = std::function<QString(const QString &file)>;
bool CopyPageText(const QString &source, const QString &target, const NewFileName &newName,
                  const NewFileName &newLink = {},
                  const std::function<void(QStringList &lines)> &change = {});

// The text of a page file with the new names or places of pictures; all else is as it was. Nothing
// when none of them is on the page, or the page cannot be read.
std::optional<QString> PageAfterMoves(const QString &page, const MovedFiles &moved);

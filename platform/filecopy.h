#pragma once

#include <QString>

// For copying many or large files into a new folder. Any thread.

enum class FileCopy { Done, CannotRead, CannotWrite };

// Overwrites the target, which gets the permissions of a new file. Where the file system can
// share the data of two files, nothing is copied at all. The data need not be on the disk yet.
FileCopy copyFileFast(const QString &source, const QString &target);

// Waits until all that was written to the folder's disk is there; false when some of it is lost.
bool syncDisk(const QString &folder);

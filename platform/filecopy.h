#pragma once

#include <QString>

// For copying many or large files into a new folder. Any thread.

enum class FileCopy {
    Done,
    CannotRead,
    CannotWrite, // this file: its name or size is too much for that disk, for example
    DiskFails // it is full, broken or may only be read
};

// Overwrites the target, which gets the permissions of a new file. Where the file system can
// share the data of two files, nothing is copied at all. The data need not be on the disk yet.
FileCopy copyFileFast(const QString &source, const QString &target);

// Waits until what was written to the open file is on its disk; false when some of it is lost. Some
// disks, and all across a network, tell only then that they are full.
bool syncFile(int descriptor);

// Waits until the names in the folder are on its disk: those of files that were just made or
// renamed.
bool syncFolder(const QString &folder);

// Waits until all that was written to the folder's disk is there; false when some of it is lost.
bool syncDisk(const QString &folder);

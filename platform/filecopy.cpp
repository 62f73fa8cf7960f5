/*
 * Copies a file in two stages and tells failures of the source, the target file and the target's
 * disk apart. The kernel copies as much as it can first, then copyBlocks reads and writes the rest
 * through a buffer. The sync functions are separate, so a caller with many files can wait once at
 * the end.
 */
#include "platform/filecopy.h"

#include <QFile>

#include <vector>

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace
{

constexpr size_t BlockSize = 1 << 20;

FileCopy writeFailure()
{
    // These errors would meet the next file on that disk as well; others are put down to this
    // file.
    const bool isDisk = errno == ENOSPC || errno == EDQUOT || errno == EROFS || errno == EIO;
    return isDisk ? FileCopy::DiskFails : FileCopy::CannotWrite;
}

FileCopy copyBlocks(int source, int target)
{
    std::vector<char> block(BlockSize);
    ssize_t size = 0;
    while ((size = read(source, block.data(), block.size())) > 0) {
        // write may take only part of a block: if 300 of 1000 bytes are taken, the next round
        // offers the 700 from offset 300.
        for (ssize_t done = 0; done < size;) {
            const ssize_t written = write(target, block.data() + done, size_t(size - done));
            if (written <= 0)
                return writeFailure();
            done += written;
        }
    }
    return size == 0 ? FileCopy::Done : FileCopy::CannotRead;
}

int openFolder(const QString &folder)
{
    return open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

} // namespace

FileCopy copyFileFast(const QString &source, const QString &target)
{
    const int from = open(QFile::encodeName(source).constData(), O_RDONLY | O_CLOEXEC);
    if (from < 0)
        return FileCopy::CannotRead;
    const int to =
        open(QFile::encodeName(target).constData(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (to < 0) {
        // errno is judged before close, which may overwrite it.
        const FileCopy failure = writeFailure();
        close(from);
        return failure;
    }
    // The null offsets make the kernel use and advance the positions of both descriptors, up to 1
    // GB a call.
    while (copy_file_range(from, nullptr, to, nullptr, size_t(1) << 30, 0) > 0) { }
    // At the end of the file this finds nothing more. After an error, or between disks that do
    // not work together, it goes on from the same place and finds out which side fails.
    FileCopy result = copyBlocks(from, to);
    close(from);
    // Some file systems report a failed write only on close. An earlier failure is kept, as it
    // came first.
    if (close(to) != 0 && result == FileCopy::Done)
        result = writeFailure();
    return result;
}

bool syncFile(int descriptor)
{
    // Not all file systems know how to wait.
    return fsync(descriptor) == 0 || errno == EINVAL || errno == ENOSYS || errno == EOPNOTSUPP;
}

bool syncFolder(const QString &folder)
{
    const int descriptor = openFolder(folder);
    if (descriptor < 0)
        return false;
    const bool synced = syncFile(descriptor);
    close(descriptor);
    return synced;
}

bool syncDisk(const QString &folder)
{
    const int descriptor = openFolder(folder);
    if (descriptor < 0)
        return false;
    const bool synced = syncfs(descriptor) == 0;
    close(descriptor);
    return synced;
}

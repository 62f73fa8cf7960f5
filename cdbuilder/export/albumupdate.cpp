#include "cdbuilder/export/albumupdate.h"

#include "album/albumcipher.h"
#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "cdbuilder/format/cindralinfo.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"
#include "platform/filecopy.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <QThreadPool>

#include <atomic>
#include <filesystem>

namespace cdbuilder
{

namespace
{

// What the files of an album are to become.
struct Change {
    CindralInfo from;
    CindralInfo to;

    static bool isEnciphered(const CindralInfo &info)
    {
        return info.find("cindral_encrypted") == "yes";
    }
    bool turnsEncryption() const { return isEnciphered(from) != isEnciphered(to); }
};

class FileGatherer
{
public:
    FileGatherer(const QString &source, const QString &target, const Change &change,
                 const QHash<QString, QByteArray> &changedFiles)
        : m_source(source + '/')
        , m_target(target)
        , m_change(change)
        , m_changedFiles(changedFiles)
    {
        QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            m_files.append(QDir(source).relativeFilePath(files.next()));
            m_bytes += files.fileInfo().size();
        }
    }

    int files() const { return int(m_files.size()); }
    qint64 bytes() const { return m_bytes; }
    int filesDone() const { return m_filesDone; }
    qint64 bytesDone() const { return m_bytesDone; }

    void stop() { m_isStopped = true; }
    bool isStopped() const { return m_isStopped; }

    // Worker thread. False when a file could not be read or written.
    bool run()
    {
        QThreadPool pool;
        for (const QString &file : m_files) {
            if (m_changedFiles.contains(file))
                continue;
            QDir().mkpath(QFileInfo(m_target + file).path());
            pool.start([this, file] { gather(file); });
        }
        for (auto file = m_changedFiles.begin(); file != m_changedFiles.end(); ++file) {
            if (!WriteWholeFile(m_target + file.key(), file.value()))
                m_hasFailed = true;
        }
        pool.waitForDone();
        return !m_hasFailed && !m_isStopped && syncDisk(m_target);
    }

private:
    void gather(const QString &file)
    {
        if (m_isStopped || m_hasFailed)
            return;
        // The watermark is always enciphered.
        const bool staysAsItIs = !m_change.turnsEncryption() || StaysPlain(file)
            || file == WatermarkFileName(m_change.to.find("unique-identifier"));
        if (!(staysAsItIs ? link(file) : translate(file)))
            m_hasFailed = true;
        ++m_filesDone;
        m_bytesDone += QFileInfo(m_source + file).size();
    }

    bool link(const QString &file) const
    {
        std::error_code error;
        std::filesystem::create_hard_link((m_source + file).toStdString(),
                                          (m_target + file).toStdString(), error);
        return !error || copyFileFast(m_source + file, m_target + file) == FileCopy::Done;
    }

    bool translate(const QString &file) const
    {
        const auto cipher = [](const CindralInfo &info) {
            return CCipher(DoubledMd5(info.find("cindral_info3")));
        };
        return CQuorvexCipherMgr::Done
            == (Change::isEnciphered(m_change.to)
                    ? cipher(m_change.to).EncryptFile(m_source + file, m_target + file)
                    : cipher(m_change.from).DecryptFile(m_source + file, m_target + file));
    }

    const QString m_source; // both end with "/"
    const QString m_target;
    const Change &m_change;
    const QHash<QString, QByteArray> &m_changedFiles;
    QStringList m_files;
    qint64 m_bytes = 0;
    std::atomic<int> m_filesDone = 0;
    std::atomic<qint64> m_bytesDone = 0;
    std::atomic<bool> m_isStopped = false;
    std::atomic<bool> m_hasFailed = false;
};

QByteArray textOf(const QByteArrayList &lines)
{
    return lines.join("\r\n") + "\r\n";
}

} // namespace

AlbumUpdate updateAlbum(const QString &path, const QByteArrayList &lines,
                        const QHash<QString, QByteArray> &changedFiles, QWidget *parent)
{
    const PackageLock lock(path);
    if (!lock.refusal().isEmpty())
        return AlbumUpdate::Failed;
    const auto oldLines = ReadPackageLines(path);
    if (!oldLines)
        return AlbumUpdate::Failed;
    Change change;
    GetCindralInfo(*oldLines, change.from);
    GetCindralInfo(lines, change.to);

    if (!change.turnsEncryption() && changedFiles.isEmpty()) {
        if (lines == *oldLines)
            return AlbumUpdate::Done;
        const auto text = CKeyMaker(path).AddKey(textOf(lines));
        return text && ReplaceOwnFile(path, *text) ? AlbumUpdate::Done : AlbumUpdate::Failed;
    }

    const QString folder = MakeNewPackageFolder(path);
    if (folder.isEmpty())
        return AlbumUpdate::Failed;
    const QFileInfo album(path);
    FileGatherer files(album.absolutePath() + '/' + PackageFolderName(path), folder, change,
                       changedFiles);
    frmFileOperation window(OperationCopy, files.files(), files.bytes(),
                            album.absoluteDir().dirName(), parent);
    std::optional<QByteArray> text;
    const auto work = [&] {
        if (files.run())
            text = CKeyMaker(path, folder).AddKey(textOf(lines));
    };
    const auto showProgress = [&] {
        window.setItem(path);
        window.showOperation(files.filesDone(), files.bytesDone());
        if (window.m_Cancelled)
            files.stop();
    };
    workBehindProgress(work, showProgress, [&] { files.stop(); });
    if (text && ReplacePackage(path, *text, LinkedPackage::Replace))
        return AlbumUpdate::Done;
    DiscardNewPackageFolder(path);
    return files.isStopped() ? AlbumUpdate::Stopped : AlbumUpdate::Failed;
}

} // namespace cdbuilder

#include "cdbuilder/export/albumfiles.h"

#include "album/albumcipher.h"
#include "album/packagefolder.h"
#include "album/packageseal.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "Kernel/files.h"
#include "Lib/MD5/messagedigests.h"
#include "platform/filecopy.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <QThreadPool>

#include <filesystem>

namespace cdbuilder
{

AlbumFiles::AlbumFiles(const QString &source, const QString &target, const CindralInfo &from,
                       const CindralInfo &to, const QHash<QString, QByteArray> &changedFiles)
    : m_source(source)
    , m_target(target)
    , m_from(from)
    , m_to(to)
    , m_changedFiles(changedFiles)
{
    const QDir folder(source);
    QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString file = folder.relativeFilePath(files.next());
        if (changedFiles.contains(file) || (source == target && staysAsItIs(file)))
            continue;
        m_files.append(file);
        m_bytes += files.fileInfo().size();
    }
}

bool AlbumFiles::isEnciphered(const CindralInfo &options)
{
    return options.find("cindral_encrypted") == "yes";
}

bool AlbumFiles::staysAsItIs(const QString &file) const
{
    // The watermark is always enciphered.
    return isEnciphered(m_from) == isEnciphered(m_to) || StaysPlain(file)
        || file == WatermarkFileName(m_to.find("unique-identifier"));
}

bool AlbumFiles::run()
{
    QThreadPool pool;
    for (const QString &file : m_files) {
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

void AlbumFiles::gather(const QString &file)
{
    if (m_isStopped || m_hasFailed)
        return;
    const qint64 size = QFileInfo(m_source + file).size();
    if (!(staysAsItIs(file) ? link(file) : translate(file)))
        m_hasFailed = true;
    ++m_filesDone;
    m_bytesDone += size;
}

bool AlbumFiles::link(const QString &file) const
{
    std::error_code error;
    std::filesystem::create_hard_link((m_source + file).toStdString(),
                                      (m_target + file).toStdString(), error);
    return !error || copyFileFast(m_source + file, m_target + file) == FileCopy::Done;
}

bool AlbumFiles::translate(const QString &file) const
{
    const auto cipher = [](const CindralInfo &options) {
        return CCipher(DoubledMd5(options.find("cindral_info3")));
    };
    const QString target = m_target + file;
    // In the same folder it takes the old file's place. A name of its own spares a sync for each.
    const QString written = m_source == m_target ? target + "_tmp" : target;
    const auto result = isEnciphered(m_to) ? cipher(m_to).EncryptFile(m_source + file, written)
                                           : cipher(m_from).DecryptFile(m_source + file, written);
    std::error_code error;
    if (result == CQuorvexCipherMgr::Done && written != target)
        std::filesystem::rename(written.toStdString(), target.toStdString(), error);
    return result == CQuorvexCipherMgr::Done && !error;
}

AlbumUpdate replaceAlbum(const QString &path, const QByteArrayList &lines, AlbumFiles &files,
                         frmFileOperation &window)
{
    std::optional<QByteArray> text;
    const auto gather = [&] {
        if (files.run())
            text = CKeyMaker(path, files.target()).AddKey(lines.join("\r\n") + "\r\n");
    };
    const auto showProgress = [&] {
        if (files.files() > 0) {
            window.setItem(path);
            window.showOperation(files.filesDone(), files.bytesDone());
        }
        if (window.m_Cancelled)
            files.stop();
    };
    workBehindProgress(gather, showProgress, [&] { files.stop(); });

    if (!window.disableStop())
        files.stop();
    bool isDone = false;
    workBehindBusyCursor([&] { // the old files may be many
        isDone = !files.isStopped() && text && ReplacePackage(path, *text, LinkedPackage::Replace);
    });
    return isDone           ? AlbumUpdate::Done
        : files.isStopped() ? AlbumUpdate::Stopped
                            : AlbumUpdate::Failed;
}

} // namespace cdbuilder

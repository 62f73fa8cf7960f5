// Files of pages and pictures: information, saving in another format, copying, moving, renaming and
// deleting. These may be the only copies of somebody's photographs: whatever goes wrong, each of
// them and its page stay where they are, and one message says so.

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/ccontent.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "dialogs/busywork.h"
#include "dialogs/frmfileoperation.h"
#include "dialogs/messages.h"
#include "editor/albumdialogs.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "editor/cprocmenu.h"
#include "editor/filedialogs.h"
#include "editor/pictureformats.h"
#include "flip/ccustomflipview.h"
#include "flp/cutil.h"
#include "flp/flpcopying.h"
#include "Kernel/events.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"
#include "platform/filecopy.h"
#include "platform/trash.h"

#include <QColorSpace>
#include <QDateTime>
#include <QDir>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QImageReader>
#include <QImageWriter>
#include <QPushButton>

#include <algorithm>
#include <filesystem>
#include <utility>

namespace
{

// The root folder "/" already ends with the separator and is returned as it is; "/home/a" becomes
// "/home/a/".
QString withSeparator(const QString &folder)
{
    return folder.endsWith('/') ? folder : folder + '/';
}

// The path behind a page, as the commands below use it. Spaces around the stored address are cut
// off before the lookup. The result may be empty, so callers test for that before they touch the
// disk.
QString fileOf(const IContent *page)
{
    return FindFile(contentUrl(page).trimmed());
}

// Another file at the target goes to the Trash. The source goes only when its new place holds all
// of it.
bool moveFile(const QString &source, const QString &target)
{
    const QFileInfo file(source);
    // Noted before anything is written: the end of the function has to know whether the file at
    // the target is only this move's own work.
    const bool isNew = !QFileInfo::exists(target);
    // Out of a folder that is locked nothing can go, and then nothing need make room for it.
    if (!file.isFile() || !QFileInfo(file.path()).isWritable())
        return false;
    // Page files and symbolic links are kept from both short cuts below, the rename and the hard
    // link, and are always written anew.
    const bool isPicture = !isPageFile(source) && !file.isSymLink();
    std::error_code error;
    // A rename silently replaces a file at the target, which would then never reach the Trash. So
    // it is used only where the place is free.
    if (isNew && isPicture) {
        std::filesystem::rename(source.toStdString(), target.toStdString(), error);
        // Only "another disk" leads on to copying. Any other error ends the move here, with the
        // source untouched.
        if (!error || error != std::errc::cross_device_link)
            return !error;
    }
    // Another disk, a link, or a page, which names its pictures as they lie beside it.
    const auto copy = [&](const QString &path) {
        // A hard link needs no bytes copied and cannot be half written. It fails across disks and
        // on file systems without such links; the ordinary copy below then takes over.
        if (isPicture) { // on the same disk a second name does
            std::filesystem::create_hard_link(source.toStdString(), path.toStdString(), error);
            if (!error)
                return true;
        }
        const bool isCopied = isPageFile(source)
            ? CopyPageText(source, path, [](const QString &picture) { return picture; })
            : copyfile(source, path) == 0;
        // Qt can set the time only on an open file. The copy keeps the date of the source; if that
        // cannot be set, the copy still counts as done.
        if (QFile copied(path); isCopied && copied.open(QIODevice::ReadWrite))
            copied.setFileTime(file.lastModified(), QFileDevice::FileModificationTime);
        return isCopied;
    };
    // The function is handed over rather than called, and writes to whatever path it is given.
    // When this fails, the source has not been touched.
    if (!ReplaceIntoTrash(target, copy))
        return false;
    // A stick may be pulled out at any time: it must know the file before the source goes.
    if (syncFolder(QFileInfo(target).path()) && QFile::remove(source))
        return true;
    // A failed move must not leave the file in both folders, so a target that was free before is
    // cleared again. A replaced one stays, or its place would be empty.
    if (isNew)
        QFile::remove(target);
    return false;
}

bool convertPicture(const QString &source, const QString &target, const QByteArray &format)
{
    // Qt gives the name in lower case while the wanted format is in capitals: "png" matches "PNG"
    // only after toUpper.
    const QByteArray present = QImageReader::imageFormat(source);
    if (present.toUpper() == format) // nothing is lost, and nothing of what the camera noted
        return copyfile(source, target) == 0;
    QImage picture = ReadStoredPicture(source);
    if (picture.isNull())
        return false;
    // Done before the pixel format is chosen, as that depends on whether the picture still has an
    // alpha channel. PNG can store transparency and skips this step.
    if (format != "PNG")
        picture = OnWhite(picture);
    // A GIF image has at most 256 colours, which fit the palette of Indexed8. Pictures from other
    // formats get 32 bits per pixel, with alpha only if they have it.
    const bool hasPalette = present == "gif";
    picture.convertTo(hasPalette                      ? QImage::Format_Indexed8
                          : picture.hasAlphaChannel() ? QImage::Format_ARGB32
                                                      : QImage::Format_RGB32);
    return WritePicture(target, picture, format, 90);
}

} // namespace

// Saving under another name, copying, moving and renaming work on the files on disk, so they call
// this first and give up when it returns false. Deleting does without it, since the edits are to
// go as well.
bool CMainFrameImp::savePages()
{
    m_MainFrame->HideAnnotation();
    if (CpwFlp::SaveAllPages())
        return true;
    if (!QApplication::activeModalWidget()) // the page tells it once
        showMessage(m_MainFrame, tr("The changes of a page could not be saved. Nothing was done."));
    return false;
}

void CMainFrameImp::impFileInformation(const QString &path)
{
    // A path without a file behind it ends quietly here. Page files and pictures have a dialog
    // each; for a file of another kind nothing opens.
    const QString file = FindFile(path);
    if (!QFileInfo(file).isFile())
        return;
    if (isPageFile(file))
        frmPageInformation(file, m_MainFrame).exec();
    else if (!frmImageFileInfo::GetImageFormatString(QFileInfo(file).suffix()).isEmpty())
        frmImageFileInfo(file, m_MainFrame).exec();
}

void CMainFrameImp::impPageInformation(_ESide side)
{
    if (const CPageWidget *const page = m_MainFrame->shownPage(side))
        impFileInformation(page->ContentUrl().trimmed());
}

void CMainFrameImp::impShownPageSaveAs(_ESide side)
{
    const CPageWidget *const page = m_MainFrame->shownPage(side);
    if (page && savePages()) // an edited picture has a page file then
        impPageSaveAs(fileOf(page->Content()));
}

// A free path is accepted without a question. The save dialogs here are opened with
// DontConfirmOverwrite, so this is the one place where their user is asked about an existing file.
bool CMainFrameImp::mayReplace(const QString &path)
{
    if (!QFileInfo::exists(path))
        return true;
    frmSaveReplace dialog(m_MainFrame);
    dialog.setFileName(path);
    return dialog.exec() == QDialog::Accepted;
}

void CMainFrameImp::impPageSaveAs(const QString &path)
{
    const QFileInfo file(path);
    if (path.isEmpty())
        return;
    // A suffix that has picture filters offers a choice of formats and goes to impImageSaveAs.
    // Files of other kinds are copied unchanged below.
    if (!pictureFilters(file.suffix()).isEmpty()) {
        impImageSaveAs(path);
        return;
    }
    const QString target = QFileDialog::getSaveFileName(
        m_MainFrame, tr("Save file as"), file.absolutePath(), GetFileFilter(file.suffix()), nullptr,
        QFileDialog::DontConfirmOverwrite);
    // The question about replacing comes last, so that it is not asked for a cancelled dialog, an
    // illegal name or the file itself. Copying a file onto itself could destroy it.
    if (target.isEmpty() || !CUtil::CheckLegalFilename(m_MainFrame, QFileInfo(target).fileName())
        || isSameFile(path, target) || !mayReplace(target))
        return;
    // The target may be a file that the album already shows, so its picture is refreshed once the
    // new contents are in place.
    if (copyfile(path, target) == 0)
        CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), target);
    else
        showMessage(m_MainFrame, tr("The file '%1' could not be written.").arg(target));
}

// In the format that the user picks among the filters of the dialog. That of GNOME would leave
// "Oma.jpg" its extension then.
void CMainFrameImp::impImageSaveAs(const QString &path)
{
    const QFileInfo file(path);
    const QStringList filters = pictureFilters(file.suffix());
    // Goes in as the filter selected at first and comes back as the one the user picked; the
    // format is taken from it after the loop.
    QString filter = filters.first();
    QString target = withSeparator(file.absolutePath()) + file.completeBaseName();
    // "Oma.jpg" is offered as "Oma", while "IMG.2004.jpg" is offered as "IMG.2004" with the
    // extension of the first filter added.
    if (file.completeBaseName().contains('.')) // the dialog would take "2004" for an extension
        target += QStringLiteral(".") + pictureFormat(filter).extension;
    // After an illegal name the dialog opens again with what was entered, as target and filter
    // keep their values. Only a legal name or Cancel ends the loop.
    do {
        target = QFileDialog::getSaveFileName(
            m_MainFrame, tr("Save file as"), target, filters.join(";;"), &filter,
            QFileDialog::DontConfirmOverwrite | QFileDialog::DontUseNativeDialog);
        if (target.isEmpty())
            return;
    } while (!CUtil::CheckLegalFilename(m_MainFrame, QFileInfo(target).fileName()));

    const PictureFormat format = pictureFormat(filter);
    // This has to come before the two checks below: they must look at the path that will really be
    // written, extension included.
    if (pictureFilters(QFileInfo(target).suffix()).isEmpty()) // "IMG.2004" has no extension
        target += QStringLiteral(".") + format.extension;
    if (isSameFile(path, target) || !mayReplace(target))
        return;
    // Which formats can be written depends on the installed Qt plugins. Qt lists them in lower
    // case, hence toLower. Asking now keeps an existing target from being touched in vain.
    if (!QImageWriter::supportedImageFormats().contains(QByteArray(format.name).toLower())) {
        showMessage(m_MainFrame, tr("Lorvane can not save file in '%1' format.").arg(format.name));
        return;
    }
    bool isDone = false;
    // The result comes back through the captured isDone, so the work has to be finished when this
    // call returns.
    workBehindBusyCursor([&] { isDone = convertPicture(path, target, format.name); });
    if (isDone)
        CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), target);
    else
        showMessage(m_MainFrame, tr("The file '%1' could not be written.").arg(target));
}

// Takes the pages out of the album. Marks of others stay.
void CMainFrameImp::removePages(const QList<IContent *> &pages)
{
    if (pages.isEmpty())
        return;
    // The event carries no pages: they are passed in the shared list of marks, which is borrowed
    // for that and put back afterwards. The pages to be removed are taken out of the saved marks
    // first, so that no mark is left on a page that has gone.
    QList<IContent *> marked = CBatch::m_BatchSelected;
    marked.removeIf([&pages](IContent *page) { return pages.contains(page); });
    CBatch::m_BatchSelected = pages;
    CBatch::m_CurSelectedContent = pages.first();
    CMsgEvent event(RemovePagesEvent);
    // sendEvent returns only after the event has been handled. A posted event would find the old
    // marks back in the list and not these pages.
    QCoreApplication::sendEvent(m_MainFrame->bookView(), &event);
    CBatch::m_BatchSelected = marked;
    m_MainFrame->pageCommands()->pagesChanged();
}

QString CMainFrameImp::chooseTarget(const QString &start)
{
    const QString folder = QFileDialog::getExistingDirectory(
        m_MainFrame, tr("Select a folder to move files into"), start);
    // The test needs the path of a file, so "x" stands in for one inside the folder. Callers get
    // an empty string both for a cancelled dialog and for a folder that was turned down, and stop
    // without a message of their own.
    if (!isUnstorable(withSeparator(folder) + 'x'))
        return folder;
    showMessage(
        m_MainFrame,
        tr("Pages could not show pictures from the folder\n%1\nbecause of the characters in "
           "its name. Nothing was moved.")
            .arg(folder));
    return {};
}

void CMainFrameImp::tellSameFolder(const QString &path)
{
    showMessage(m_MainFrame,
                tr("Cannot move file:") + path
                    + tr("\nThe source and destination filenames are the same."),
                tr("Select a folder to move files into"));
}

// Those that did not get into the folder. Another one in their place needs a Trash to go to.
void CMainFrameImp::tellFailed(const QString &text, const QStringList &files, const QString &folder)
{
    // Callers pass their list without looking at it; when nothing failed, no message appears.
    if (files.isEmpty())
        return;
    QString reason;
    for (const QString &file : files) {
        // Looks at the place each file was meant to get. The first one that is taken and yields a
        // reason supplies it for the whole list; if none does, the files are listed without one.
        const QString present = FindFile(PathOfCopy(folder, QFileInfo(file).fileName()));
        if (reason.isEmpty() && QFileInfo::exists(present))
            reason = WhyNoTrash(present);
    }
    showFileList(m_MainFrame, text, files, reason);
}

void CMainFrameImp::tellNotMoved(const QStringList &files, const QString &folder)
{
    tellFailed(tr("These files could not be moved and stay where they are:"), files, folder);
}

void CMainFrameImp::impShownPageMoveTo(_ESide side)
{
    const CPageWidget *const page = m_MainFrame->shownPage(side);
    // The path is read only after saving, because an edited picture may have got a page file by
    // then, and that is what has to move.
    if (page && page->Content() && savePages())
        impPageMoveTo(fileOf(page->Content()), page->Content());
}

QString CMainFrameImp::impPageMoveTo(const QString &path, IContent *page)
{
    const QFileInfo file(path);
    // Without a file there is nothing to ask: the folder stays empty and the next test ends the
    // move.
    const QString folder = path.isEmpty() ? QString() : chooseTarget(file.absolutePath());
    if (folder.isEmpty())
        return {};
    const QString target = FindFile(PathOfCopy(folder, file.fileName()));
    if (isSameFile(path, target)) {
        tellSameFolder(target);
        return {};
    }
    if (!mayReplace(target))
        return {};
    // Taken before the move, after which a file is at the target in any case. The size is noted
    // here too, while the source is still there.
    const bool isReplaced = QFileInfo::exists(target);
    const qint64 size = file.size();
    // One file is shown as two steps: step 1 with 0 bytes when it starts, step 2 with its full
    // size when it is done.
    auto progress = std::make_unique<frmFileOperation>(OperationMove, 2, size,
                                                       QDir(folder).dirName(), m_MainFrame);
    // A single move is not interrupted half way, and nothing here reads m_Cancelled, so the button
    // would do nothing.
    progress->findChild<QPushButton *>("btnStop")->hide();
    progress->setItem(path);
    progress->setOperation(1, 0);
    const bool isMoved = moveFile(path, target);
    if (isMoved)
        progress->setOperation(2, size);
    // Closed before any message, so that the progress window does not stay open beside it.
    progress.reset();
    if (!isMoved) {
        tellNotMoved({path}, folder);
        return {};
    }
    m_MainFrame->document()->flipdoc()->followMoves({path, target});
    if (isReplaced)
        CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), target);
    // Without a page, only a picture shown on one has moved, and the album keeps its pages.
    if (page) {
        removePages({page});
        m_MainFrame->pageCommands()->DeselectAll();
    }
    m_MainFrame->document()->flipdoc()->tellUnwrittenFiles(m_MainFrame);
    return target;
}

void CMainFrameImp::impBatchMoveFiles()
{
    if (CBatch::m_BatchSelected.isEmpty() || !savePages())
        return;
    // A copy, because it is sorted below and removePages changes the shared list of marks.
    QList<IContent *> pages = CBatch::m_BatchSelected;
    const QString folder = chooseTarget(startFolder());
    if (folder.isEmpty())
        return;
    // Only the folder of the first page is compared. Marked files from elsewhere may lie in the
    // chosen folder all the same; the loop passes over those one by one.
    const QString present = QFileInfo(fileOf(pages.first())).absolutePath();
    if (isSameFile(folder, present)) {
        tellSameFolder(withSeparator(present));
        return;
    }
    // Page files go first: the letters of an old one are known by its pictures' names.
    std::ranges::stable_partition(pages,
                                  [](const IContent *page) { return isPageFile(fileOf(page)); });

    qint64 bytes = 0;
    QStringList sources;
    QSet<QString> kept; // never replaced; in lower case: the disk may take "a.jpg" for "A.jpg"
    // Fills sources in the order of pages, after the sorting: sources[i] belongs to pages[i]
    // throughout the loop below.
    for (const IContent *page : pages) {
        const QFileInfo file(sources.emplaceBack(fileOf(page)));
        bytes += file.size();
        // With "/a/x.jpg" and "/b/x.jpg" marked and "/b" chosen, the second is already in place.
        // Its path goes into kept, so the first gets a free name instead of replacing it.
        if (isSameFile(file.absolutePath(), folder))
            kept.insert((withSeparator(folder) + file.fileName()).toLower());
    }
    const bool isSeveral = pages.size() > 1;
    auto progress =
        std::make_unique<frmFileOperation>(OperationMove, isSeveral ? int(pages.size()) : 2, bytes,
                                           QDir(folder).dirName(), m_MainFrame);
    // Holds every move of this run, to recognise a file that comes up again, while untold is
    // emptied each time the album is told.
    MovedFiles moved;
    MovedFiles untold; // to the album. Should the program die in a long move, it finds the others.
    QElapsedTimer sinceTold;
    sinceTold.start();
    const auto tellAlbum = [&] {
        if (!untold.isEmpty())
            m_MainFrame->document()->flipdoc()->followMoves(std::exchange(untold, {}));
        sinceTold.restart();
    };
    QList<IContent *> gone;
    QStringList failed;
    bool replaceAll = false;
    bool keepMarks = true;
    bytes = 0;
    // Stop takes effect between two files, never within one. What has been moved by then stays
    // moved and is still handled after the loop.
    for (int i = 0; i < pages.size() && !progress->m_Cancelled; ++i) {
        const QString source = sources[i];
        // The file went with an earlier page and its old path is empty now. Moving it again would
        // count as a failure, so only the page is noted for removal.
        if (moved.find(source)) { // two pages may show the same file
            gone.append(pages[i]);
            continue;
        }
        const QFileInfo file(source);
        const QFileInfo wanted(PathOfCopy(folder, file.fileName()));
        QString target = FindFile(wanted.filePath());
        if (source.isEmpty() || isSameFile(source, target))
            continue;
        const bool isReplaced = QFileInfo::exists(target);
        // Tested before the question, so that "replace all" cannot reach these files either. With
        // "/a/x.jpg" and "/b/x.jpg" going to "/c", the first becomes "/c/x.jpg" and the second
        // gets a name not yet in use.
        if (kept.contains(target.toLower())) { // a marked file of the same name
            target = CUtil::GetNonExistingFile(folder, wanted.completeBaseName(), wanted.suffix());
        } else if (isReplaced && !replaceAll) {
            tellAlbum(); // the question may stand for long
            bool isForAll = false;
            const Answer answer = askReplace(target, isSeveral, isForAll);
            // False only for "do not replace" given for all files. That answer ends the run as
            // Stop does, but the marks are cleared afterwards; after Stop, the files not yet moved
            // keep theirs.
            keepMarks = answer != DontReplace || !isForAll;
            if (answer == Stop || !keepMarks)
                break;
            if (answer == DontReplace)
                continue;
            replaceAll = isForAll;
        }
        const qint64 size = file.size();
        // A failure does not end the run. The page stays in the album and keeps its mark, and the
        // file is listed at the end.
        if (!moveFile(source, target)) {
            failed.append(source);
            continue;
        }
        moved.add(source, target);
        untold.add(source, target);
        // From now on the new file is protected like those that were in the folder before, against
        // later files of the same name.
        kept.insert(target.toLower());
        gone.append(pages[i]);
        bytes += size;
        progress->setItem(source);
        progress->setOperation(i + 1, bytes);
        if (isReplaced)
            CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), target);
        // Telling the album after each file would slow down a long run, so moves are gathered for
        // about a second.
        if (sinceTold.hasExpired(1000))
            tellAlbum();
    }
    progress.reset();

    // Passes on the moves since the last telling, also after Stop, before the pages are taken out.
    tellAlbum();
    removePages(gone);
    if (!keepMarks)
        m_MainFrame->pageCommands()->DeselectAll();
    tellNotMoved(failed, folder);
    m_MainFrame->document()->flipdoc()->tellUnwrittenFiles(m_MainFrame);
}

void CMainFrameImp::impBatchCopyFiles()
{
    if (CBatch::m_BatchSelected.isEmpty() || !savePages())
        return;
    const QString folder = QFileDialog::getExistingDirectory(
        m_MainFrame, tr("Select a folder to copy the files into"), startFolder());
    QStringList files;
    for (const IContent *page : CBatch::m_BatchSelected) {
        // Pages without a file are left out and not reported as failures.
        if (const QString file = fileOf(page); !file.isEmpty())
            files.append(file);
    }
    QStringList failed;
    if (!folder.isEmpty()) {
        // Only copies that were really made are refreshed; the others are gathered in failed and
        // listed below.
        for (const QString &copy : CpwFlp::CopyFiles(files, folder, true, true, &failed))
            CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), copy); // it may replace one
    }
    m_MainFrame->pageCommands()->DeselectAll();
    tellFailed(tr("These files could not be copied:"), failed, folder);
}

// Into the Trash, and their pages out of the album. What an open page would still save is dropped,
// or it would make the file again.
bool CMainFrameImp::deleteFiles(const QList<IContent *> &pages)
{
    QList<IContent *> gone;
    QStringList failed;
    QString reason;
    for (IContent *page : pages) {
        const QString file = fileOf(page);
        // A page whose file no longer exists skips the Trash and is simply taken out of the album.
        // A page whose file could not go there stays.
        if (QFileInfo(file).isFile() && !MoveToTrash(file)) {
            failed.append(file);
            if (reason.isEmpty())
                reason = WhyNoTrash(file);
            continue;
        }
        gone.append(page);
        // A page that has not been opened has no agent, and the widget may be of another class. In
        // both cases widget is null and there are no edits to drop.
        const CP *const agent = page->AsObject()->existingPage();
        if (auto *const widget = agent ? qobject_cast<CpwFlp *>(agent->widget()) : nullptr)
            widget->ReloadFlpFile();
    }
    removePages(gone);
    if (!failed.isEmpty()) {
        showFileList(m_MainFrame,
                     tr("These files could not be moved to the Trash and stay where they are:"),
                     failed, reason);
    }
    return failed.isEmpty();
}

void CMainFrameImp::impShownPageDelete(_ESide side)
{
    const CPageWidget *const page = m_MainFrame->shownPage(side);
    const QString file = page ? fileOf(page->Content()) : QString();
    if (file.isEmpty())
        return;
    const QString question = side == SIDE_Left ? tr("Are you sure you want to delete\n '%1'?")
                                               : tr("Are you sure you want to delete\n'%1'?");
    // The marks are cleared only when the file is really gone; after "No" or a failure they stay
    // as they were.
    if (askYesNo(m_MainFrame, tr("Confirm"), question.arg(file), true)
        && deleteFiles({page->Content()}))
        m_MainFrame->pageCommands()->DeselectAll();
}

void CMainFrameImp::impBatchDeleteFiles()
{
    // A copy, since removePages overwrites the shared list while these pages are being worked on.
    const QList<IContent *> pages = CBatch::m_BatchSelected;
    if (!pages.isEmpty()
        && askYesNo(m_MainFrame, tr("Confirm"),
                    tr("Are you sure you want to delete these %1 items?").arg(pages.size()), true))
        deleteFiles(pages);
}

void CMainFrameImp::impShownPageRename(_ESide side)
{
    const CPageWidget *const page = m_MainFrame->shownPage(side);
    if (page && savePages())
        impPageRename(fileOf(page->Content()));
}

QString CMainFrameImp::impPageRename(const QString &path)
{
    if (!QFileInfo(path).isFile())
        return {};
    frmRename dialog(path, m_MainFrame);
    if (dialog.exec() != QDialog::Accepted)
        return {};
    // On failure the reason is worked out afterwards from the old path and the wanted name, and
    // the caller gets an empty path.
    if (!m_MainFrame->document()->flipdoc()->RenameFile(path, dialog.newName())) {
        showMessage(m_MainFrame, RenameProblem(path, dialog.newName()));
        return {};
    }
    m_MainFrame->pageCommands()->pagesChanged();
    m_MainFrame->document()->flipdoc()->tellUnwrittenFiles(m_MainFrame);
    const QFileInfo file(path);
    // The dialog gives the name without its extension: "/a/Oma.jpg" renamed to "Opa" returns
    // "/a/Opa.jpg". The old path serves only as text here, so it does not matter that its file is
    // gone.
    return withSeparator(file.absolutePath()) + dialog.newName() + '.' + file.suffix();
}

// Picture folders as albums, and copying files with a progress window.

#include "album/albumservices.h"
#include "album/copffilecp.h"
#include "album/icontent.h"
#include "album/packagefolder.h"
#include "content/ccustomopf.h"
#include "dialogs/frmfileoperation.h"
#include "dialogs/messages.h"
#include "editor/albumdialogs.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "flip/ccustomflipview.h"
#include "Kernel/files.h"
#include "pageeditor/cpwflp.h"
#include "platform/trash.h"
#include "rtf/richtext.h"

#include <QCheckBox>
#include <QDir>
#include <QFileDialog>
#include <QSet>

#include <utility>

namespace
{

QString withoutSeparator(const QString &folder)
{
    return folder.size() > 1 && (folder.endsWith('/') || folder.endsWith('\\')) ? folder.chopped(1)
                                                                                : folder;
}

QList<IContent *> pagesOf(const CMainFrame *frame)
{
    const IContent *const main = frame->document()->GetMainContent();
    QList<IContent *> pages;
    for (int i = 0; i < main->getContentCount(); ++i)
        pages.append(main->getContent(i));
    return pages;
}

// The window of a complete save.
class SaveProgress final : public ISaveProgress
{
public:
    SaveProgress(int files, qint64 bytes, const QString &folder, QWidget *parent)
        : m_window(OperationCopy, files, bytes, folder, parent)
    {
    }

    void setOperation(int filesDone, qint64 bytesDone, const QString &lastFile) override
    {
        m_window.setItem(lastFile);
        m_window.showOperation(filesDone, bytesDone);
    }
    bool stopPressed() const override { return m_window.m_Cancelled; }

private:
    frmFileOperation m_window;
};

} // namespace

// Where the choice of a folder begins.
QString CMainFrameImp::startFolder() const
{
    const QFileInfo album(m_MainFrame->albumPath());
    return m_MainFrame->albumPath().isEmpty() ? AppFolder()
        : album.isDir()                       ? album.filePath()
                                              : album.path();
}

void CMainFrameImp::impFolderOpen(bool ask, const QString &path, bool addToRecentFiles)
{
    QString folder = path;
    if (ask) {
        folder = QFileDialog::getExistingDirectory(m_MainFrame, tr("Open Folder"), startFolder());
    }
    if (folder.isEmpty())
        return;
    if (!QFileInfo(folder).isDir())
        tellMissing(folder);
    else if (openAlbum(folder) && (ask || addToRecentFiles))
        m_MainFrame->AddFileToMenuFileList(folder);
}

// The front cover of a new album shows the album's name; an existing cover stays.
void CMainFrameImp::CreateCoverFlpFile(const QString &folder, const QString &name, bool folderAlbum)
{
    const QString base = withoutSeparator(folder);
    const QString coverFolder =
        base + '/' + PackageFolderName(folderAlbum ? FolderPackage : name + ".opf");
    QString cover = coverFolder + '/' + CoverPageFile;
    if (QFileInfo::exists(cover))
        return;
    if (!QDir().mkpath(coverFolder) || !QFileInfo(coverFolder).isWritable())
        cover = CoverPageElsewhere(coverFolder);
    if (QFileInfo::exists(cover))
        return;
    const std::optional<QString> pattern = ReadLocalText(AppFolder() + "/System/" + CoverPageFile);
    if (!pattern)
        return;
    const QString title = EscapeRtfText(name.isEmpty() ? QFileInfo(base).fileName() : name);
    const QString placeholder = QStringLiteral("##Folder Name##");
    QString text;
    for (const QString &line : pattern->split('\n')) {
        QString written = line.endsWith('\r') ? line.chopped(1) : line;
        if (written.isEmpty())
            continue;
        if (const qsizetype place = written.indexOf(placeholder); place >= 0)
            written.replace(place, placeholder.size(), title);
        text += written + "\r\n";
    }
    ReplaceOwnFile(cover, text.toUtf8());
}

void CMainFrameImp::impFolderSave()
{
    if (m_MainFrame->isOpen())
        saveFolder();
}

// Writes the package and the list of the files that the album knows: its pages, and the pictures
// that the user has taken out of it. Other pictures are new when the folder is opened again.
bool CMainFrameImp::saveFolder()
{
    if (!isFolderThere())
        return false;
    settleAlbum();
    const QString folder = withoutSeparator(m_MainFrame->albumPath());
    const QString package = folder + '/' + FolderPackage;
    const QString listFile = folder + '/' + PackageFolderName(FolderPackage) + "/fileList.lst";
    if (!mayReplaceChanged(package))
        return false;
    QDir().mkpath(QFileInfo(listFile).path());
    const frmFolderSaving note(m_MainFrame);
    const bool arePagesSaved = CpwFlp::SaveAllPages();
    if (QFileInfo(package).isSymLink()) // to another album, perhaps
        QFile::remove(package);
    if (!m_MainFrame->provider()->Save(package)) {
        tellAlbumError();
        return false;
    }

    const QString base = QString(folder + '/').replace('\\', '/');
    QStringList files;
    for (const IContent *page : pagesOf(m_MainFrame)) {
        const QString file = contentUrl(page).replace('\\', '/');
        if (!file.isEmpty())
            files.append(file.startsWith(base) ? file.sliced(base.size()) : file);
    }
    const QSet<QString> pages(files.cbegin(), files.cend());
    for (const QString &file : CopfFileCP::folderAlbumFiles(folder)) {
        if (!pages.contains(file))
            files.append(file);
    }
    if (!files.isEmpty())
        files.append(QString()); // the last line ends as well
    if (!ReplaceOwnFile(listFile, files.join("\r\n").toUtf8())) {
        showError(m_MainFrame, tr("Cannot write file %1").arg(listFile));
        return false;
    }
    if (!arePagesSaved)
        tellUnsavedPages();
    return arePagesSaved;
}

void CMainFrameImp::impFolderNew()
{
    const QString path =
        QFileDialog::getSaveFileName(m_MainFrame, tr("Create a new folder"), startFolder(), {},
                                     nullptr, QFileDialog::DontConfirmOverwrite);
    if (path.isEmpty() || !CUtil::CheckLegalFilename(m_MainFrame, QFileInfo(path).fileName())
        || QFileInfo(path).isDir())
        return;
    if (QDir().mkdir(path))
        impFolderOpen(false, path, true);
    else
        showMessage(m_MainFrame, tr("The folder %1 could not be made.").arg(path));
}

void CMainFrameImp::impFolderDelete()
{
    const QString path = QFileDialog::getExistingDirectory(
        m_MainFrame, tr("Select a folder to be deleted"), startFolder());
    if (path.isEmpty() || !QFileInfo(path).isDir())
        return;
    const QString question = tr("Are you sure you want to delete the folder\n'%1'including\nall "
                                "the files and sub-folders in it?")
                                 .arg(path);
    if (askYesNo(m_MainFrame, tr("Confirm"), question, false)
        && !MoveToTrash(withoutSeparator(path)))
        showMessage(m_MainFrame,
                    tr("This could not be moved to the Trash and stays where it is:") + '\n' + path
                        + WhyNoTrash(withoutSeparator(path)));
}

// Copies into the folder of the album's own files; returns the copies.
QStringList CMainFrameImp::copyToAlbum(const QStringList &files)
{
    const QString folder = MakeAlbumFilesFolder(m_MainFrame->albumPath());
    QStringList failed;
    QStringList copies;
    if (folder.isEmpty())
        failed = files;
    else
        copies = CpwFlp::CopyFiles(files, folder, true, true, &failed);
    for (const QString &copy : copies)
        CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), copy); // it may replace one
    tellFailed(tr("These files could not be copied into the album's folder:"), failed, folder);
    return copies;
}

void CMainFrameImp::impFolderCopyFrom()
{
    if (!m_MainFrame->isOpen())
        return;
    const QString start = m_MainFrame->albumPath().isEmpty() ? QDir::homePath() : startFolder();
    const QStringList chosen = QFileDialog::getOpenFileNames(
        m_MainFrame, tr("Select files to copy to folder:"), start,
        tr("All Acceptable Formats (*.bmp *.BMP *.jpg *.JPG *.jpeg *.JPEG *.png *.PNG *.flp "
           "*.FLP)"));
    QSet<QString> pages;
    for (const IContent *page : pagesOf(m_MainFrame))
        pages.insert(contentUrl(page).toLower());

    const QString folder = AlbumFilesFolder(m_MainFrame->albumPath());
    QStringList added; // paths in the album's folder
    QStringList copied;
    for (const QString &file : chosen) {
        if (!pages.contains(file.toLower()))
            (QFileInfo(file).path() == folder ? added : copied).append(file);
    }
    if (!copied.isEmpty())
        added += copyToAlbum(copied);
    if (!added.isEmpty())
        impAddPagesToAlbum(added);
}

// Behind the last page, and turns to the first of them.
void CMainFrameImp::impAddPagesToAlbum(const QStringList &files)
{
    CIndexOpf *const document = m_MainFrame->document();
    IContent *const main = document->GetMainContent();
    const int first = main->getContentCount();
    m_MainFrame->bookView()->setSaveContent(nullptr);
    document->Guard();
    for (const QString &file : files)
        document->Guarded_AddContent(main, main->getContentCount(), file);
    main->ContentChange();
    document->UnGuard();
    if (const IContent *const page = main->getContent(first)) {
        m_MainFrame->bookView()->FlipToContent({}, page);
        m_MainFrame->setModified(true);
        m_MainFrame->setMenuToolBarState();
    }
}

void CMainFrameImp::installDialogs()
{
    CpwFlp::copyDialogs = this;
    albumServices().createSaveProgress = [this](int files, qint64 bytes, const QString &folder) {
        return std::make_unique<SaveProgress>(files, bytes, folder, m_MainFrame);
    };
}

void CMainFrameImp::removeDialogs()
{
    CpwFlp::copyDialogs = nullptr;
    albumServices().createSaveProgress = nullptr;
}

void CMainFrameImp::CopyFilesInit(int files, qint64 bytes, const QString &folderName)
{
    m_FileOperation =
        std::make_unique<frmFileOperation>(OperationCopy, files, bytes, folderName, m_MainFrame);
}

bool CMainFrameImp::CopyFilesUpdate(int index, qint64 bytes, const QString &source)
{
    m_FileOperation->setItem(source);
    m_FileOperation->setOperation(index + 1, bytes);
    return !m_FileOperation->m_Cancelled;
}

void CMainFrameImp::CopyFilesFinish()
{
    m_FileOperation.reset();
}

ICopyDialogs::Answer CMainFrameImp::askReplace(const QString &target, bool several,
                                               bool &applyToAll)
{
    const QFileInfo file(target);
    frmCopyReplace dialog(m_MainFrame);
    dialog.setProperties(file.dir().dirName(), file.completeBaseName(), file.suffix(), several);
    const int answer = dialog.exec();
    applyToAll = dialog.chkApplyAll->isChecked();
    return Answer(answer);
}

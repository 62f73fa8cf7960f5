#include "editor/cmainframeimp.h"

#include "album/copffilecp.h"
#include "album/icontent.h"
#include "album/packagefolder.h"
#include "album/replacedalbum.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/busywork.h"
#include "dialogs/cusdef.h"
#include "dialogs/frmfileoperation.h"
#include "dialogs/messages.h"
#include "editor/albumdialogs.h"
#include "editor/cmainframe.h"
#include "flip/ccustomflipview.h"
#include "flp/flpcopying.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "pageeditor/cpwflp.h"

#include <QDir>
#include <QFileDialog>

namespace
{

constexpr int OpeningPause = 200; // ms before an opened album begins to move

// A link to an album file, on the desktop for example, has none of the album's files beside it. But
// there are tools that keep each file elsewhere, and only links to them in the folder.
QString albumBehindLink(const QString &path)
{
    const QFileInfo file(path);
    if (!file.isFile() || !file.isSymLink())
        return path;
    const QString album = file.canonicalFilePath();
    const bool isBesideLink =
        QFileInfo::exists(AlbumFilesFolder(path)) && !QFileInfo::exists(AlbumFilesFolder(album));
    return isBesideLink ? path : album;
}

} // namespace

CMainFrameImp::CMainFrameImp(CMainFrame *mainFrame)
    : m_MainFrame(mainFrame)
{
    m_afterOpening.setSingleShot(true);
    QObject::connect(&m_afterOpening, &QTimer::timeout, &m_afterOpening, [this] { beginShow(); });
    installDialogs();
}

CMainFrameImp::~CMainFrameImp()
{
    removeDialogs();
}

void CMainFrameImp::impClearHistory()
{
    m_recentFiles.clear();
    m_MainFrame->clearRecentFileEntries();
}

// Before the album is saved, replaced or closed: ends what still works on it. While the book turns
// by itself, the album's own sound switch is off.
void CMainFrameImp::settleAlbum()
{
    m_MainFrame->HideAnnotation();
    m_MainFrame->bookView()->SavePgWidget(); // a name that is being typed belongs to the album
    m_MainFrame->endAutoFlip();
}

// Closes the book on screen. False: the user wants to keep the album.
bool CMainFrameImp::leaveAlbum()
{
    settleAlbum();
    if (!m_MainFrame->bookView()->IsBookClosed())
        m_MainFrame->bookView()->CloseBook();
    const IOpfFile *const album = m_MainFrame->provider()->getOpfFile();
    return !album || !album->IsModified() || CheckSavingBook();
}

// Lets go of the open album, has the provider load another one, and shows what it then holds.
bool CMainFrameImp::replaceAlbum(const QString &path, bool isFolder,
                                 const std::function<bool()> &load)
{
    CIndexOpf *const document = m_MainFrame->document();
    CopfFileCP *const provider = m_MainFrame->provider();
    m_afterOpening.stop();
    m_MainFrame->StopAudioPlay();
    document->SetContentProvider(nullptr);
    document->UnInit(CIndexOpf::All);

    const bool isLoaded = load();
    if (isLoaded)
        m_MainFrame->setAlbum(path, isFolder);
    if (provider->getOpfFile())
        document->SetContentProvider(provider);
    m_MainFrame->CleanFlipToList();
    m_MainFrame->bookView()->update();
    m_MainFrame->setMenuToolBarState();
    m_MainFrame->StartAudioPlay();
    return isLoaded;
}

// An album file or a picture folder that exists. On false the open album is still there.
bool CMainFrameImp::openAlbum(const QString &chosen)
{
    const QString path = albumBehindLink(chosen);
    CopfFileCP *const provider = m_MainFrame->provider();
    const bool isFolder = QFileInfo(path).isDir();
    if (provider->isSaving())
        return false;
    if (!provider->CanOpen(path)) {
        tellAlbumError();
        return false;
    }
    if (isFolder)
        CreateCoverFlpFile(path, {}, true);
    if (!leaveAlbum())
        return false;
    const auto load = [=] {
        return isFolder ? provider->OpenFolder(path) : provider->OpenOpfFile(path);
    };
    if (!replaceAlbum(path, isFolder, load)) {
        tellAlbumError();
        return false;
    }
    m_MainFrame->setBookLoaded();
    return true;
}

void CMainFrameImp::tellAlbumError() const
{
    if (const QString error = m_MainFrame->provider()->error(); !error.isEmpty())
        showError(m_MainFrame, error);
}

void CMainFrameImp::tellMissing(const QString &path)
{
    showMessage(m_MainFrame,
                path
                    + tr(" does not exist.\nPlease check the path to make sure it was typed "
                         "correctly."));
}

void CMainFrameImp::OpenExistedFile(int position, const QString &path)
{
    const QString album = path.isEmpty() ? m_recentFiles.paths().value(position) : path;
    if (QFileInfo::exists(album))
        openAlbum(album);
    else
        tellMissing(album);
}

void CMainFrameImp::impFileOpen()
{
    const QString start = m_MainFrame->albumPath().isEmpty() ? "/" : m_MainFrame->albumPath();
    const QString path = QFileDialog::getOpenFileName(m_MainFrame, tr("Open opf File"), start,
                                                      tr("Opf (*.opf *.OPF *.Opf)"));
    if (!path.isEmpty() && openAlbum(path))
        m_MainFrame->AddFileToMenuFileList(path);
}

void CMainFrameImp::impFileNew()
{
    CopfFileCP *const provider = m_MainFrame->provider();
    frmNewBook dialog(m_MainFrame);
    if (provider->isSaving() || dialog.exec() != QDialog::Accepted || !leaveAlbum())
        return;
    const QString path = dialog.GetFileName();
    QString refusal;
    const bool isMade = replaceAlbum(path, false, [&] {
        const PackageLock lock(path);
        ReplacedAlbum replaced(path); // its folder stays: other albums may show the pictures there
        refusal = lock.refusal();
        if (refusal.isEmpty() && !replaced.moveToTrash(false))
            refusal = replaced.refusal();
        if (!refusal.isEmpty())
            return false;
        replaced.leaveInTrash(); // also when the new one can only be saved later
        const QFileInfo file(path);
        CreateCoverFlpFile(file.path(), file.completeBaseName(), false);
        provider->CreateOpfFile(path);
        return true;
    });
    if (!isMade) {
        showError(m_MainFrame, refusal);
        return;
    }
    if (provider->SaveOpfFile(path, false))
        m_MainFrame->AddFileToMenuFileList(path);
    else
        m_MainFrame->setModified(true); // it stays open and can be saved elsewhere
    m_MainFrame->setMenuToolBarState();
    tellAlbumError();
}

// The user may have renamed the open album's folder meanwhile. Nothing new is made in its place.
bool CMainFrameImp::isFolderThere()
{
    const QString path = m_MainFrame->albumPath();
    const QString folder = m_MainFrame->isFolderAlbum() ? path : QFileInfo(path).path();
    if (QFileInfo(folder).isDir())
        return true;
    settleAlbum(); // or a page tells over this message that it could not be saved
    showMessage(m_MainFrame,
                folder
                    + tr("\nThis folder of the album is not there any more. Please give it this "
                         "name again."));
    return false;
}

// Another editor may have saved the same album meanwhile, or the user have renamed it.
bool CMainFrameImp::mayReplaceChanged(const QString &path)
{
    const bool isThere = QFileInfo::exists(path);
    const bool isFolderAlone = !isThere && m_MainFrame->isFolderAlbum();
    if (isFolderAlone || !m_MainFrame->provider()->isChangedByOthers())
        return true;
    const QString question = isThere
        ? tr("\nAnother program has changed this album since it was opened. Overwrite it?")
        : tr("\nThis album is not there any more. Perhaps it has another name now. Save it here "
             "again?");
    return askYesNo(m_MainFrame, tr("Confirm"), path + question, false);
}

bool CMainFrameImp::saveFile()
{
    const QString path = m_MainFrame->albumPath();
    CopfFileCP *const provider = m_MainFrame->provider();
    if (!isFolderThere() || !mayReplaceChanged(path))
        return false;
    if (!QFileInfo::exists(path))
        provider->Save(path); // else its pages would get no folder
    settleAlbum();
    const frmFolderSaving note(m_MainFrame, tr("Saving Opf file and contents..."));
    const bool arePagesSaved = CpwFlp::SaveAllPages();
    if (!provider->Save(path)) {
        tellAlbumError();
        return false;
    }
    if (!arePagesSaved) {
        tellUnsavedPages();
        return false;
    }
    m_MainFrame->setModified(false);
    return true;
}

bool CMainFrameImp::saveInPlace()
{
    return m_MainFrame->isFolderAlbum() ? saveFolder() : saveFile();
}

void CMainFrameImp::tellUnsavedPages()
{
    if (!QApplication::activeModalWidget()) { // the page tells it once
        showMessage(m_MainFrame,
                    tr("The changes of a page could not be saved. \"Save As\" can put the album "
                       "into another place, together with them."));
    }
}

void CMainFrameImp::impFileSave()
{
    if (m_MainFrame->isOpen())
        saveFile();
}

// The path that a file chosen for saving gets; empty when it has no name.
QString CMainFrameImp::savePath(const QString &chosen)
{
    const QFileInfo file(chosen);
    const QString path = file.completeSuffix() == u"opf" ? chosen : chosen + ".opf";
    return QFileInfo(path).completeBaseName().isEmpty() ? QString() : path;
}

// Onto its own name nothing is copied. Nobody shall take the album for a complete copy then.
void CMainFrameImp::tellFilesElsewhere()
{
    QStringList files;
    const auto addPages = [&files](const auto &self, const IContent *parent) -> void {
        for (int i = 0; i < parent->getContentCount(); ++i) {
            files.append(contentUrl(parent->getContent(i)));
            self(self, parent->getContent(i));
        }
    };
    addPages(addPages, m_MainFrame->document()->rootContent());
    QStringList outside;
    workBehindBusyCursor([&, folder = AlbumFilesFolder(m_MainFrame->albumPath())] {
        for (const QString &page : QStringList(files)) {
            if (page.endsWith(".flp", Qt::CaseInsensitive))
                files += FilesOfPage(FindFile(page)).value_or(QStringList());
        }
        for (const QString &named : files) {
            const QString file = FindFile(named);
            if (!file.isEmpty() && !isAddress(file) && !isInFolder(file, folder)
                && !isInFolder(file, AppFolder()))
                outside.append(QDir::cleanPath(file));
        }
        outside.removeDuplicates();
    });
    if (!outside.isEmpty()) {
        showFileList(m_MainFrame,
                     tr("The album is saved. These files lie outside its folder and were not "
                        "copied. For a complete copy, save the album under another name."),
                     outside);
    }
}

bool CMainFrameImp::saveFileAs()
{
    int format = -1;
    const QString chosen =
        macGetSaveFileName(g_sCaption, tr("Complete(*.opf + Contents);; Links only(*.opf file)"),
                           m_MainFrame, tr("Save As"), format);
    if (chosen.isEmpty() || !CUtil::CheckLegalFilename(m_MainFrame, QFileInfo(chosen).fileName()))
        return false;
    const CopfFileCP *const provider = m_MainFrame->provider();
    const QString path = provider->isOpenAlbum(chosen) ? chosen : savePath(chosen);
    if (path.isEmpty())
        return false;
    const bool isComplete = format == 0;
    if (provider->isOpenAlbum(path)) {
        const bool isSaved = saveInPlace();
        if (isSaved && isComplete)
            tellFilesElsewhere();
        return isSaved;
    }
    // A complete save replaces the folder as well. Without its album it may still hold pictures.
    const QString folder = QFileInfo(path).absolutePath() + '/' + PackageFolderName(path);
    const bool isFolderInTheWay = isComplete && QDir(folder).exists() && !QDir(folder).isEmpty();
    if (QFileInfo::exists(path) || isFolderInTheWay) {
        frmSaveReplace dialog(m_MainFrame);
        dialog.setFileName(QFileInfo::exists(path) ? path : folder);
        if (dialog.exec() != QDialog::Accepted)
            return false;
    }

    m_MainFrame->HideAnnotation();
    const bool arePagesSaved = CpwFlp::SaveAllPages(CpwFlp::Failure::CallerTells);
    settleAlbum();
    std::unique_ptr<frmFolderSaving> note;
    if (!isComplete)
        note = std::make_unique<frmFolderSaving>(m_MainFrame, tr("Saving Opf file..."));
    const int left = m_MainFrame->bookView()->spread().left();
    if (!m_MainFrame->provider()->SaveOpfFile(path, isComplete)) {
        tellAlbumError();
        return false;
    }
    m_MainFrame->bookView()->PostResetPages(std::max(left, 0)); // it has page files of its own now
    m_MainFrame->setAlbum(path, false);
    m_MainFrame->AddFileToMenuFileList(path);
    m_MainFrame->setModified(!arePagesSaved);
    m_MainFrame->setMenuToolBarState();
    tellAlbumError(); // a complete save may lack files
    return arePagesSaved || saveInPlace(); // there may be room for the others now
}

void CMainFrameImp::impFileSaveAs()
{
    if (m_MainFrame->isOpen() && !m_MainFrame->provider()->isSaving())
        saveFileAs();
}

bool CMainFrameImp::CheckSavingBook()
{
    settleAlbum();
    // A picture folder is saved without a question, unless that fails.
    const bool isFolder = m_MainFrame->isFolderAlbum();
    if (!isFolder || !saveFolder()) {
        const int answer = frmPromptSave(m_MainFrame).exec();
        if (answer == QDialog::Rejected)
            return false;
        const auto save = [&] {
            return m_MainFrame->albumPath().isEmpty() ? saveFileAs() : saveInPlace();
        };
        if (answer == QDialog::Accepted && !save())
            return false;
        if (answer != QDialog::Accepted) {
            m_MainFrame->document()->flipdoc()->undoRenames();
            m_MainFrame->document()->flipdoc()->tellUnwrittenFiles(m_MainFrame);
        }
    }
    m_MainFrame->setModified(false);
    return true;
}

void CMainFrameImp::AfterOpenBook()
{
    m_afterOpening.start(OpeningPause);
}

void CMainFrameImp::beginShow()
{
    if (QApplication::activePopupWidget() || QApplication::activeModalWidget()) {
        m_afterOpening.start(); // a turning book would take the mouse from the menu
        return;
    }
    const CMiscellaneous *const settings = m_MainFrame->document()->flipdoc()->miscellaneous.get();
    if (!settings || !m_MainFrame->bookView()->IsBookClosed()) // the user was faster
        return;
    if (settings->autoFlip) {
        if (!m_MainFrame->isAutoFlipping())
            m_MainFrame->slotToolsAutoFlipping();
    } else if (settings->openBook) {
        m_MainFrame->bookView()->FlipToPage(1);
    }
}

void CMainFrameImp::impExecAutoFlip()
{
    StopAutoFlip();
    AutoFlipOptions options = AutoFlipOptions::of(*m_MainFrame->document()->flipdoc());
    if (options.endAction == TAutoFlipRecord::Exit) // is for the viewer
        options.endAction = TAutoFlipRecord::Repeat;
    m_AutoFlipProc = std::make_unique<TAutoFlipProc>(*m_MainFrame->bookView(), options);
    QObject::connect(m_AutoFlipProc.get(), &TAutoFlipProc::clicked, m_MainFrame,
                     &CMainFrame::ToggleAutoFlipButton);
    QObject::connect(m_AutoFlipProc.get(), &TAutoFlipProc::reachedEnd, m_MainFrame,
                     &CMainFrame::slotToolsAutoFlipping);
    m_AutoFlipProc->Play();
}

void CMainFrameImp::StopAutoFlip()
{
    if (!m_AutoFlipProc)
        return;
    m_AutoFlipProc->Stop();
    m_AutoFlipProc.release()->deleteLater(); // it may be in the middle of a step
}

QObject *CMainFrameImp::autoFlipDriver() const
{
    return m_AutoFlipProc.get();
}

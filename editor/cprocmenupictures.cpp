// Turning and resizing the picture files of pages.

#include "editor/cprocmenu.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "dialogs/busywork.h"
#include "dialogs/messages.h"
#include "editor/cmainframe.h"
#include "editor/cmainframeimp.h"
#include "editor/picturedialogs.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "pageeditor/cpwflp.h"

#include <QSet>

#include <algorithm>
#include <memory>
#include <utility>

// What is done with each picture of a run. The dialog opens once, for the first of them.
struct CProcMenu::PictureWork {
    std::function<bool(const QString &file)> ask; // false: the user does not want to go on
    std::function<QImage(const QString &file)> change; // on a thread; null: the file is as it was
    std::function<void(const QString &file)> show; // on the pages
};

// For the page that the command was opened on, or for all selected pages: when the command is for
// them, or when an entry among them was chosen. Each of those loses its mark
// when its turn comes.
void CProcMenu::changePictures(const QString &pageFileMessage, const PictureWork &work)
{
    QList<IContent *> &selected = CBatch::m_BatchSelected;
    IContent *const current = std::exchange(CBatch::m_CurSelectedContent, nullptr);
    const bool isBatch = !current || (indexWidget() && selected.contains(current));
    if (!m_MainFrame->commands()->savePages()) // an edited picture has a page file then
        return;
    const QList<IContent *> pages = isBatch ? selected : QList {current};
    const auto hasPageFile = [](const IContent *page) {
        return isPageFile(getUrl(page).trimmed());
    };
    if (std::any_of(pages.cbegin(), pages.cend(), hasPageFile))
        showMessage(m_MainFrame, pageFileMessage);

    std::unique_ptr<CImageConverting> progress;
    if (pages.size() > 1)
        progress = std::make_unique<CImageConverting>(m_MainFrame);
    QSet<QString> done; // pages may share a file
    QStringList failed;
    bool isAsked = false;
    for (IContent *page : pages) {
        const QString file = FindFile(getUrl(page).trimmed());
        const bool isPicture = !file.isEmpty() && !hasPageFile(page) && !done.contains(file);
        const bool isReadable = isPicture && !PictureSize(file).isEmpty();
        if (isReadable && !std::exchange(isAsked, true) && !work.ask(file))
            break;
        if (selected.removeOne(page) && !isBatch)
            selected.append(page);
        if (progress && progress->m_Cancelled)
            break;
        if (isPicture)
            done.insert(file);
        if (isPicture && !(isReadable && changePicture(file, work, progress.get())))
            failed.append(file);
    }
    progress.reset();
    repaintIndexPages();
    m_MainFrame->updateThumbnails();
    m_MainFrame->setMenuToolBarState();
    if (!failed.isEmpty())
        showFileList(m_MainFrame, tr("These pictures could not be changed:"), failed);
}

bool CProcMenu::changePicture(const QString &file, const PictureWork &work,
                              CImageConverting *progress)
{
    QImage before;
    QImage after;
    const auto change = [&] {
        after = work.change(file);
        if (progress)
            after = ScaledPicture(after, CImageConverting::PictureSize);
    };
    if (progress) {
        const auto nothing = [] {};
        workBehindProgress([&] { before = ReadPicture(file, CImageConverting::PictureSize); },
                           nothing, nothing);
        if (!progress->isVisible())
            progress->showPictures(before, {});
        workBehindProgress(change, nothing, nothing);
    } else {
        workBehindBusyCursor(change);
    }
    if (after.isNull())
        return false;
    work.show(file);
    if (progress)
        progress->showPictures(before, after);
    return true;
}

void CProcMenu::Rotate(double angle)
{
    PictureTurn turn;
    turn.degrees = angle;
    QStringList unfitted;
    PictureWork work;
    work.ask = [&](const QString &file) {
        if (angle != AskForAngle)
            return true;
        const std::optional<PictureTurn> chosen = m_MainFrame->askPictureTurn(file);
        turn = chosen.value_or(PictureTurn());
        return !turn.isWhole();
    };
    work.change = [&](const QString &file) { return TurnPictureFile(file, turn); };
    work.show = [&](const QString &file) {
        unfitted += CpwFlp::FollowTurn(m_MainFrame->document()->flipdoc(), file, turn);
    };
    m_MainFrame->runCommand([&] {
        changePictures(tr("Flp page can not be rotated."), work);
        unfitted.removeDuplicates();
        if (!unfitted.isEmpty())
            showFileList(m_MainFrame, tr("These pages could not be fitted to the turned pictures:"),
                         unfitted);
    });
}

void CProcMenu::Left90()
{
    Rotate(270);
}

void CProcMenu::Right90()
{
    Rotate(90);
}

void CProcMenu::By180()
{
    Rotate(180);
}

void CProcMenu::OtherAngle()
{
    Rotate(AskForAngle);
}

void CProcMenu::SizeChange()
{
    PictureSizing sizing;
    PictureWork work;
    work.ask = [&](const QString &file) {
        CImageResize dialog(PictureSize(file), m_MainFrame);
        const bool isAccepted = dialog.exec() == QDialog::Accepted;
        sizing = dialog.sizing();
        return isAccepted;
    };
    work.change = [&](const QString &file) {
        return ResizePictureFile(file, sizing.sizeFor(PictureSize(file)), sizing.keepOriginal);
    };
    work.show = [&](const QString &file) {
        CpwFlp::RefreshPicture(m_MainFrame->document()->flipdoc(), file);
    };
    m_MainFrame->runCommand(
        [&] { changePictures(tr("The size of image in flp page can not be changed."), work); });
}

#include "viewer/window/flipview.h"

#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "flip/ccache.h"
#include "Kernel/files.h"
#include "platform/openfile.h"
#include "viewer/album/opf.h"
#include "viewer/files/cndutil.h"
#include "viewer/files/pathutil.h"
#include "viewer/files/util.h"
#include "viewer/pages/flipdoc.h"
#include "viewer/pages/htmlpage.h"
#include "viewer/settings/bookitems.h"
#include "viewer/window/infobox.h"

#include <QApplication>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QMouseEvent>
#include <QProcess>
#include <QToolTip>
#include <QWindow>

namespace
{

// A click on an album's page must not start a program from the disc. The types of files are those
// of the user's desktop, and each desktop's list is another one: names count as well.
bool startsProgram(const QString &path)
{
    if (!QFileInfo(path).isDir() // such as "smith.com"
        && TPathUtil::HasExtension(path,
                                   ".appimage.bat.cmd.com.cpl.desktop.exe.hta.jar.jnlp.js.jse.lnk"
                                   ".msi.msp.pif.ps1.scr.sh.vbe.vbs.wsf.wsh"))
        return true;
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path);
    for (const char *kind :
         {"application/x-executable", "application/x-sharedlib", "application/x-desktop",
          "application/x-ms-dos-executable", "application/x-msi", "application/x-java-archive",
          "application/x-java-jnlp-file"}) {
        if (type.inherits(QLatin1String(kind)))
            return true;
    }
    return false;
}

// False: no program takes it, or it must not be opened.
bool openOutside(const QString &url)
{
    const QString location = TPathUtil::IsUrl(url) ? url : FindFile(url);
    if (TPathUtil::HasExtension(location, ".opx.opf"))
        return QProcess::startDetached(QCoreApplication::applicationFilePath(), {location});
    if (TPathUtil::IsUrl(url) && (!TCNDUtil::IsEncrypted() || TPathUtil::IsOutsideBook(url)))
        return openUrl(TPathUtil::AddressOf(url));
    const QString copy = TUtil::GetDecryptedMediaFile(location); // tells what it really is
    return !startsProgram(copy) && openFile(copy);
}

const QString NewPage = QStringLiteral("flip_newpage"); // names of windows, in lower case

// Whether a link asks for a window that is not the book.
bool isOtherWindow(const QString &target)
{
    static const QStringList own {{}, "_self", "_parent", "_top", NewPage};
    return !own.contains(target.toLower());
}

bool isPage(const QString &location)
{
    return TPathUtil::IsPageFile(location) || TUtil::IsImageFile(location);
}

// No other program shows the album's own pages, or the pictures of an enciphered album. Nor does
// one get a readable copy of them.
bool isOnlyForBook(const QString &location)
{
    return !TPathUtil::IsOutsideBook(location)
        && (TPathUtil::HasExtension(location, ".flp")
            || (TCNDUtil::IsEncrypted() && isPage(location)));
}

} // namespace

TFlipView::TFlipView(QWidget *parent)
    : CCustomFlipview(parent)
{
    setAcceptDrops(false);
}

void TFlipView::SetDocument(TFlipDoc *document)
{
    m_flipDoc = document;
    SetOpf(document);
}

// Without its border the window is moved by what lies around the book.
void TFlipView::HandleMouseDown(QMouseEvent *event)
{
    const bool isBesideBook = !pageAt(event->position().toPoint());
    CCustomFlipview::HandleMouseDown(event);
    if (isBesideBook && event->button() == Qt::LeftButton && !TAttributeSet::GetWindowFrame())
        window()->windowHandle()->startSystemMove();
}

// Whoever gets a disc expects the arrow to the right to lead on; in the editor it moves the leaf.
void TFlipView::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key() == Qt::Key_Left ? Qt::Key_Right
        : event->key() == Qt::Key_Right          ? Qt::Key_Left
                                                 : event->key();
    QKeyEvent swapped(event->type(), key, event->modifiers(), event->text(), event->isAutoRepeat());
    CCustomFlipview::keyPressEvent(&swapped);
    event->setAccepted(swapped.isAccepted());
}

void TFlipView::GoToItem(const QString &id)
{
    if (const IContent *const content = m_flipDoc->contentOf(id))
        FlipToContent({}, content);
}

QString TFlipView::shownItem() const
{
    const QString id = m_flipDoc->idOf(GetFlipdoc()->GetContent(spread().right()));
    return id.isEmpty() ? m_flipDoc->idOf(GetFlipdoc()->GetContent(spread().left())) : id;
}

void TFlipView::FollowLink(const QString &url, const QString &target)
{
    QString location = FindFile(TPathUtil::NormalizePath(url));
    QString place;
    const qsizetype mark = location.lastIndexOf(u'#');
    const bool isFile = TPathUtil::IsUrl(location)
        ? TPathUtil::IsOutsideBook(location) || !TPathUtil::IsPageFile(location.left(mark))
        : QFileInfo::exists(location);
    if (mark > 0 && !isFile) {
        place = location.mid(mark + 1);
        location = FindFile(location.left(mark));
    }
    if (isOtherWindow(target) && !isOnlyForBook(location) && openOutside(location))
        return; // else the book does what it can
    int page = 0;
    const IContent *const content = GetFlipdoc()->GetContentByUrl(location, page);
    const bool isShown = content
        && (GetFlipdoc()->GetContent(spread().left()) == content
            || GetFlipdoc()->GetContent(spread().right()) == content);
    if (content && !(isShown && TUtil::IsMediaFile(location))) { // else its own sign was clicked
        flipToPlace(content, place);
        return;
    }
    if (TUtil::IsMediaFile(location)) {
        PlayMediaFile(location);
        return;
    }
    const bool wantsPage = target.toLower() == NewPage;
    TOpf *const package = m_flipDoc->package();
    if ((wantsPage || (isPage(location) && !TPathUtil::IsOutsideBook(location)))
        && TPathUtil::PathExists(location)) {
        const QString type = TUtil::GetMimeType(location);
        setSaveContent(m_flipDoc->contentOf(shownItem())); // the book stays open there
        const TContent *const added =
            package->InsertContent(location, {}, {}, type, shownItem(), false);
        if (const IContent *const page = m_flipDoc->contentOf(added->GetID())) {
            flipToPlace(page, place);
            return;
        }
        package->DeleteContent(added->GetID()); // no kind of page shows it
    }
    if (!openOutside(location))
        showMessage(this, tr("This link cannot be opened:") + u'\n' + location);
}

void TFlipView::flipToPlace(const IContent *content, const QString &place)
{
    m_linked = content;
    m_place = place;
    CPageWidget *left = nullptr;
    CPageWidget *right = nullptr;
    GetFaceWidgets(left, right);
    for (CPageWidget *const page : {left, right}) {
        if (auto *const webPage = qobject_cast<THtmlPage *>(page);
            webPage && page->Content() == content)
            webPage->showLinkedPlace();
    }
    FlipToContent({}, content);
}

QString TFlipView::TakePlace(const IContent *page)
{
    return page == m_linked ? std::exchange(m_place, {}) : QString();
}

// A sound that plays is ended; its own sign does no more. The book can be read while the file comes
// from a web server. Impatient clicks on a video do not end its way to the player.
void TFlipView::PlayMediaFile(const QString &location)
{
    if (m_gettingMedia.isRunning() && location == m_mediaLocation && TUtil::IsVideoFile(location))
        return;
    const bool isPlaying = m_gettingMedia.isRunning() || (m_sound && !m_sound->isFinished());
    EndMedia();
    if (std::exchange(m_mediaLocation, location) == location && isPlaying)
        return;
    QApplication::setOverrideCursor(Qt::BusyCursor);
    const auto file = std::make_shared<QString>();
    m_gettingMedia.start([=] { *file = TUtil::GetDecryptedMediaFile(location); },
                         [=, this] {
                             QApplication::restoreOverrideCursor();
                             playReadyFile(*file);
                         });
}

void TFlipView::EndMedia()
{
    if (m_gettingMedia.isRunning())
        QApplication::restoreOverrideCursor();
    m_gettingMedia.stop();
    m_sound.reset();
}

// Videos open in the user's player.
void TFlipView::playReadyFile(const QString &file)
{
    if (!QFileInfo(file).isFile()) {
        showMessage(this,
                    tr("The file %1 is not found.\nPlease verify the file is at the correct "
                       "location.")
                        .arg(m_mediaLocation));
        return;
    }
    if (TUtil::IsAudioFile(m_mediaLocation)) {
        m_sound = SoundPlayer::create();
        if (m_sound->open(file)) {
            m_sound->playFromStart();
            return;
        }
        m_sound.reset();
    }
    if (!openFile(file)) // also a sound that only another program can play, such as MIDI
        showMessage(this,
                    tr("No program on this computer can play the file %1.").arg(m_mediaLocation));
}

void TFlipView::ShowInformation(const QString &location)
{
    ShowPageInfo(location, window());
}

// A link out of the album says where it leads before it is followed.
void TFlipView::ShowStatus(const QString &link)
{
    QToolTip::showText(QCursor::pos(), TPathUtil::IsUrl(link) ? plainToolTip(link) : QString(),
                       this);
}

void TFlipView::OpenInPlace(const QString &url, const IContent *page)
{
    const bool isWebPage = TPathUtil::GetScheme(url).startsWith(QStringLiteral("http"));
    if (!TPathUtil::PathExists(url) || !(isWebPage || isPage(url))) {
        FollowLink(url, {}); // it is no page
        return;
    }
    const QString id = m_flipDoc->idOf(page);
    m_flipDoc->package()->ReplaceContent(id, url);
    ResetToContent({}, m_flipDoc->contentOf(id), 0);
}

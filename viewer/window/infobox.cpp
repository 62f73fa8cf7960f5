/*
 * Builds a modal box of captioned, read-only fields and fills it for a picture or a page file. The
 * constructor gives the fields the text "Not Available", and filling replaces it only where
 * something is known, so gaps need no handling of their own. The two free functions choose the
 * variant: the picture box needs a file on this computer, and anything else gets the shorter page
 * box. The box is a temporary object that lives while exec() waits for the user.
 */
#include "viewer/window/infobox.h"

#include "dialogs/forms.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"
#include "viewer/files/pathutil.h"

#include <QDateTime>
#include <QFileInfo>
#include <QFrame>
#include <QLineEdit>
#include <QLocale>
#include <QPushButton>

namespace
{

constexpr int RowHeight = 22;
constexpr QSize Caption(110, 20);

QString dateText(const QDateTime &date)
{
    // An invalid date gives an empty text, which set() ignores, so the field keeps "Not
    // Available".
    return QLocale().toString(date, QLocale::ShortFormat);
}

QString formatName(const QString &file)
{
    const std::pair<const char *, QString> names[] {
        {".jpg.jpeg", TInfoBox::tr("Jpeg File Interchange Format")},
        {".bmp", TInfoBox::tr("Windows BMP")},
        {".gif", TInfoBox::tr("CompuServe GIF")},
        {".png", TInfoBox::tr("Portable Network Graphics")},
        {".tif.tiff", TInfoBox::tr("Tagged Image File Format")},
        {".ico", TInfoBox::tr("Windows Icon")}};
    // Goes by the extension alone and does not look into the file; a picture with another
    // extension is "Unknown".
    for (const auto &[extensions, name] : names) {
        if (TPathUtil::HasExtension(file, extensions))
            return name;
    }
    return TInfoBox::tr("Unknown");
}

// An address has neither size nor date.
QFileInfo localFile(const QString &location)
{
    // An address gives an empty QFileInfo, for which isFile() is false; the callers rely on that
    // to tell the two apart.
    return QFileInfo(TPathUtil::IsUrl(location) ? QString() : FindFile(location));
}

} // namespace

TInfoBox::TInfoBox(QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Image File Information"));
    setFixedSize(503, 331);
    // addRow() puts its row on whatever Panel1 points to. The location row lies on the dialog
    // itself; from the second assignment on, the rows go to the raised panel.
    Panel1 = this;
    addRow("FileLocation", tr("File Location:"));
    auto *const panel = makeControl<QFrame>(this, "Panel1", {8, 36, 487, 254});
    panel->setFrameStyle(QFrame::Panel | QFrame::Raised);
    Panel1 = panel;
    addRow("FName", tr("File Name:"));
    addRow("FDisk", tr("File Size:"));
    addRow("FDate", tr("File Date:"));
    addRow("FFormat", tr("Image Format:"));
    addRow("FSize", tr("Image Size:"));
    addRow("FCamera", tr("Camera:"));
    addRow("FCaptureDate", tr("Capture Date:"));
    addRow("FMode", tr("Mode:"));
    // Eight rows lie above this line: 6 + 8 * 22 - 2 = 180, just over the ninth row, which begins
    // at 182.
    makeControl<QFrame>(panel, "Bevel1", {8, 6 + 8 * RowHeight - 2, 471, 2})
        ->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    addRow("FBits", tr("Bits Per Pixel:"));
    addRow("FMem", tr("Size in Mem:"));
    addRow("FComp", tr("Compression:"));
    auto *const ok = makeControl<QPushButton>(this, "btnOK", {414, 298, 80, 25}, tr("&OK"));
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    btnOK = ok;
}

// Each below the one before it.
void TInfoBox::addRow(const char *name, const QString &caption)
{
    // The fields already on the panel give the place, so the order of the calls is the order on
    // the screen. The third row of the panel finds two fields: 6 + 22 * 2 = 50.
    const int y = 6 + RowHeight * int(Panel1->findChildren<QLineEdit *>().size());
    const QByteArray captionName = QByteArray("Label") + name;
    makeLabel(Panel1, captionName, {{8, y}, Caption}, caption);
    auto *const field = makeControl<QLineEdit>(
        Panel1, name, {8 + Caption.width(), y, Panel1->width() - Caption.width() - 16, 20},
        tr("Not Available"));
    field->setReadOnly(true);
    field->setFrame(false);
    field->setFocusPolicy(Qt::NoFocus);
    QPalette colours = field->palette();
    // With the background of the window the field looks like plain text.
    colours.setColor(QPalette::Base, colours.color(QPalette::Window));
    field->setPalette(colours);
    m_fields.insert(name, field);
}

void TInfoBox::set(const char *name, const QString &text)
{
    if (text.isEmpty())
        return;
    // The name must be one that addRow() was given: for another one the hash would return a null
    // pointer. The cursor goes to the start so that a long text shows its beginning.
    m_fields[name]->setText(text);
    m_fields[name]->setCursorPosition(0);
}

void TInfoBox::setLocation(const QString &location)
{
    const QString path = TPathUtil::CanonicalizePath(location);
    set("FileLocation", TPathUtil::ExtractDir(path));
    set("FName", TPathUtil::ExtractName(path));
}

void TInfoBox::ShowPageInfo(const QString &location, const QString &size, const QString &date)
{
    setWindowTitle(tr("Page Information"));
    // The height from the top of the format row to the bottom of the last one: 245 - 72 = 173. The
    // panel, the button and the dialog all give up this much, so a box can be reduced only once.
    const int saved = m_fields["FComp"]->geometry().bottom() - m_fields["FFormat"]->y();
    for (const char *name :
         {"FFormat", "FSize", "FBits", "FMem", "FComp", "FCamera", "FCaptureDate", "FMode"}) {
        m_fields[name]->hide();
        Panel1->findChild<QLabel *>(QByteArray("Label") + name)->hide();
    }
    Panel1->findChild<QFrame *>("Bevel1")->hide();
    Panel1->resize(Panel1->width(), Panel1->height() - saved);
    btnOK->move(btnOK->x(), btnOK->y() - saved);
    setFixedHeight(height() - saved);
    setLocation(location);
    set("FDisk", size);
    set("FDate", date);
    exec();
}

void TInfoBox::ShowPictureInfo(const QString &location)
{
    setLocation(location);
    const QFileInfo file = localFile(location);
    const QString path = file.filePath();
    set("FDisk", TPathUtil::GetFileSizeText(path, true));
    set("FDate", dateText(file.lastModified()));
    set("FFormat", formatName(path));
    // Without a readable size the three fields that depend on it stay as they are. The memory is
    // counted in 64 bits, since 10000 x 10000 x 32 bits is already more than an int holds; 4000 x
    // 3000 at 24 bits gives 36000000 bytes.
    if (const QSize size = PictureSize(path); !size.isEmpty()) {
        const int bits = PictureDepth(path);
        set("FSize", QStringLiteral("%1 x %2").arg(size.width()).arg(size.height()));
        set("FBits", QString::number(bits));
        set("FMem", TPathUtil::SizeToText(true, qint64(size.width()) * size.height() * bits / 8));
    }
    set("FCamera", CameraName(path));
    set("FCaptureDate", dateText(PictureTakenTime(path)));
    exec();
}

void ShowPageInfo(const QString &location, QWidget *parent)
{
    const QFileInfo file = localFile(location);
    TInfoBox(parent).ShowPageInfo(
        location, file.isFile() ? TPathUtil::GetFileSizeText(file.filePath(), true) : QString(),
        file.isFile() ? dateText(file.lastModified()) : QString());
}

void ShowPictureInfo(const QString &location, QWidget *parent)
{
    // An address or a missing file has no picture data to read, so it gets the page box, where
    // size and date then remain "Not Available".
    if (localFile(location).isFile())
        TInfoBox(parent).ShowPictureInfo(location);
    else
        ShowPageInfo(location, parent);
}

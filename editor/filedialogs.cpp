/*
 * Builds three small dialogs of fixed size about one file: two that show its facts and one that
 * asks for a new name. The information dialogs fill their labels once in the constructor and have
 * nothing to do afterwards but close. The rename dialog leaves the file untouched: slotRename
 * checks the name and accepts, and the caller then reads newName and does the renaming. The folder
 * and extension are not part of that name.
 */
#include "editor/filedialogs.h"

#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QDateTime>
#include <QFileInfo>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

namespace
{

// A value with its caption on the left.
void addValue(QWidget *parent, const char *name, const QRect &place, const char *captionName,
              const QRect &captionPlace, const QString &caption, const QString &value)
{
    makeLabel(parent, captionName, captionPlace, caption)
        ->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setFittedText(makeLabel(parent, name, place), value);
}

QString sizeText(const QFileInfo &file)
{
    // The size is converted before the division to keep the tenths: 1536 bytes give "1.5k", where
    // whole numbers would give 1. A file that does not exist has size 0 and shows "0.0k".
    return QString::number(double(file.size()) / 1024, 'f', 1) + 'k';
}

QString dateText(const QFileInfo &file)
{
    // The parts have no leading zeros, so five past four in the afternoon reads "4:5:0 pm". A file
    // without a valid time gives an empty text.
    return file.lastModified().toString("M/d/yyyy h:m:s ap");
}

} // namespace

QString frmImageFileInfo::GetImageFormatString(const QString &extension)
{
    // Only the extension is judged, not the content of the file, and its case does not matter. An
    // unlisted extension gives an empty text.
    const QString lower = extension.toLower();
    return lower == u"bmp" ? tr("Windows Bitmap File Format")
        : lower == u"jpg"  ? tr("Jpeg File Interchange Format")
        : lower == u"jpeg" ? tr("Jpeg Tag Image File Format")
        : lower == u"gif"  ? tr("CompuServe GIF File Format")
        : lower == u"png"  ? tr("Portable Network Graphics File Format")
                           : QString();
}

frmImageFileInfo::frmImageFileInfo(const QString &path, QWidget *parent)
    : QDialog(parent)
{
    setObjectName("frmImageFileInfo");
    setWindowTitle(tr("Image File Information"));
    const QFileInfo file(path);
    addValue(this, "lblFileLocation", {120, 0, 403, 31}, "TextLabel1", {18, 0, 92, 31},
             tr("File Location:"), file.absolutePath());
    auto *const group = makeControl<QGroupBox>(this, "GroupBox13", {8, 35, 523, 190});
    const auto add = [group](const char *name, const QRect &place, const char *captionName,
                             const QString &caption, const QString &value) {
        // The caption's place follows from that of the value: it starts 104 to the left and is 92
        // wide, which leaves a gap of 12. A value at x = 112 has its caption from 8 to 100, one at
        // 322 from 218 to 310.
        addValue(group, name, place, captionName, {place.x() - 104, place.y(), 92, 21}, caption,
                 value);
    };
    // Each side is raised to at least 0, so a picture of unknown size is shown as "0x0" instead of
    // "-1x-1".
    const QSize size = PictureSize(path).expandedTo({0, 0}); // unknown: -1
    const QString unknown = tr("Not Available");
    add("lblFileName", {112, 5, 400, 21}, "TextLabel9", tr("File Name:"), file.fileName());
    add("lblFileSize", {112, 27, 300, 21}, "TextLabel10", tr("File Size:"), sizeText(file));
    add("lblFileDate", {112, 49, 300, 21}, "TextLabel11", tr("File Date:"), dateText(file));
    add("lblImageFormat", {112, 71, 300, 21}, "TextLabel12", tr("Image Format:"),
        GetImageFormatString(file.suffix()));
    add("lblImageSize", {112, 93, 300, 21}, "TextLabel13", tr("Image Size:"),
        QStringLiteral("%1x%2").arg(size.width()).arg(size.height()));
    add("lblBits", {112, 117, 100, 21}, "TextLabel16", tr("Bits Per Pixel:"),
        QString::number(PictureDepth(path)));
    add("lblSizeInMem", {112, 139, 100, 21}, "lblmem", tr("Size in Mem:"), unknown);
    add("lblCompression", {112, 161, 100, 21}, "TextLabel17", tr("Compression:"), unknown);
    add("lblCamera", {322, 120, 100, 21}, "TextLabel16_2", tr("Camera:"), unknown);
    add("lblCaptureDate", {322, 142, 100, 21}, "TextLabel15_2", tr("Capture Date:"), unknown);
    add("lblMode", {322, 164, 100, 21}, "TextLabel17_2", tr("Mode:"), unknown);
    auto *const ok = makeControl<QPushButton>(this, "btnOk", {410, 227, 90, 35}, tr("&Ok"));
    ok->setDefault(true);
    // The button only accepts; there is no input to check or to hand back.
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    setFixedSize(538, 266);
}

// The path is used for file facts alone and no picture is read, so this dialog suits files of any
// kind.
frmPageInformation::frmPageInformation(const QString &path, QWidget *parent)
    : QDialog(parent)
{
    setObjectName("frmPageInformation");
    setWindowTitle(tr("Page Information"));
    const QFileInfo file(path);
    addValue(this, "lblTextLocation", {130, 0, 361, 31}, "TextLabel1", {38, 0, 82, 31},
             tr("File Location:"), file.absolutePath());
    auto *const group = makeControl<QGroupBox>(this, "GroupBox22", {10, 40, 481, 71});
    addValue(group, "lblFileName", {110, 5, 351, 20}, "TextLabel4", {30, 5, 70, 20},
             tr("File Name:"), file.fileName());
    addValue(group, "lblFileSize", {110, 25, 351, 20}, "TextLabel5", {30, 25, 70, 20},
             tr("File Size:"), sizeText(file));
    addValue(group, "lblFileDate", {110, 45, 351, 20}, "TextLabel6", {30, 45, 70, 20},
             tr("File Date:"), dateText(file));
    auto *const ok = makeControl<QPushButton>(this, "btnOk", {400, 117, 90, 35}, tr("OK"));
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    setFixedSize(500, 156);
}

// The path is kept because slotRename needs the folder, the extension and the old name again when
// the button is pressed.
frmRename::frmRename(const QString &path, QWidget *parent)
    : QDialog(parent)
    , m_path(path)
{
    setObjectName("frmRename");
    setWindowTitle(tr("Select a new name"));
    const QFileInfo file(path);
    auto *const group = makeControl<QGroupBox>(this, "GroupBox2", {10, 10, 170, 140});
    auto *const preview = makeLabel(group, "picReview", {2, 2, 166, 136}, tr("(none)"));
    preview->setAlignment(Qt::AlignCenter);
    // The extension decides whether a preview is tried at all; other files keep the text "(none)".
    if (QStringList {"bmp", "jpg", "jpeg", "png", "gif"}.contains(file.suffix().toLower())) {
        // The size is fitted into the label's 166 by 136 with its proportions kept: 1000 by 500
        // becomes 166 by 83. The picture is then read for that size and not for its full one.
        const QSize size = PictureSize(path).scaled(preview->size(), Qt::KeepAspectRatio);
        // A picture that cannot be read leaves the text in place, so the label is not blank.
        if (const QImage picture = ReadPicture(path, size); !picture.isNull())
            preview->setPixmap(QPixmap::fromImage(picture));
    }

    const auto addCaption = [this](const char *name, int y, const QString &text) {
        makeLabel(this, name, {184, y, 86, 21}, text, 11);
    };
    addCaption("TextLabel6", 20, tr("Folder:"));
    setFittedText(makeLabel(this, "lblFolder", {270, 20, 170, 21}), file.absolutePath());
    addCaption("TextLabel7", 50, tr("Old file name:"));
    setFittedText(makeLabel(this, "lblOldFile", {270, 50, 170, 21}), file.fileName());
    addCaption("TextLabel8", 80, tr("New file name:"));
    // The name goes up to the last dot: "trip.old.jpg" offers "trip.old" for editing, and ".jpg"
    // stands beside it as a fixed label.
    txtNewFile =
        makeControl<QLineEdit>(this, "txtNewFile", {270, 80, 140, 21}, file.completeBaseName());
    // With everything selected, typing replaces the old name at once.
    txtNewFile->selectAll();
    makeLabel(this, "lblExt", {415, 80, 35, 21}, '.' + file.suffix());

    auto *const rename =
        makeControl<QPushButton>(this, "btnRename", {240, 117, 100, 35}, tr("&Rename"));
    rename->setDefault(true);
    auto *const cancel =
        makeControl<QPushButton>(this, "btnCancel", {340, 117, 100, 35}, tr("&Cancel"));
    connect(rename, &QPushButton::clicked, this, &frmRename::slotRename);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(460, 159);
    txtNewFile->setFocus();
}

QString frmRename::newName() const
{
    // The text is returned exactly as typed, without folder or extension; the caller has to add
    // both.
    return txtNewFile->text();
}

void frmRename::refuse(const QString &message)
{
    // The dialog stays open, since nothing here accepts it, and the focus goes back to the name
    // for another try.
    showMessage(this, message);
    txtNewFile->setFocus();
}

void frmRename::slotRename()
{
    const QFileInfo file(m_path);
    const QString name = newName();
    // The new name is joined with the old folder and extension, as the renamed file would be. The
    // result matters only for the last test below, so an empty name does no harm here.
    const QString present = FindFile(file.absolutePath() + '/' + name + '.' + file.suffix());
    // The tests run from the simplest to the search result, and the first that fails ends the
    // attempt. Comparing with the old name heeds case, so "photo" to "Photo" passes. If the path
    // found then turns out to be the very file being renamed, it is not taken for a conflict,
    // which keeps such a change possible.
    if (name.isEmpty())
        refuse(tr("Please enter a file name."));
    else if (name == file.completeBaseName())
        refuse(tr("Please enter a different file name."));
    else if (!CUtil::CheckLegalFilename(this, name))
        txtNewFile->setFocus();
    else if (QFileInfo::exists(present) && !isSameFile(present, m_path))
        refuse(tr("There is already a file named '%1' in this folder.")
                   .arg(QFileInfo(present).fileName()));
    else
        accept();
}

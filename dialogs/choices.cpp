/*
 * Asks the user for a picture, sound files or a colour in a modal dialog. Cancelling gives an
 * empty path, an empty list or no colour.
 */
#include "dialogs/choices.h"

#include <QColorDialog>
#include <QFileDialog>
#include <QStandardPaths>

namespace
{

QString soundFilter()
{
    // Both cases are listed because some platforms match the patterns case-sensitively.
    return QFileDialog::tr("Audio Files (*.mid *.MID *.wav *.WAV *.mp3 *.MP3)");
}

QString musicFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    return QDir(folder).exists() ? folder : QDir::homePath();
}

} // namespace

QString choosePicture(QWidget *parent, const QString &folder, const QString &caption)
{
    return QFileDialog::getOpenFileName(
        parent, caption, folder,
        QFileDialog::tr("Images (*.png *.PNG *.xpm *.XPM *.jpg *.JPG *.bmp *.BMP)"));
}

QString chooseSoundFile(QWidget *parent)
{
    return QFileDialog::getOpenFileName(parent, {}, musicFolder(), soundFilter());
}

QStringList chooseSoundFiles(QWidget *parent)
{
    return QFileDialog::getOpenFileNames(parent, {}, musicFolder(), soundFilter());
}

std::optional<QRgb> chooseColour(QWidget *parent, QRgb present)
{
    // QColor(QRgb) ignores alpha, so the dialog starts with an opaque colour.
    const QColor colour = QColorDialog::getColor(QColor(present), parent);
    // A cancelled dialog returns an invalid colour.
    return colour.isValid() ? std::optional(colour.rgb()) : std::nullopt;
}

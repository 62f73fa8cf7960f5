#include "cdbuilder/launcher/albumcd.h"

#include "cdbuilder/format/cinifile.h"
#include "dialogs/messages.h"
#include "Kernel/files.h"
#include "Kernel/pictures.h"

#include <QDialog>
#include <QFileInfo>
#include <QInputDialog>
#include <QPainter>
#include <QScreen>
#include <QSettings>
#include <QTimer>

namespace cdbuilder
{

namespace
{

// A picture in the middle of the screen, for some seconds or until it is clicked.
class Splash final : public QDialog
{
public:
    Splash(const QImage &picture, int seconds)
        : QDialog(nullptr, Qt::SplashScreen)
        , m_picture(picture)
    {
        setObjectName("Splash");
        setFixedSize(picture.size());
        move(screen()->geometry().center() - rect().center());
        QTimer::singleShot(seconds * 1000, this, &QDialog::accept);
    }

protected:
    void paintEvent(QPaintEvent *) override { QPainter(this).drawImage(0, 0, m_picture); }
    void mousePressEvent(QMouseEvent *) override { accept(); }

private:
    QImage m_picture;
};

void showSplash(const QString &file, int seconds)
{
    const QSize room = QGuiApplication::primaryScreen()->availableSize();
    const QImage picture = ReadPicture(file, fittedSize(PictureSize(file), room));
    if (!picture.isNull() && seconds > 0)
        Splash(picture, seconds).exec();
}

QSettings userSettings()
{
    return {QSettings::IniFormat, QSettings::UserScope, "LorvanePro", "LorvaneCD"};
}

QString firstPlayKey(const CCDInfo &cd)
{
    return "FirstPlay/" + cd.m_strGuid;
}

bool hasExpired(const CCDInfo &cd)
{
    const QDate today = QDate::currentDate();
    if (cd.m_nExpiryType == 1)
        return today > cd.m_dateExpiry;
    if (cd.m_nExpiryType != 2)
        return false;
    QSettings settings = userSettings();
    const QString key = firstPlayKey(cd);
    const QDate firstPlay = QDate::fromString(settings.value(key).toString(), Qt::ISODate);
    // The clock was wrong at a play before the CD was made. A day is for the time zones.
    if (firstPlay.isValid() && firstPlay.addDays(1) >= cd.m_dateSaved)
        return firstPlay.daysTo(today) >= cd.m_nExpiryDays;
    settings.setValue(key, today.toString(Qt::ISODate));
    return false;
}

// They come along when a text is pasted.
QString withoutLineEnds(QString text)
{
    return text.remove(u'\r').remove(u'\n');
}

bool askPassword(const QString &password)
{
    for (;;) {
        bool isGiven = false;
        const QString text = QInputDialog::getText(
            nullptr, QObject::tr("Album CD"), QObject::tr("Please enter the password of this CD:"),
            QLineEdit::Password, {}, &isGiven);
        if (!isGiven)
            return false;
        if (withoutLineEnds(text) == withoutLineEnds(password))
            return true;
        showWarning(nullptr, QObject::tr("This is not the password."), QObject::tr("Album CD"));
    }
}

} // namespace

std::optional<AlbumCd> ReadAlbumCd(const QString &projectFile)
{
    const CIniFile ini(FindFile(projectFile));
    if (!ini.FileExisted() || !ini.isReadable())
        return std::nullopt;
    AlbumCd cd;
    cd.folder = QFileInfo(projectFile).absolutePath() + '/';
    for (CCDAlbum &album : ReadAlbumList(ini)) {
        if (album.GetAlbumOption(FindFile(cd.albumPath(album))))
            cd.albums.push_back(std::move(album));
    }
    cd.settings.GetShelfInfo(ini);
    // The owner's key is not known here, but each album names its owner.
    QStringList keys;
    for (const CCDAlbum &album : cd.albums)
        keys += album.key();
    if (!keys.isEmpty() && !cd.settings.m_CDInfo.GetCDInfo(ini, keys))
        return std::nullopt;
    return cd;
}

bool AdmitToAlbumCd(const AlbumCd &cd, const QString &splashPicture)
{
    if (cd.settings.m_bSplashScreen)
        showSplash(splashPicture, cd.settings.m_nSplashInterval);
    const CCDInfo &info = cd.settings.m_CDInfo;
    if (hasExpired(info)) {
        showMessage(nullptr, QObject::tr("This album CD has expired."), QObject::tr("Album CD"));
        return false;
    }
    return !info.m_bPassword || askPassword(info.m_strPassword);
}

void ForgetFirstPlay(const CCDInfo &cd)
{
    if (!cd.m_strGuid.isEmpty()) // that would be all CDs
        userSettings().remove(firstPlayKey(cd));
}

} // namespace cdbuilder

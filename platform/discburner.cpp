#include "platform/discburner.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStandardPaths>

#include <fcntl.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>

namespace
{

const QString Program = QStringLiteral("xorriso");

// The answer of a drive, -1 when it cannot be asked.
int askDrive(const QString &device, unsigned long request)
{
    const int file = open(QFile::encodeName(device).constData(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0)
        return -1;
    const int answer = ioctl(file, request, 0);
    close(file);
    return answer;
}

bool isImage(const QString &device)
{
    return device.startsWith(QLatin1StringView("stdio:"));
}

// By the path that leads to a drive through the computer's buses.
QString interfaceOf(const QString &path)
{
    for (const auto &[part, name] :
         {std::pair {"/usb", "USB"}, {"/ata", "ATAPI"}, {"/fw", "FireWire"}, {"/host", "SCSI"}}) {
        if (path.contains(QLatin1StringView(part)))
            return QString::fromLatin1(name);
    }
    return QStringLiteral("unknown interface");
}

QString discName(QString label)
{
    constexpr int LongestName = 32;
    for (QChar &letter : label) {
        // The disc is found under this name, and the viewer takes both slashes for separators.
        if (letter < u' ' || letter > u'~' || letter == u'/' || letter == u'\\')
            letter = u'_';
    }
    return label.isEmpty() ? QStringLiteral("LorvaneCD") : label.left(LongestName);
}

// With other settings names with umlauts would be lost.
void useUtf8(QProcess &process)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(QStringLiteral("LC_ALL"), QStringLiteral("C.UTF-8"));
    process.setProcessEnvironment(environment);
}

} // namespace

bool canBurnDiscs()
{
    return !QStandardPaths::findExecutable(Program).isEmpty();
}

QList<DiscDrive> discDrives()
{
    QList<DiscDrive> drives;
    const QDir devices(QStringLiteral("/sys/class/block"));
    for (const QString &name : devices.entryList({QStringLiteral("sr*")})) {
        const QString device = QStringLiteral("/dev/") + name;
        const int abilities = askDrive(device, CDROM_GET_CAPABILITY);
        if (abilities < 0 || !(abilities & CDC_CD_R))
            continue;
        const QString folder = QFileInfo(devices.filePath(name + "/device")).canonicalFilePath();
        const auto text = [&folder](const char *entry) {
            QFile file(folder + u'/' + QLatin1StringView(entry));
            return file.open(QIODevice::ReadOnly) ? QString::fromLatin1(file.readAll()).trimmed()
                                                  : QString();
        };
        drives.append({device,
                       DiscBurner::tr("%1 %2 via %3")
                           .arg(text("vendor"), text("model"), interfaceOf(folder))});
    }
    return drives;
}

void openTray(const QString &device)
{
    askDrive(device, CDROMEJECT);
}

bool isDiscPresent(const QString &device)
{
    return isImage(device) || askDrive(device, CDROM_DRIVE_STATUS) == CDS_DISC_OK;
}

bool isDiscBlank(const QString &device)
{
    QProcess process;
    useUtf8(process);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(Program, {"-no_rc", "-outdev", device, "-toc"});
    process.waitForFinished(-1);
    return process.readAll().contains("Media status : is blank");
}

DiscBurner::DiscBurner(QObject *parent)
    : QObject(parent)
{
    useUtf8(m_process);
    m_process.setProcessChannelMode(QProcess::MergedChannels);
    connect(&m_process, &QProcess::readyRead, this, &DiscBurner::readMessages);
    connect(&m_process, &QProcess::finished, this, [this](int code, QProcess::ExitStatus status) {
        emit finished(status == QProcess::NormalExit && code == 0);
    });
    connect(&m_process, &QProcess::errorOccurred, this, [this](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            emit finished(false);
    });
}

void DiscBurner::start(const QString &device, const QString &folder, const QString &label)
{
    // close: many drives cannot read a disc on which more could be written.
    QStringList arguments =
        QStringLiteral("-no_rc -pkt_output on -abort_on FAILURE -close on -rockridge on -joliet on "
                       "-hfsplus on -not_leaf .*")
            .split(u' ');
    arguments += {"-outdev", device, "-volid", discName(label), "-map", folder, "/"};
    // Everybody may read it, whatever the folder's rights are.
    arguments += {"-find", "/", "-exec", "mkisofs_r", "--"};
    // In a folder on a USB stick no file is marked as a program.
    for (const char *program : {"Soreth.app", "LorvaneCD"})
        arguments += {"-find", "/", "-type", "f", "-name", program, "-exec", "chmod", "a+x", "--"};
    // The viewer reads all page files before it shows an album. Side by side they take one jump of
    // the drive, between the pictures one each.
    arguments +=
        {"-find", "/", "-name", "*.[Ff][Ll][Pp]", "-exec", "sort_weight", "1", "--", "-commit"};
    m_process.start(Program, arguments);
}

// Never kill it: the drive would stay locked.
void DiscBurner::stop()
{
    m_process.terminate();
}

void DiscBurner::readMessages()
{
    static const QRegularExpression progress(QStringLiteral("Writing: +\\d+s +(\\d+)"));
    static const QRegularExpression tooMuch(
        QStringLiteral("Image size (\\d+)s exceeds free space on media (\\d+)s"));
    constexpr int SectorsPerMegabyte = 512;
    while (m_process.canReadLine()) {
        const QString line = QString::fromUtf8(m_process.readLine());
        if (const auto found = progress.match(line); found.hasMatch())
            emit writing(found.captured(1).toInt());
        if (const auto found = tooMuch.match(line); found.hasMatch())
            m_problem = tr("The files need %1 MB, but the disc has room for %2 MB.")
                            .arg(found.captured(1).toInt() / SectorsPerMegabyte + 1)
                            .arg(found.captured(2).toInt() / SectorsPerMegabyte);
    }
}

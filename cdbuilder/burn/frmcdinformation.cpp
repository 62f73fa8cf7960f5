#include "cdbuilder/burn/frmcdinformation.h"

#include "dialogs/forms.h"
#include "platform/discburner.h"
#include "System/pictures.h"

#include <QCheckBox>
#include <QDir>
#include <QDirIterator>
#include <QPushButton>
#include <QStyle>
#include <QTreeWidget>

namespace cdbuilder
{

namespace
{

qint64 sizeBelow(const QString &folder)
{
    qint64 total = 0;
    QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        total += files.fileInfo().size();
    }
    return total;
}

} // namespace

frmCDInformation::frmCDInformation(QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Burn CD Information"));
    setFixedSize(445, 272);
    makeLabel(this, "textLabel5", {20, 10, 391, 21},
              tr("The burned folders/files below can be found in"));
    textLabel6 = makeLabel(this, "textLabel6", {20, 40, 401, 21});
    lstDirectory = makeControl<QTreeWidget>(this, "lstDirectory", {20, 70, 401, 115});
    lstDirectory->setRootIsDecorated(false);
    lstDirectory->setHeaderLabels({tr("Name"), tr("Size"), tr("Type")});
    chkBurnCD = makeControl<QCheckBox>(this, "chkBurnCD", {30, 195, 220, 21},
                                       tr("Burn CD with other software"));
    btnBurn = makeControl<QPushButton>(this, "btnBurn", {221, 225, 80, 33}, tr("Burn"));
    btnBurn->setDefault(true);
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {320, 225, 80, 33}, tr("Cancel"));
    connect(btnBurn, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(chkBurnCD, &QCheckBox::toggled, this, &frmCDInformation::slotOtherSoftware);
}

void frmCDInformation::Initialize()
{
    setFittedText(textLabel6, cdFolder);
    const QPixmap application = BuiltInPicture("Application");
    const struct {
        const char *ending;
        QString type;
        QIcon icon;
    } kinds[] = {
        {".exe", tr("PC Application"), application},
        {".app", tr("Mac Application"), application},
        {".inf", tr("Setup Information"), style()->standardIcon(QStyle::SP_FileIcon)},
        {"", tr("File Folder"), style()->standardIcon(QStyle::SP_DirIcon)},
    };
    for (const QFileInfo &entry :
         QDir(cdFolder).entryInfoList(QDir::Dirs | QDir::Files | QDir::NoDotAndDotDot)) {
        const QString name = entry.fileName();
        const auto kind = std::find_if(std::begin(kinds), std::end(kinds), [&](const auto &one) {
            return name.endsWith(QLatin1StringView(one.ending), Qt::CaseInsensitive);
        });
        auto *row = new QTreeWidgetItem(lstDirectory,
                                        {name, getFileSizeString(entry.filePath()), kind->type});
        row->setIcon(0, kind->icon);
    }
    for (int column = 0; column < lstDirectory->columnCount(); ++column)
        lstDirectory->setColumnWidth(column, lstDirectory->width() / 3 - 1);
    if (!canBurnDiscs()) {
        chkBurnCD->setChecked(true);
        chkBurnCD->hide();
    }
}

QString frmCDInformation::getFileSizeString(const QString &path)
{
    constexpr qint64 Kilobyte = 1024;
    constexpr qint64 Megabyte = 1024 * Kilobyte;
    const QFileInfo file(path);
    const qint64 size = file.isDir() ? sizeBelow(path) : file.size();
    if (size < Kilobyte)
        return QStringLiteral("%1B").arg(size);
    if (size <= Megabyte)
        return QStringLiteral("%1KB").arg(size / Kilobyte);
    return QStringLiteral("%1MB").arg(double(size) / Megabyte, 0, 'f', 2);
}

void frmCDInformation::slotOtherSoftware(bool on)
{
    btnBurn->setText(on ? tr("OK") : tr("Burn"));
}

} // namespace cdbuilder

#include "Kernel/cusdef.h"

#include "Kernel/files.h"

#include <QComboBox>
#include <QFileDialog>
#include <QFileInfo>
#include <QLabel>

namespace
{

// With one format there is nothing to choose.
void hideFormats(const QFileDialog &dialog)
{
    if (auto *choice = dialog.findChild<QComboBox *>(QStringLiteral("fileTypeCombo")))
        choice->hide();
    if (auto *label = dialog.findChild<QLabel *>(QStringLiteral("fileTypeLabel")))
        label->hide();
}

} // namespace

QString macGetSaveFileName(const QString &start, const QString &filter, QWidget *parent,
                           const QString &caption, int &index)
{
    static QString lastFolder = DocumentsFolder();

    QFileDialog dialog(parent, caption, lastFolder);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::DontConfirmOverwrite
                      | QFileDialog::HideNameFilterDetails);
    const QStringList formats = filter.split(QStringLiteral(";;"), Qt::SkipEmptyParts);
    if (!formats.isEmpty()) {
        dialog.setNameFilters(formats);
        dialog.selectNameFilter(formats.last());
    }
    if (formats.size() < 2)
        hideFormats(dialog);

    int selected = -1;
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog,
                     [&] { selected = int(formats.indexOf(dialog.selectedNameFilter())); });
    if (!start.isEmpty())
        dialog.selectFile(start);
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    index = selected;
    const QString path = dialog.selectedFiles().constFirst();
    lastFolder = QFileInfo(path).absolutePath();
    return path;
}

#include "Kernel/cusdef.h"

#include <QFileDialog>

QString macGetSaveFileName(const QString &start, const QString &filter, QWidget *parent,
                           const QString &caption, int &index)
{
    QFileDialog dialog(parent, caption);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::DontConfirmOverwrite);
    const QStringList formats = filter.split(QStringLiteral(";;"), Qt::SkipEmptyParts);
    if (!formats.isEmpty()) {
        dialog.setNameFilters(formats);
        dialog.selectNameFilter(formats.last());
    }
    int selected = -1;
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog,
                     [&](const QString &format) { selected = int(formats.indexOf(format)); });
    if (!start.isEmpty())
        dialog.selectFile(start);
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    index = selected;
    return dialog.selectedFiles().constFirst();
}

#include "dialogs/cusdef.h"

#include "Kernel/files.h"

#include <QComboBox>
#include <QFileDialog>
#include <QFileInfo>
#include <QLabel>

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

    int selected = -1;
    // Qt names the choice in its own dialog so. With one format there is nothing to choose.
    auto *const choice = dialog.findChild<QComboBox *>(QStringLiteral("fileTypeCombo"));
    auto *const label = dialog.findChild<QLabel *>(QStringLiteral("fileTypeLabel"));
    choice->setVisible(formats.size() > 1);
    label->setVisible(formats.size() > 1);
    // Qt would write the format's extension over the end of a name such as "St. Gilgen".
    QObject::disconnect(choice, &QComboBox::activated, &dialog, nullptr);
    QObject::connect(choice, &QComboBox::activated, &dialog,
                     [&](int format) { selected = format; });

    if (!start.isEmpty())
        dialog.selectFile(start);
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    index = selected;
    const QString path = dialog.selectedFiles().constFirst();
    lastFolder = QFileInfo(path).absolutePath();
    return path;
}

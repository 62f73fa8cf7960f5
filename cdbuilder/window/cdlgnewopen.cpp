/*
 * Asks at the start whether to make a new album CD or open one, and holds the two file dialogs for
 * that. The free functions also serve the main window's menu, so both ways ask alike. The dialog
 * itself creates and opens nothing: it keeps the choice in m_isNew and m_path for the caller to
 * read once it was accepted.
 */
#include "cdbuilder/window/cdlgnewopen.h"

#include "dialogs/forms.h"
#include "Kernel/files.h"
#include "Kernel/programsettings.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QPushButton>

namespace cdbuilder
{

QString chooseCdFolder(QWidget *parent)
{
    return QFileDialog::getExistingDirectory(parent, CDlgNewOpen::tr("Create a new CD"),
                                             QDir::homePath());
}

QString chooseCdProject(QWidget *parent)
{
    const QStringList projects = ProgramSettings().value(RecentCdProjectsKey).toStringList();
    const QString last = projects.isEmpty() ? QString() : projects.last();
    // The newest project is the last in the list. Given an existing file, Qt starts in its folder
    // with the file selected; if it is gone or the list is empty, the home folder is used.
    return QFileDialog::getOpenFileName(parent, CDlgNewOpen::tr("Choose a file to open"),
                                        QFileInfo::exists(last) ? last : QDir::homePath(),
                                        CDlgNewOpen::tr("Cindral File") + " (*.mcd)");
}

CDlgNewOpen::CDlgNewOpen(QWidget *parent)
    : QDialog(parent)
{
    setWindowTitle(tr("Create or Open an Album CD "));
    setFixedSize(380, 220);
    const QPixmap logo(AppFolder() + "/res/CDLogo.jpg");
    // Comes before the buttons, since later siblings lie on top: the label reaches to x 290, and
    // the buttons begin at 260.
    makeControl<QLabel>(this, "pixmapLabel1", {10, 2, 280, 220})->setPixmap(logo);
    // A picture that could not be loaded has width 0, and there would be no pixel at -1 to read.
    // Otherwise the top right pixel gives the colour.
    if (!logo.isNull()) { // the ground of the picture goes on under the buttons
        QPalette colours = palette();
        colours.setColor(QPalette::Window, logo.toImage().pixelColor(logo.width() - 1, 0));
        setPalette(colours);
    }

    const auto addButton = [this](const char *name, int y, const QString &text, const QString &tip,
                                  auto slot) {
        auto *button = makeControl<QPushButton>(this, name, {260, y, 105, 35}, text);
        button->setToolTip(tip);
        connect(button, &QPushButton::clicked, this, slot);
    };
    addButton("pushButtonNew", 30, tr("New"), tr("Create a new Album CD"),
              &CDlgNewOpen::pushButtonNew_clicked);
    addButton("pushButtonOnpe", 80, tr("Open"), tr("Open an existed Album CD"),
              &CDlgNewOpen::pushButtonOnpe_clicked);
    addButton("pushButtonExit", 130, tr("Exit"), tr("Exit the Cindral"), &QDialog::reject);
}

void CDlgNewOpen::pushButtonNew_clicked()
{
    const QString folder = chooseCdFolder(this);
    // A cancelled file dialog leads back to this one, with the earlier choice untouched.
    if (folder.isEmpty())
        return;
    m_isNew = true;
    m_path = folder;
    accept();
}

void CDlgNewOpen::pushButtonOnpe_clicked()
{
    const QString project = chooseCdProject(this);
    if (project.isEmpty())
        return;
    m_isNew = false;
    // Both members are set before accept(), as the caller reads them as soon as exec() returns.
    m_path = project;
    accept();
}

} // namespace cdbuilder

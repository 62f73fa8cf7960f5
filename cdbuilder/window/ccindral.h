#pragma once

#include "cdbuilder/project/cimplcindral.h"

#include <QMainWindow>

class PictureButton;
class QAction;
class QCheckBox;
class QPushButton;
struct CdLaunch;

namespace cdbuilder
{

class CMainImpl;

// The CD builder's main window: it makes, opens and burns CD projects.
class CCindral final : public QMainWindow
{
    Q_OBJECT
public:
    CCindral();

    // Asks what to do, until a project is open or the user leaves the program.
    void Initialize();

    // Carries out what the album editor asks for. False when nothing is left for the user to do
    // here.
    bool ProcessParameters(const CdLaunch &launch);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void fileNew();
    void fileOpen();
    void actionBurntoCD();
    void helpContents();
    void helpMoreOption();
    void helpAbout();
    void slotOtherSoftware(bool on);
    void EnableToolBar(bool isAlbumSelected);

    void addMenus();
    void addRecentProjects(QMenu *menu);
    void addToolButtons();

    bool NewCindral(const QString &folder);
    bool OpenCindral(const QString &projectFile);
    void runWizard(const QString &album); // for a CD with one album, up to the burning

    CImplCindral m_shelf {this};
    CMainImpl *m_panel;
    QCheckBox *checkBox1;
    QPushButton *pushButton3;
    PictureButton *m_AOption;
    QAction *editDeleteAction;
    QAction *editOptionAction;
};

} // namespace cdbuilder

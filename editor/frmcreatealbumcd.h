#pragma once

#include "Kernel/cdlaunchtext.h"

#include <QDialog>

#include <memory>
#include <optional>

namespace Ui
{
class frmCreateAlbumCD;
}

// Asks what the CD builder shall do with the open album: begin a new album CD or go on with one.
class frmCreateAlbumCD final : public QDialog
{
    Q_OBJECT
public:
    frmCreateAlbumCD(QWidget *parent, bool hasAlbum);
    ~frmCreateAlbumCD() override;

    struct Choice {
        CdMode mode;
        QString path; // of the CD project, or of the folder for a new CD
    };
    // Nothing when the user has closed the dialog. The choices come back the next time.
    std::optional<Choice> CNDLanuch();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void Initialize();
    void SetDefault(const QStringList &projects);
    void addProject(const QString &path);
    void layOut(bool withTips);
    void enableControls();
    bool CNDLanuchFunc(CdMode mode, QString &path);
    void storeChoices() const;

    void slotSingleAlbum(bool on);
    void slotMoreTips();
    void slotOK();
    void slotShowTips(bool on);
    void slotBrowse();

    std::unique_ptr<Ui::frmCreateAlbumCD> m_ui;
    bool m_hasAlbum;
    Choice m_choice {};
};

// Asks for the folder of a new CD. False when the user cancelled.
bool FolderCreateCD(QWidget *parent, const QString &start, QString &chosen);

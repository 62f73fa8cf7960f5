#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;

// The small dialogs of the album commands.

// Asks for the name and the place of a new album.
class frmNewBook final : public QDialog
{
    Q_OBJECT
public:
    explicit frmNewBook(QWidget *parent);

    QString GetFileName() const; // ends with ".opf"

public slots:
    void slotNewBookOk();
    void slotNewBookBrowse();

private:
    void setLocation(const QString &folder);

    QString m_Location;
    QLineEdit *txtBookName;
    QLabel *lblBookLocation;
};

// Asks before a changed album is closed. The result of exec is 1 to save it, 0 to keep it open,
// and -1 to drop the changes.
class frmPromptSave final : public QDialog
{
    Q_OBJECT
public:
    explicit frmPromptSave(QWidget *parent);

public slots:
    void slotDontSave() { done(-1); }
};

// Asks before a file is replaced.
class frmSaveReplace final : public QDialog
{
    Q_OBJECT
public:
    explicit frmSaveReplace(QWidget *parent);

    void setFileName(const QString &path);

private:
    QLabel *textLabel6;
};

// A note that stands over the main window while an album is written, from its making on.
class frmFolderSaving final : public QDialog
{
    Q_OBJECT
public:
    explicit frmFolderSaving(QWidget *parent,
                             const QString &text = tr("Saving folder options ..."));

    void reject() override { }
};

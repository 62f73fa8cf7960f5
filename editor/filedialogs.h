#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;

// The small dialogs about one file.

// What a picture file is.
class frmImageFileInfo final : public QDialog
{
    Q_OBJECT
public:
    frmImageFileInfo(const QString &path, QWidget *parent);

    static QString GetImageFormatString(const QString &extension); // empty: no picture's
};

// What a page file is.
class frmPageInformation final : public QDialog
{
    Q_OBJECT
public:
    frmPageInformation(const QString &path, QWidget *parent);
};

// Asks for another name for a file in its folder. It accepts only a free one.
class frmRename final : public QDialog
{
    Q_OBJECT
public:
    frmRename(const QString &path, QWidget *parent);

    QString newName() const; // without the extension, which stays

public slots:
    void slotRename();

private:
    void refuse(const QString &message);

    const QString m_path;
    QLineEdit *txtNewFile;
};

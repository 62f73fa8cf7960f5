#pragma once

#include <QDialog>
#include <QStringList>

class QLineEdit;
class QListWidget;

// Asks for the number of the page to turn to.
class frmFlipToPage final : public QDialog
{
    Q_OBJECT
public:
    frmFlipToPage(int pageCount, QWidget *parent);

    int page() const; // after it was accepted: of the book

public slots:
    void slotOk();

private:
    const int m_pageCount;
    QLineEdit *txtFlipTo;
};

// Asks for the file whose page to turn to.
class frmFlipToFile final : public QDialog
{
    Q_OBJECT
public:
    frmFlipToFile(const QStringList &files, QWidget *parent);

    int file() const; // its place in the list; -1: none has the typed name

public slots:
    void slotFileNameChanged();
    void slotSelectedFile();
    void slotDoubleClick();
    void slotFlipTo();

private:
    const QStringList m_files;
    QLineEdit *txtFileName;
    QListWidget *lstFileList;
};

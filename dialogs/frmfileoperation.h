#pragma once

#include <QDialog>
#include <QPointer>

class QCheckBox;
class QLabel;
class QProgressBar;
class QPushButton;

enum OperationType { OperationCopy, OperationMove, OperationDelete };

// When set, the parent of every progress window, whatever its maker names.
inline QPointer<QWidget> frmFileOperationParent;

// Shows how far a long file operation has come, with a button to stop it. Nothing else in the
// program takes input meanwhile. Whoever makes it drives it: the first step shows the window,
// deleting it closes it.
class frmFileOperation final : public QDialog
{
    Q_OBJECT
public:
    frmFileOperation(OperationType kind, int items, qint64 totalBytes, const QString &destination,
                     QWidget *parent);

    // What has been done so far.
    void showOperation(int items, qint64 bytesDone);
    void setOperation(int items, qint64 bytesDone); // and lets Stop be pressed
    void setItem(const QString &path); // the file that was handled last

    // What is left to do ends by itself. False when Stop was pressed before.
    bool disableStop();

    void reject() override { } // Esc hides no running operation

    bool m_Cancelled = false; // Stop was pressed: end after the present file

    static QString sizeText(qint64 bytes); // in megabytes, digits cut off and not rounded

public slots:
    void CancelPressed() { m_Cancelled = true; }

private:
    OperationType m_Operation;
    QString m_Destination;
    QString m_TotalSize;
    QPushButton *btnStop;
    QLabel *lblNumberItems;
    QProgressBar *progressBar2;
    QLabel *lblSize;
    QLabel *lblItem;
};

// Asks what to do when a copied or moved file would replace another one. The result of exec is 1
// to replace it, 0 to leave this file out, and -1 to stop.
class frmCopyReplace final : public QDialog
{
    Q_OBJECT
public:
    explicit frmCopyReplace(QWidget *parent);

    // The existing file, its name apart from its extension, and the name of its folder.
    void setProperties(const QString &destination, const QString &name, const QString &extension,
                       bool showApplyAll);

    QCheckBox *chkApplyAll;

public slots:
    void slotStop() { done(-1); }

private:
    QLabel *lblDestination;
    QLabel *lblDescription;
};

/*
 * Builds two dialogs that ask where to turn in an album and stay open when OK or Flip To meets an
 * answer that leads nowhere. Both keep the answer as the text of their line edit: the slots check
 * it, and page() and file() read it again after acceptance. In the file dialog typing filters the
 * list and a selection in the list fills the field, so each can set off the other, and the field's
 * focus tells which one began.
 */
#include "editor/fliptodialogs.h"

#include "dialogs/forms.h"
#include "dialogs/messages.h"

#include <QApplication>
#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

frmFlipToPage::frmFlipToPage(int pageCount, QWidget *parent)
    : QDialog(parent)
    , m_pageCount(pageCount)
{
    setObjectName("frmFlipToPage");
    setWindowTitle(tr("Flip To Page No"));
    auto *const group = makeControl<QGroupBox>(this, "GroupBox1", {10, 8, 280, 45});
    makeLabel(group, "lblFlipTo", {12, 12, 50, 21}, tr("Flip To"));
    txtFlipTo = makeControl<QLineEdit>(group, "txtFlipTo", {65, 10, 70, 25});
    makeLabel(group, "lblPageNum", {150, 12, 125, 21}, tr("From 0 to %1").arg(pageCount - 1));
    auto *const ok = makeControl<QPushButton>(this, "btnOk", {100, 60, 90, 33}, tr("OK"));
    ok->setDefault(true);
    auto *const cancel =
        makeControl<QPushButton>(this, "btnCancel", {200, 60, 90, 33}, tr("Cancel"));
    connect(ok, &QPushButton::clicked, this, &frmFlipToPage::slotOk);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(300, 102);
    txtFlipTo->setFocus();
}

int frmFlipToPage::page() const
{
    // toInt() gives 0 for text that is no number, so the result has a meaning only after slotOk()
    // has accepted the text.
    return txtFlipTo->text().toInt();
}

void frmFlipToPage::slotOk()
{
    bool isNumber = false;
    const int number = txtFlipTo->text().toInt(&isNumber);
    // Pages count from 0: with a pageCount of 12, 0 to 11 pass and 12 is refused. After a refusal
    // the text is selected so that the next key replaces it.
    if (isNumber && number >= 0 && number < m_pageCount) {
        accept();
        return;
    }
    QApplication::beep();
    txtFlipTo->selectAll();
    txtFlipTo->setFocus();
}

frmFlipToFile::frmFlipToFile(const QStringList &files, QWidget *parent)
    : QDialog(parent)
    , m_files(files)
{
    setObjectName("frmFlipToFile");
    setWindowTitle(tr("Flip To File Name"));
    auto *const typed = makeControl<QGroupBox>(this, "GroupBox1", {10, 8, 313, 65});
    txtFileName = makeControl<QLineEdit>(typed, "txtFileName", {10, 32, 293, 25});
    makeLabel(typed, "TextLabel1", {10, 6, 300, 21},
              tr("1. Type the first few letters of the file name"));
    auto *const listed = makeControl<QGroupBox>(this, "GroupBox2", {10, 80, 313, 200});
    makeLabel(listed, "TextLabel2", {10, 6, 300, 21},
              tr("2. Click to select / Double click to flip to"));
    lstFileList = makeControl<QListWidget>(listed, "lstFileList", {10, 30, 293, 160});
    lstFileList->setUniformItemSizes(true);
    // Of a long path the name is seen.
    lstFileList->setTextElideMode(Qt::ElideLeft);
    lstFileList->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    lstFileList->addItems(files);
    auto *const flip =
        makeControl<QPushButton>(this, "btnFlipTo", {133, 288, 90, 33}, tr("Flip To"));
    flip->setDefault(true);
    auto *const cancel =
        makeControl<QPushButton>(this, "btnCancel", {233, 288, 90, 33}, tr("Cancel"));
    connect(txtFileName, &QLineEdit::textChanged, this, &frmFlipToFile::slotFileNameChanged);
    connect(lstFileList, &QListWidget::itemSelectionChanged, this,
            &frmFlipToFile::slotSelectedFile);
    connect(lstFileList, &QListWidget::itemDoubleClicked, this, &frmFlipToFile::slotDoubleClick);
    connect(flip, &QPushButton::clicked, this, &frmFlipToFile::slotFlipTo);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(333, 329);
    txtFileName->setFocus();
}

int frmFlipToFile::file() const
{
    const QString typed = txtFileName->text();
    // A full entry wins over a bare name. Failing that, the loop stops at the first entry whose
    // last part is the typed text: with a/x.jpg and b/x.jpg, typing x.jpg gives 0. Case counts
    // here, though not in the filter of slotFileNameChanged().
    qsizetype place = m_files.indexOf(typed);
    for (qsizetype i = 0; place < 0 && i < m_files.size(); ++i) {
        if (m_files[i].endsWith('/' + typed))
            place = i;
    }
    return int(place);
}

// Names in the album's files folder begin with that folder: nobody types it.
void frmFlipToFile::slotFileNameChanged()
{
    // setText() in slotSelectedFile() emits textChanged as well. Without this return a click would
    // rebuild the list and take away the row that was just selected.
    if (!txtFileName->hasFocus()) // the list has filled it in
        return;
    const QString typed = txtFileName->text();
    lstFileList->clear();
    for (const QString &file : m_files) {
        // Without a slash lastIndexOf() gives -1, so the name starts at 0 and is the whole entry.
        const QString name = file.sliced(file.lastIndexOf('/') + 1);
        if (file.startsWith(typed, Qt::CaseInsensitive)
            || name.startsWith(typed, Qt::CaseInsensitive))
            lstFileList->addItem(file);
    }
}

void frmFlipToFile::slotSelectedFile()
{
    // The signal also comes when a selection ends; then the text in the field stays as it is.
    if (const QList<QListWidgetItem *> selected = lstFileList->selectedItems(); !selected.isEmpty())
        txtFileName->setText(selected.first()->text());
}

void frmFlipToFile::slotDoubleClick()
{
    // No check is needed before accept(): the rows are entries of m_files, so file() finds the
    // text by its exact comparison.
    slotSelectedFile();
    accept();
}

void frmFlipToFile::slotFlipTo()
{
    // The list may still show rows while the typed letters are only the beginning of a name. A
    // complete name or entry is needed here.
    if (file() >= 0) {
        accept();
        return;
    }
    showMessage(this,
                tr("The filename you have typed is not in the current opened album.\nType another "
                   "filename or select one from list"),
                tr("Information"));
    txtFileName->setFocus();
}

/*
 * Builds the dialogs for making, saving and closing an album. frmNewBook holds the folder in
 * m_Location and the name in its text field, and GetFileName joins both; OK checks the name and
 * asks before it accepts an existing file, while Browse only fills in the two values. The two
 * questions answer through the result of exec, and frmFolderSaving shows itself from its
 * constructor and stays until its maker closes or deletes it. None of them writes a file.
 */
#include "editor/albumdialogs.h"

#include "dialogs/forms.h"
#include "dialogs/messages.h"
#include "Kernel/capplication.h"
#include "Kernel/files.h"
#include "System/pictures.h"

#include <QFileDialog>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>

namespace
{

constexpr Qt::WindowFlags NoCloseBox = Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint;

void addApplicationPicture(QWidget *dialog)
{
    makeControl<QLabel>(dialog, "picture", {10, 10, 80, 80})
        ->setPixmap(BuiltInPicture("Application"));
}

} // namespace

frmNewBook::frmNewBook(QWidget *parent)
    : QDialog(parent)
{
    setObjectName("frmNewBook");
    setWindowTitle(tr("New Book"));
    makeLabel(this, "TextLabel1", {10, 10, 438, 60},
              tr("Please select a book name and location for the book you are creating.  All book "
                 "resource will be put into Your Book Name_opf_files folder if not specified."))
        ->setWordWrap(true);
    auto *group = makeControl<QGroupBox>(this, "GroupBox1", {10, 70, 438, 110});
    group->setTitle(tr("Book Information"));
    makeLabel(group, "TextLabel2", {20, 33, 90, 21}, tr("Book Name:"));
    txtBookName = makeControl<QLineEdit>(group, "txtBookName", {120, 30, 250, 25}, tr("Book"));
    // The suggested name is selected and gets the focus below, so typing replaces it.
    txtBookName->selectAll();
    makeLabel(group, "TextLabel3", {375, 33, 40, 21}, ".opf");
    makeLabel(group, "TextLabel1_2", {20, 70, 100, 21}, tr("Book Location:"));
    lblBookLocation = makeLabel(group, "lblBookLocation", {120, 70, 305, 21});
    // Needs lblBookLocation, so it comes after the label is made.
    setLocation(DocumentsFolder());

    auto *ok = makeControl<QPushButton>(this, "btnOk", {103, 190, 105, 33}, tr("OK"));
    ok->setDefault(true);
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {218, 190, 105, 33}, tr("Cancel"));
    auto *browse =
        makeControl<QPushButton>(this, "btnBrowse", {333, 190, 115, 33}, tr("Browse..."));
    connect(ok, &QPushButton::clicked, this, &frmNewBook::slotNewBookOk);
    connect(browse, &QPushButton::clicked, this, &frmNewBook::slotNewBookBrowse);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(458, 235);
    txtBookName->setFocus();
}

void frmNewBook::setLocation(const QString &folder)
{
    // The label may show a shortened folder, so the full one is kept here for GetFileName.
    m_Location = folder;
    setFittedText(lblBookLocation, folder);
}

QString frmNewBook::GetFileName() const
{
    // A root folder already ends with a separator: "/" and "Book" give "/Book.opf", not
    // "//Book.opf".
    const bool hasSeparator = m_Location.endsWith('/') || m_Location.endsWith('\\');
    return m_Location + (hasSeparator ? "" : "/") + txtBookName->text() + ".opf";
}

void frmNewBook::slotNewBookOk()
{
    const QString name = txtBookName->text();
    // CheckLegalFilename lets an empty name pass, so it is caught first; otherwise the file would
    // be called just ".opf".
    if (name.isEmpty()) {
        txtBookName->setFocus();
        return;
    }
    if (!CUtil::CheckLegalFilename(this, name))
        return;
    const QString path = GetFileName();
    // The question comes only if the file exists. After No the dialog stays open with the name
    // unchanged.
    if (!QFileInfo::exists(path)
        || askYesNo(this, tr("Confirm"),
                    path + tr("\nA file with the same name already exists. Overwrite it?"), true))
        accept();
}

void frmNewBook::slotNewBookBrowse()
{
    QString filter = tr("Opf (*.opf)");
    // No question about replacing here, as slotNewBookOk asks it; the user would otherwise have to
    // answer twice.
    const QString path =
        QFileDialog::getSaveFileName(this, tr("Save New Book As"), GetFileName(), filter, &filter,
                                     QFileDialog::DontConfirmOverwrite);
    if (path.isEmpty())
        return;
    const QFileInfo file(path);
    // GetFileName adds ".opf" again, so only that ending is removed: "Trip.opf" becomes "Trip",
    // but "St. Gilgen" stays whole.
    txtBookName->setText(file.suffix() == u"opf" ? file.completeBaseName() : file.fileName());
    setLocation(file.path());
}

frmPromptSave::frmPromptSave(QWidget *parent)
    : QDialog(parent, NoCloseBox)
{
    setObjectName("frmPromptSave");
    setWindowTitle(tr("Prompt to save"));
    addApplicationPicture(this);
    makeLabel(this, "textLabel2", {110, 10, 325, 41},
              tr("Do you want to save changes to this file before closing?"), 14, QFont::Bold)
        ->setWordWrap(true);
    makeLabel(this, "textLabel3", {110, 55, 325, 21},
              tr("If you don't save, your changes will be lost."), 12);
    auto *dontSave =
        makeControl<QPushButton>(this, "btnDontSave", {110, 85, 110, 33}, tr("Don't Save"));
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {241, 85, 92, 33}, tr("Cancel"));
    auto *save = makeControl<QPushButton>(this, "btnSave", {343, 85, 92, 33}, tr("Save"));
    save->setDefault(true);
    connect(save, &QPushButton::clicked, this, &QDialog::accept);
    // Esc runs reject too, so it counts as Cancel and the album stays open.
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    connect(dontSave, &QPushButton::clicked, this, &frmPromptSave::slotDontSave);
    setFixedSize(447, 129);
}

frmSaveReplace::frmSaveReplace(QWidget *parent)
    : QDialog(parent, NoCloseBox)
{
    setObjectName("frmSaveReplace");
    setWindowTitle(tr("Save"));
    addApplicationPicture(this);
    makeLabel(this, "textLabel5", {110, 10, 70, 21}, tr("Save"), 14, QFont::Bold);
    textLabel6 = makeLabel(this, "textLabel6", {110, 33, 300, 51});
    textLabel6->setWordWrap(true);
    auto *cancel = makeControl<QPushButton>(this, "btnCancel", {210, 92, 95, 33}, tr("Cancel"));
    auto *replace = makeControl<QPushButton>(this, "btnReplace", {315, 92, 95, 33}, tr("Replace"));
    replace->setDefault(true);
    connect(replace, &QPushButton::clicked, this, &QDialog::accept);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    setFixedSize(422, 135);
}

void frmSaveReplace::setFileName(const QString &path)
{
    const QFileInfo file(path);
    // A long name without spaces may offer word wrap no place to break and would run out of the
    // label. The name gets up to 220 pixels and the folder up to 290, within the label's 300.
    const auto fitted = [this](const QString &name, int width) {
        return textLabel6->fontMetrics().elidedText(name, Qt::ElideMiddle, width);
    };
    textLabel6->setText(tr("The file %1 in %2 already exists. Replace it? ")
                            .arg(fitted(file.fileName(), 220), fitted(file.absolutePath(), 290)));
    // Set each time, as either part may have been shortened.
    textLabel6->setToolTip(plainToolTip(path));
}

frmFolderSaving::frmFolderSaving(QWidget *parent, const QString &text)
    : QDialog(parent, NoCloseBox)
{
    setObjectName("frmFolderSaving");
    setWindowTitle(g_sCaption);
    makeLabel(this, "lblFolderSaving", {0, 0, 224, 40}, text, 11)->setAlignment(Qt::AlignCenter);
    setFixedSize(224, 40);
    // Must be set before show, or the note could take the keyboard from the window below.
    setAttribute(Qt::WA_ShowWithoutActivating);
    show();
    // Without this the note stays empty: the program is busy from here on.
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

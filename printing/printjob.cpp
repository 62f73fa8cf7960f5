#include "printing/printjob.h"

#include "platform/printqueue.h"

#include <QAbstractButton>
#include <QDialogButtonBox>
#include <QFile>
#include <QPainter>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>

#include <algorithm>

namespace
{

// Where Qt keeps the job's options for the print queue: names and values in turn.
constexpr auto QueueOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00);

// The parts of Qt's dialog that would mislead.
void adjust(QPrintDialog &dialog, PrinterDialog kind)
{
    // The printing system applies a free list of pages a second time: pages would be lost.
    for (const char *name : {"pagesRadioButton", "pagesLineEdit"}) {
        if (auto *control = dialog.findChild<QWidget *>(QLatin1StringView(name)))
            control->hide();
    }
    const auto button = [&dialog](QDialogButtonBox::ButtonRole role) -> QAbstractButton * {
        const auto *box = dialog.findChild<QDialogButtonBox *>();
        for (QAbstractButton *button : box ? box->buttons() : QList<QAbstractButton *>()) {
            if (box->buttonRole(button) == role)
                return button;
        }
        return nullptr;
    };
    if (kind == PrinterDialog::Pages) {
        if (auto *options = button(QDialogButtonBox::ResetRole))
            options->click(); // the range of pages shall be seen at once
    } else {
        if (auto *range = dialog.findChild<QWidget *>("gbPrintRange"))
            range->setEnabled(false); // hidden, it would come back
    }
    if (kind == PrinterDialog::Setup) {
        dialog.setWindowTitle(QPrintDialog::tr("Printer Setup"));
        if (auto *print = button(QDialogButtonBox::AcceptRole))
            print->setText(QPrintDialog::tr("OK"));
    }
}

bool isWholePdf(const QString &path)
{
    QFile file(path);
    constexpr int TailLength = 32;
    return file.open(QIODevice::ReadOnly)
        && file.seek(std::max<qint64>(0, file.size() - TailLength))
        && file.readAll().trimmed().endsWith("%%EOF");
}

} // namespace

bool askForPrinter(QPrinter &printer, PrinterDialog kind, QWidget *parent, int pageCount)
{
    const QPageLayout paper = printer.pageLayout();
    const QString name = printer.printerName();
    const auto format = printer.outputFormat();

    QPrintDialog dialog(&printer, parent);
    if (kind == PrinterDialog::Pages) {
        dialog.setMinMax(0, pageCount);
        dialog.setFromTo(1, pageCount);
    }
    adjust(dialog, kind);
    if (dialog.exec() != QDialog::Accepted)
        return false;

    // Unless its properties were confirmed, the dialog sets the printer's default paper.
    const auto properties = dialog.findChildren<QDialog *>();
    const bool isPaperChosen =
        std::any_of(properties.cbegin(), properties.cend(),
                    [](const QDialog *child) { return child->result() == QDialog::Accepted; });
    if (!isPaperChosen && printer.printerName() == name && printer.outputFormat() == format)
        printer.setPageLayout(paper);
    return true;
}

bool hasPrinter(const QPrinter &printer)
{
    return printer.outputFormat() == QPrinter::NativeFormat || !printer.outputFileName().isEmpty();
}

bool isLastSheetFirst(const QPrinter &printer)
{
    return printer.outputFormat() == QPrinter::PdfFormat
        && printer.pageOrder() == QPrinter::LastPageFirst;
}

QString runPrintJob(QPrinter &printer, const std::function<void(QPainter &painter)> &draw)
{
    const bool isFile = printer.outputFormat() == QPrinter::PdfFormat;
    // Qt does not pass this on. The queue first takes the odd pages or puts several on a sheet.
    if (!isFile && printer.pageOrder() == QPrinter::LastPageFirst) {
        QPrintEngine *const engine = printer.printEngine();
        engine->setProperty(QueueOptions,
                            engine->property(QueueOptions).toStringList()
                                + QStringList {"outputorder", "reverse"});
    }
    const QString noFile =
        QPrintDialog::tr("The file \"%1\" could not be written.").arg(printer.outputFileName());
    QPainter painter;
    if (!painter.begin(&printer))
        return isFile ? noFile : QPrintDialog::tr("The printer does not answer.");
    draw(painter);
    painter.end(); // sends the job; it reports success in any case
    if (isFile)
        return isWholePdf(printer.outputFileName()) ? QString() : noFile;
    return printQueueError();
}

#pragma once

#include <QString>

#include <functional>

class QPainter;
class QPrinter;
class QWidget;

// The printer dialog and the job, for true sizes and honest results. A new QPrinter starts with the
// user's own printer; make it with QPrinter::HighResolution and set its resolution.

enum class PrinterDialog {
    Pages, // with a range of pages
    Sheet, // for something that has no pages to choose from
    Setup // chooses printer and paper, prints nothing
};

// False: cancelled.
bool askForPrinter(QPrinter &printer, PrinterDialog kind, QWidget *parent, int pageCount = 0);

// Whether a job would go anywhere: without a printer the user must choose a file first.
bool hasPrinter(const QPrinter &printer);

// Whether the program draws the last sheet first. A print queue turns the order itself.
bool isLastSheetFirst(const QPrinter &printer);

// Prints what is drawn, as one job. Begins with the first sheet; the origin is the corner of the
// printable area. Returns the reason when the job was lost, else an empty text.
QString runPrintJob(QPrinter &printer, const std::function<void(QPainter &painter)> &draw);

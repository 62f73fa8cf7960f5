// Page commands: printing pages and photographs.

#include "editor/cprocmenu.h"

#include "album/icontent.h"
#include "album/packagefolder.h"
#include "content/cbatch.h"
#include "content/cp.h"
#include "content/cpagewidget.h"
#include "dialogs/messages.h"
#include "editor/cmainframe.h"
#include "editor/cphotoprint.h"
#include "flip/ccustomflipview.h"
#include "printing/printjob.h"

#include <QPrinter>
#include <QProgressDialog>

#include <algorithm>

namespace
{

constexpr int PageDpi = 300; // more costs time and shows nothing
constexpr int PhotoDpi = 600;

} // namespace

// The page that a command was opened on, or the chosen entry of a generated page. -1: none.
int CProcMenu::popupPage() const
{
    // The chosen entry wins over the page that shows it; otherwise a command on an entry would act
    // on the generated page around it. The entry's auxiliary data serves as its page number.
    if (indexWidget() && CBatch::m_CurSelectedContent)
        return CBatch::m_CurSelectedContent->getAuxData();
    const CPageWidget *const page = popupWidget();
    return page ? page->agent()->pageNo() : -1;
}

void CProcMenu::PrintPage()
{
    // The number is fetched before the command starts and captured by value, so a change of
    // selection while the printer dialog is open does not alter what is printed.
    const int page = popupPage();
    if (page < 0)
        return;
    m_MainFrame->runCommand([this, page] {
        QPrinter printer(QPrinter::HighResolution);
        printer.setResolution(PageDpi);
        if (askForPrinter(printer, PrinterDialog::Sheet, m_MainFrame))
            PriPrintPage(page, page, printer);
    });
}

void CProcMenu::PrintAllPages()
{
    const int count = m_MainFrame->bookView()->pageCount();
    if (count <= 0)
        return;
    m_MainFrame->runCommand([this, count] {
        QPrinter printer(QPrinter::HighResolution);
        printer.setResolution(PageDpi);
        if (!askForPrinter(printer, PrinterDialog::Pages, m_MainFrame, count))
            return;
        const bool isRange = printer.printRange() == QPrinter::PageRange;
        // The printer counts pages from 1, the book from 0: a range of 3 to 5 becomes 2 to 4.
        // Without a range the whole book is taken, 0 to count - 1.
        const int first = isRange ? printer.fromPage() - 1 : 0;
        const int last = isRange ? printer.toPage() - 1 : count - 1;
        // Clamping keeps the numbers inside the book. If the last page then lies before the first,
        // PriPrintPage collects nothing and starts no job.
        PriPrintPage(std::max(first, 0), std::min(last, count - 1), printer);
    });
}

// One page on each sheet. What cannot be printed takes none.
void CProcMenu::PriPrintPage(int from, int to, QPrinter &printer)
{
    CCustomFlipview *const view = m_MainFrame->bookView();
    QList<int> pages;
    for (int page = from; page <= to; ++page) {
        // The view decides which page stands for this one on paper; a negative answer means none.
        // If pages 4 and 5 both answer 4, that page is printed once.
        const int printed = view->PrintedPage(page);
        if (printed >= 0 && !pages.contains(printed))
            pages.append(printed);
    }
    if (pages.isEmpty())
        return;
    // Reversing the list before drawing lets the loop below count upwards as usual, so the label
    // still begins with page 1 when the last sheet comes first.
    if (isLastSheetFirst(printer))
        std::reverse(pages.begin(), pages.end());

    QProgressDialog progress(m_MainFrame);
    progress.setWindowTitle(tr("Print"));
    progress.setWindowModality(Qt::WindowModal);
    // Qt otherwise waits a few seconds before it shows the dialog, and Cancel would be out of
    // reach until then.
    progress.setMinimumDuration(0);
    progress.setMinimumWidth(300);
    progress.setRange(0, int(pages.size()));
    printer.setDocName(AlbumName(m_MainFrame->albumPath()));
    const QString reason = runPrintJob(printer, [&](QPainter &painter) {
        const QRect sheet(0, 0, printer.width(), printer.height());
        for (int i = 0; i < pages.size(); ++i) {
            progress.setLabelText(tr("Page %1 of %2").arg(i + 1).arg(pages.size()));
            progress.setValue(i); // lets Cancel be pressed
            if (i > 0) {
                if (progress.wasCanceled()) // what has been drawn is printed
                    return;
                // A job starts with a sheet ready, so the first page needs no new one. The new
                // sheet is taken after the test for Cancel, so that a cancelled job does not end
                // on a blank sheet.
                printer.newPage();
            }
            view->PrintPage(&painter, pages[i], sheet);
        }
    });
    // The loop stops at size - 1, below the maximum, so the dialog does not close by itself. It
    // has to be gone before a message appears.
    progress.reset();
    if (!reason.isEmpty())
        showMessage(m_MainFrame, tr("The pages were not printed.") + u'\n' + reason);
}

void CProcMenu::PrintImage(const QString &path)
{
    // The path is captured by reference, so this relies on the command having run before
    // runCommand returns.
    m_MainFrame->runCommand([this, &path] {
        QPrinter printer(QPrinter::HighResolution);
        printer.setResolution(PhotoDpi);
        CPhotoPrint dialog(m_MainFrame);
        dialog.InitPhotoPrintDlg(&printer, path);
        dialog.exec();
    });
}

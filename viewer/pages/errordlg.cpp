/*
 * Collects the names of page files from a newer version and shows them one at a time in a box.
 * AddNewerPage queues a name and starts a timer, so showNotices runs from the event loop and not
 * inside the caller. One static Notices holds the queue, the names already told and the refusal
 * until ResetFileErrors clears them.
 */
#include "viewer/pages/errordlg.h"

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>
#include <QSet>
#include <QStringList>
#include <QTimer>

namespace
{

// What the user has been told of the open album.
struct Notices {
    QStringList pending;
    QSet<QString> told;
    bool isRefused = false; // until the next album
    bool isShowing = false;
};

Notices &notices()
{
    static Notices notices;
    return notices;
}

// False: the user wants no more of them.
bool showNotice(const QString &file)
{
    QMessageBox box(QMessageBox::Information, QObject::tr("Information"),
                    QObject::tr("File: %1 is of a newer version than your software. Certain "
                                "objects on the page may not be displayed properly.")
                        .arg(file),
                    QMessageBox::NoButton, QApplication::activeWindow());
    box.setTextFormat(Qt::PlainText);
    const QPushButton *const ignore =
        box.addButton(QObject::tr("&Ignore"), QMessageBox::AcceptRole);
    QPushButton *const ignoreAll =
        box.addButton(QObject::tr("Ignore &All"), QMessageBox::RejectRole);
    box.setDefaultButton(ignoreAll);
    // Closing the box with Escape thus counts as Ignore All.
    box.setEscapeButton(ignoreAll);
    box.exec();
    return box.clickedButton() == ignore;
}

void showNotices()
{
    // The box runs an event loop of its own, in which a further timer can fire. That call returns
    // here, and the loop already running takes up the new name.
    if (notices().isShowing)
        return;
    notices().isShowing = true;
    while (!notices().pending.isEmpty()) {
        const QString file = notices().pending.first();
        if (showNotice(file)) {
            // Removed by name, as the queue can have been emptied while the box was open.
            notices().pending.removeOne(file);
        } else {
            notices().isRefused = true;
            notices().pending.clear();
        }
    }
    notices().isShowing = false;
}

} // namespace

void ResetFileErrors()
{
    notices().pending.clear();
    notices().told.clear();
    notices().isRefused = false;
}

void AddNewerPage(const QString &fileName)
{
    if (notices().isRefused || notices().told.contains(fileName))
        return;
    notices().told.insert(fileName);
    notices().pending.append(fileName);
    QTimer::singleShot(0, qApp, showNotices);
}

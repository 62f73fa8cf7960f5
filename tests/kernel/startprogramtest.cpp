/*
 * Checks what startProgram() sets up for the whole application: the size of its font, and file
 * dialogs that cannot delete or move what they show. main() starts the application through
 * startProgram(), with a subclass whose font arrives late, and the tests look at the state that
 * results. In the dialog test, boxes and menus run event loops of their own, so each timer has to
 * be set before the step that opens one.
 */
#include "Kernel/startprogram.h"

#include "../support/files.h"

#include <QAction>
#include <QFileDialog>
#include <QMenu>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QTreeView>

namespace
{

// As under a theme tool, whose font comes with the first events.
class ThemedApplication final : public CApplication
{
public:
    ThemedApplication(int &argc, char **argv)
        : CApplication(argc, argv)
    {
        const auto setFont = [] { QApplication::setFont(QFont("Serif", 9)); };
        // Queued, so the font is set once events are handled, after the constructor has returned.
        QMetaObject::invokeMethod(this, setFont, Qt::QueuedConnection);
    }
};

} // namespace

class StartProgramTest : public QObject
{
    Q_OBJECT
private slots:
    void keepsItsTextSize()
    {
        QTRY_COMPARE(QApplication::font().family(), "Serif");
        // The theme asks for 9 points: its family is kept, but the size is 12 all the same.
        QCOMPARE(QApplication::font().pointSize(), 12);
    }

    // A folder of photographs would be gone for good.
    void fileDialogsDeleteNothing_data()
    {
        QTest::addColumn<QString>("view");
        QTest::newRow("details") << "treeView";
        QTest::newRow("list") << "listView";
    }
    void fileDialogsDeleteNothing()
    {
        QFETCH(QString, view);
        const QTemporaryDir folder;
        makePicture(folder.filePath("Pictures/a.png"));
        QFileDialog dialog(nullptr, {}, folder.path());
        dialog.setFileMode(QFileDialog::Directory);
        dialog.setViewMode(view == "listView" ? QFileDialog::List : QFileDialog::Detail);
        dialog.show();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        auto *const files = dialog.findChild<QAbstractItemView *>(view);
        // The dialog reads the folder in the background; its one row is the folder Pictures.
        QTRY_COMPARE(files->model()->rowCount(files->rootIndex()), 1);
        files->setFocus();
        files->setCurrentIndex(files->model()->index(0, 0, files->rootIndex()));

        QStringList questions;
        QTimer answering;
        // A question would block the key press in a loop of its own, so the timer closes it there
        // and notes its title.
        connect(&answering, &QTimer::timeout, this, [&] {
            if (QWidget *const box = QApplication::activeModalWidget()) {
                questions += box->windowTitle();
                box->close();
            }
        });
        answering.start(5);
        QTest::keyClick(dialog.windowHandle(), Qt::Key_Delete);
        QCOMPARE(questions, QStringList());

        QStringList commands;
        // The menu blocks the emit below until it is closed, so its reader is queued first.
        QTimer::singleShot(0, this, [&commands] {
            auto *const menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
            for (const QAction *command : menu->actions()) {
                if (command->isVisible())
                    commands += command->objectName();
            }
            menu->close();
        });
        emit files->customContextMenuRequested(files->visualRect(files->currentIndex()).center());
        QVERIFY(commands.contains("qt_new_folder_action"));
        QVERIFY(!commands.contains("qt_delete_action"));
        QVERIFY(!files->dragEnabled() && !files->viewport()->acceptDrops()); // it would move them
    }
};

int main(int argc, char **argv)
{
    const auto app = startProgram<ThemedApplication>(argc, argv);
    StartProgramTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "startprogramtest.moc"

/*
 * Checks how a later start of the program hands its album to an editor that already runs, and how
 * the editor answers texts sent to its own process. The test program plays both parts: with one
 * argument that begins with a slash it only tries to hand that path over and exits, otherwise it
 * runs the tests. Results come back as the exit code of the second process and as paths that the
 * main widget collects from events.
 */
#include "editor/editorevents.h"
#include "Kernel/capplication.h"
#include "Kernel/events.h"
#include "platform/appevents.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

namespace
{

// Records what it is asked to open.
class MainWindow final : public QWidget
{
public:
    QStringList opened;

protected:
    void customEvent(QEvent *event) override
    {
        // The event carries no path itself; the application keeps the path until it is fetched
        // here.
        if (int(event->type()) == OpenChosenPathEvent)
            opened.append(static_cast<CApplication *>(qApp)->pathToOpen());
    }
};

// Starts this program again as an editor with an album, and returns its exit code.
int startAgain(const QString &album)
{
    QProcess second;
    second.start(QCoreApplication::applicationFilePath(), {album});
    // Waiting this way keeps this process's own events going, so it can answer the second one. The
    // result is -1 if that still runs after ten seconds.
    return QTest::qWaitFor([&] { return second.state() == QProcess::NotRunning; }, 10000)
        ? second.exitCode()
        : -1;
}

constexpr int NoEditorFound = 3;

void sendAnswer(const QByteArray &text)
{
    appevents::sendEvent(
        appevents::currentProcess(),
        {appevents::CoreClass, appevents::Answer, {*appevents::makeTextItem(text)}});
}

} // namespace

class EditorEventsTest : public QObject
{
    Q_OBJECT
private slots:
    // One application object serves all tests, so a path left by the last one is cleared.
    void init() { static_cast<CApplication *>(qApp)->setPathToOpen({}); }

    void secondStartHandsOverItsAlbum()
    {
        MainWindow window;
        CApplication::setMainWidget(&window);
        QCOMPARE(startAgain("/albums/a.opf"), NoEditorFound);

        startEditorEvents({}, {"/albums/first.opf"});
        QTRY_COMPARE(window.opened, QStringList {"/albums/first.opf"});
        // Letters outside ASCII, a space and a semicolon must all arrive unchanged.
        const QString path = QString::fromUtf8("/albums/Été; №1.opf");
        QCOMPARE(startAgain(path), 0);
        QTRY_COMPARE(window.opened.size(), 2);
        QCOMPARE(window.opened.last(), path);

        endEditorEvents();
        QCOMPARE(startAgain("/albums/a.opf"), NoEditorFound);
    }

    void cdBuilderHasEnded()
    {
        int restored = 0;
        startEditorEvents({.chooseStart = {}, .slotCindralExit = [&] { ++restored; }}, {"/a.opf"});
        // The two texts differ in case and in the final digit; together they may lead to one call.
        sendAnswer("showmaximized2");
        sendAnswer("SHOWMAXIMIZED");
        QTRY_COMPARE(restored, 1);
        endEditorEvents();
    }

    void textsThatFit()
    {
        // The data is one byte longer than the text: 1023 characters fill 1024 bytes, and 1024
        // characters give no item.
        const QByteArray text(1023, 'x');
        QCOMPARE(appevents::makeTextItem(text)->data.size(), 1024);
        QCOMPARE(appevents::textOf(*appevents::makeTextItem(text)), text);
        QVERIFY(!appevents::makeTextItem(text + 'x'));
    }

    void cancelledStartEndsTheProgram()
    {
        MainWindow window;
        window.show();
        CApplication::setMainWidget(&window);
        startEditorEvents({.chooseStart = [] { return std::nullopt; }, .slotCindralExit = {}}, {});
        QCOMPARE(qApp->exec(), 0);
        QVERIFY(window.opened.isEmpty());
        endEditorEvents();
    }

    void albumThatArrivesDuringTheQuestionStays()
    {
        MainWindow window;
        window.show();
        CApplication::setMainWidget(&window);
        bool isAnswered = false;
        const auto cancelLate = [&] {
            // The wait inside startAgain() lets the album arrive while the question is still
            // unanswered. The empty answer that follows must then not end the program.
            startAgain("/albums/a.opf");
            isAnswered = true;
            return std::optional<QString>();
        };
        startEditorEvents({.chooseStart = cancelLate, .slotCindralExit = {}}, {});
        QTRY_VERIFY(isAnswered);
        QCOMPARE(window.opened, QStringList {"/albums/a.opf"});
        QVERIFY(window.isVisible());
        endEditorEvents();
    }
};

int main(int argc, char **argv)
{
    const bool isSecondStart = argc == 2 && argv[1][0] == '/';
    QTemporaryDir runtimeFolder; // apart from the user's own editor
    // The second process keeps the folder that it inherits; with a new one it would look for the
    // editor elsewhere.
    if (!isSecondStart)
        qputenv("XDG_RUNTIME_DIR", runtimeFolder.path().toLocal8Bit());
    CApplication app(argc, argv);
    if (isSecondStart)
        return openInRunningEditor(documentArguments(app.arguments())) ? 0 : NoEditorFound;
    EditorEventsTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "editoreventstest.moc"

#pragma once

#include <QApplication>
#include <QBasicTimer>
#include <QMenu>
#include <QPointer>

#include <functional>
#include <memory>

class CApp;
class CRepMenu;

extern QString g_sCaption; // of the program's message boxes, set by main

// The editor's application object. Owns the kernel object and the tick that finds quiet moments:
// every 100 ms the idle handler runs, once everything pending has been handled.
class CApplication : public QApplication
{
    Q_OBJECT
public:
    CApplication(int &argc, char **argv);
    ~CApplication() override;

    inline static CApp *m_app = nullptr; // the kernel object
    inline static CRepMenu *m_RepMenu = nullptr; // page commands, owned by the main window

    // The program ends when this window has been closed.
    static void setMainWidget(QWidget *widget) { s_mainWidget = widget; }
    static QWidget *mainWidget() { return s_mainWidget; }

    void SetOnIdle(std::function<void()> handler); // an empty handler switches idle calls off
    void idleSoon(); // does not wait for the next tick, unless the tick is stopped

    // What OpenChosenPathEvent opens: a path, "New Book" or "Sample Book".
    QString pathToOpen() const { return m_pathToOpen; }
    void setPathToOpen(const QString &path) { m_pathToOpen = path; }

    // The book view's page menu, which the page editors share.
    QMenu *popupMenu() const { return m_popupMenu; }
    void setPopupMenu(QMenu *menu) { m_popupMenu = menu; }

    bool notify(QObject *receiver, QEvent *event) override;

protected:
    void timerEvent(QTimerEvent *event) override;
    void customEvent(QEvent *event) override;

private:
    inline static QPointer<QWidget> s_mainWidget;

    std::function<void()> m_onIdle;
    QBasicTimer m_tick;
    QBasicTimer m_quiet; // fires when everything pending has been handled
    QString m_pathToOpen;
    QPointer<QMenu> m_popupMenu;
    std::unique_ptr<CApp> m_kernel;
};

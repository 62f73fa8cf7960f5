#pragma once

#include "viewer/files/slowwork.h"

#include <QMainWindow>
#include <QTimer>

#include <memory>

class CAudioPlay;
class TAutoFlipProc;
class TFlipDoc;
class TFlipView;
class TOpf;
class TPageMenu;

// The viewer's one window: opens an album, begins its show, and puts everything away at the end.
// Needs a CApplication, whose main window it becomes. GUI thread only.
class TMainForm final : public QMainWindow
{
    Q_OBJECT
public:
    TMainForm();
    ~TMainForm() override;

    TFlipView &view() const { return *m_view; }
    TFlipDoc &document() const { return *m_document; }

    void openLater(const QString &album); // as soon as the event loop runs

    bool isAutoFlipping() const { return m_autoFlip != nullptr; }
    void toggleAutoFlip();
    bool hasMusic() const;
    bool isMusicOn() const { return m_music != nullptr; }
    void toggleMusic();
    void setWindowFrame(bool on); // menus and border

protected:
    void customEvent(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    void place(const QRect &rect);
    void open(const QString &album);
    void fetchPapers();
    void adoptAlbum(); // what the open package says of the window and the commands
    void beginShow();
    void stopAutoFlip();
    void endSlowWork();
    void fillHelpMenu();

    std::unique_ptr<TPageMenu> m_commands;
    std::unique_ptr<TFlipDoc> m_document;
    std::unique_ptr<TOpf> m_package;
    std::unique_ptr<TAutoFlipProc> m_autoFlip; // while the book turns by itself
    std::unique_ptr<CAudioPlay> m_music; // while it plays
    TSlowWork m_gettingPapers;
    TFlipView *m_view;
    QMenu *m_helpMenu;
    QTimer m_show; // until an opened album begins to move
    bool m_isClosing = false;
};

#pragma once

#include <QObject>
#include <QTimer>

class CBookSettings;
class CMainFrame;

// Where a book that turns by itself stands, and where it goes next.
struct TAutoFlipRecord {
    enum Directions { Forward, Backward, FollowMouse };
    enum EndActions { StopAtEnd, Repeat, Reverse };
    enum NoPage { Wait = -1, End = -2 };

    int FirstPage = 0;
    int LastPage = 0; // the page count
    int CurPage = 0; // the even page of the spread
    int Direction = Forward;
    int EndAction = Reverse;

    int advance(bool isMouseRight); // the page to turn to, or a NoPage

private:
    int turnBack();
    int startAgain();
};

// An album's settings for automatic flipping.
struct AutoFlipOptions {
    int direction = TAutoFlipRecord::Forward;
    int endAction = TAutoFlipRecord::Reverse;
    int interval = 3000; // ms

    static AutoFlipOptions of(const CBookSettings &album);
};

// Turns the open book leaf by leaf, with a pause after each. The main window tells it by
// RestartAutoFlipEvent that a leaf has landed. GUI thread only.
class TAutoFlipProc final : public QObject
{
    Q_OBJECT
public:
    TAutoFlipProc(CMainFrame *mainFrame, int bookCenterX, int interval,
                  const TAutoFlipRecord &record);

    void Play() { HandleOnTimer(); } // the first leaf turns at once
    void Stop();

public slots:
    void HandleOnTimer();

protected:
    void customEvent(QEvent *event) override;

private:
    TAutoFlipRecord m_Record;
    QTimer m_Timer;
    bool m_isStopped = false;
    int m_BookCenterX;
    CMainFrame *m_Frame;
};

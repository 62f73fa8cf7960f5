#pragma once

#include <QObject>
#include <QTimer>

class CBookSettings;
class CCustomFlipview;

// Where a book that turns by itself stands, and where it goes next.
struct TAutoFlipRecord {
    enum Directions { Forward, Backward, FollowMouse };
    enum EndActions { StopAtEnd, Repeat, Reverse, Exit };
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

// Turns the open book leaf by leaf, silently and with a pause after each, until it is stopped, the
// user clicks into the book or its end is reached. The main window tells it by RestartAutoFlipEvent
// that a leaf has landed. GUI thread only.
class TAutoFlipProc final : public QObject
{
    Q_OBJECT
public:
    TAutoFlipProc(CCustomFlipview &view, const AutoFlipOptions &options); // from the shown spread

    void Play(); // the first leaf turns at once
    void Stop();

signals:
    void clicked(); // into the book: it has stopped
    void reachedEnd(int endAction); // StopAtEnd or Exit; the owner ends the run, or the program

public slots:
    void HandleOnTimer();

protected:
    void customEvent(QEvent *event) override;

private:
    bool CheckAutoFlip(); // true when the user has clicked into the book

    TAutoFlipRecord m_Record;
    QTimer m_Timer;
    bool m_isStopped = true;
    bool m_SavedFlipSound = false; // the album's own
    CCustomFlipview &m_View;
};

#pragma once

#include <QEvent>
#include <QString>

#include <utility>

// Every event number of the editor. A customEvent() switches over int(event->type()) and ignores
// the numbers that are not its own.
enum EventNumber : int {
    // To the book view.
    ResetPagesEvent = 1103, // CMsgEvent, first: the page to show
    ShowFirstPageEvent = 1104, // as soon as no leaf turns any more
    FlipToPageEvent = 1105, // CCustomEvent, text: the page number
    ContentsReorderedEvent = 1106,
    AddFilesEvent = 1107, // sent, not posted: the files in CDragFiles become pages
    RemovePagesEvent = 1108, // sent, not posted: the selected pages leave the book

    // To the application object: idle work pauses while a page loads or a leaf turns.
    StartTickEvent = 1113,
    StopTickEvent = 1114,

    // To the page renderer, from the animation thread: a frame is ready to be drawn.
    FrameAdvancedEvent = 1117,

    // To the main window.
    OpenChosenPathEvent = 1118, // opens what CApplication::pathToOpen() names
    OpenAlbumEvent = 1193, // the viewer's: opens what CApplication::pathToOpen() names
    RefreshStateEvent = 1200, // toolbar and menus, after a navigation
    BookLoadedEvent = 1201, // finishes the opening of a book
    ToggleAutoFlipEvent = 1204,

    RestartAutoFlipEvent = 1203, // to the auto-flip timer
    SavePageEvent = 1205, // to the page editor, after an edit
    EndAnnotationEvent = 1208, // to the annotation tool

    // Messages in a worker's own queue: the first number plus an interactive flip command.
    FirstThreadMessage = 1000,
    LastThreadMessage = 1300,
};

// An event with two numbers.
class CMsgEvent final : public QEvent
{
public:
    explicit CMsgEvent(EventNumber number, long first = 0, long second = 0)
        : QEvent(Type(number))
        , first(first)
        , second(second)
    {
    }

    const long first;
    const long second;
};

// An event with a text.
class CCustomEvent final : public QEvent
{
public:
    CCustomEvent(EventNumber number, QString text)
        : QEvent(Type(number))
        , text(std::move(text))
    {
    }

    const QString text;
};

#pragma once

class QRect;
class RtfEditField;

// The page editing widget, as the annotation tool sees it. Implemented by a QWidget, which is what
// CAnnoTool::EditAnnotation is given. Its rectangle bounds the edit field.
class IAnnoPage
{
public:
    virtual ~IAnnoPage() = default;

    virtual void setAnnoEditing(bool editing) = 0; // off once a changed text has been handed over
    // The edit field was moved or resized to rect, in coordinates of the field's parent (the book
    // view): the annotation under edit follows.
    virtual void MoveItemToEditPos(const QRect &rect) = 0;
    // The annotation under edit takes field->saveText() as its RTF and field->text() as its rich
    // text. Called at the end of editing, only when the user has changed the text.
    virtual void saveModifiedText(RtfEditField *field) = 0;
};

// The book view, as the annotation tool sees it: while an annotation is edited, a mouse press on
// the book is only noted, and ends the editing. Implemented by the main window.
class IAnnoClicks
{
public:
    virtual ~IAnnoClicks() = default;

    virtual void setNoteClicksOnly(bool on) = 0; // off also forgets a noted click
    virtual bool isClickNoted() const = 0;
};

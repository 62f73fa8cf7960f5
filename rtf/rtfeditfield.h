#pragma once

#include "rtf/rtftarget.h"

#include <QBasicTimer>
#include <QPointer>
#include <QTextEdit>

class CAnnoTool;
class QMenu;
class RtfState;

// The one field in which the user edits the text of an annotation, lying over the book view. A
// drag of its border moves it, a drag of its bottom-right corner resizes it, always within the
// page. Child of the book view, hidden until CAnnoTool::EditAnnotation shows it.
class RtfEditField final : public QTextEdit, public RtfTarget
{
    Q_OBJECT
public:
    explicit RtfEditField(QWidget *parent = nullptr);

    void load(const QString &richText); // replaces the text; it then counts as not modified
    QString saveText() const; // the text as RTF
    QString text() const; // the text as rich text, equal to RichTextFromRtf(saveText())
    bool isModified() const;
    void setModified(bool modified);

    void setPaper(const QColor &color);
    void setPageWidget(QWidget *page); // bounds moving and resizing; null: neither is possible
    void setToolWindow(CAnnoTool *tool);

    void Export(RtfTarget *target) const override;
    bool PostProcess() override { return true; }
    bool PreProcess() override { return true; }
    void setState(const RtfState &, bool) override { }
    void write(const QString &) override { }
    void setBullet() override { }

    QMenu *createPopupMenu(); // deletes itself when it closes

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void timerEvent(QTimerEvent *event) override;
    bool canInsertFromMimeData(const QMimeData *source) const override;
    void insertFromMimeData(const QMimeData *source) override;
    QMimeData *createMimeDataFromSelection() const override;
    QVariant loadResource(int type, const QUrl &name) override;

private:
    enum class Drag { None, Resize, Move };

    void SetMouseCursor(const QPoint &pos);
    QRect pageArea() const; // in the parent's coordinates
    void dragTo(const QPoint &parentPos);
    void endDrag();

    QPointer<QWidget> m_page;
    QPointer<CAnnoTool> m_tool;
    Drag m_drag = Drag::None;
    QRect m_dragStartGeometry;
    QPoint m_dragStartPoint; // in the parent's coordinates
    QBasicTimer m_moveTimer; // tells the page of a move once per turn of the event loop
};

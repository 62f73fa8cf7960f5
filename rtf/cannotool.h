#pragma once

#include <QMainWindow>
#include <QPointer>
#include <QTimer>

class IAnnoClicks;
class QAction;
class QComboBox;
class QKeyEvent;
class QToolButton;
class RtfEditField;

// The floating window "Annotation" that formats the text in the annotation edit field. It also
// begins and ends the editing: 100 ms after a click on the book at the latest, a modified text is
// back on its page. One per main window, which is its parent; event 1208 ends the editing.
class CAnnoTool final : public QMainWindow
{
    Q_OBJECT
public:
    CAnnoTool(IAnnoClicks *book, QWidget *mainWindow);

    void doConnections(RtfEditField *field); // once, before anything else

    // Opens the field over an annotation. page is also an IAnnoPage; fieldGeometry is the
    // annotation's rectangle in coordinates of the field's parent (the book view). End a running
    // edit with HideAnnotation before the page turns to another annotation.
    void EditAnnotation(QWidget *page, const QString &richText, const QRect &fieldGeometry,
                        const QString &backgroundColor);
    // Ends the editing at once and hands a modified text to the page. To be called before the
    // page widget goes, or the text is lost.
    void HideAnnotation();
    bool isEditing() const; // this window may be hidden meanwhile

    void setAnnoMovingState(); // lets the annotation follow the field
    void takeTypedSize(); // if any; before the selection changes
    void showToolBar(); // hides the window when it is shown, else shows it
    static bool pasteAvailable();
    QAction *actionForKey(const QKeyEvent *event) const; // null when no action has that shortcut

protected:
    bool event(QEvent *event) override;
    void customEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void setupEditActions();
    void setupTextActions();
    void StartCheckEditField();
    void HandleOnTimer();
    void returnToField(); // the user goes on typing after each choice
    void placeBesideField();

    void textFamily(const QString &family);
    void textSize(const QString &size);
    void textBullet();
    void slotColor();
    void setTextColor(const QColor &color);
    void fontChanged();
    void paragraphChanged();

    IAnnoClicks *m_book;
    QPointer<RtfEditField> m_field;
    QPointer<QWidget> m_pageWidget; // of the annotation under edit
    QTimer m_watchTimer;

    QAction *m_undo = nullptr;
    QAction *m_redo = nullptr;
    QAction *m_copy = nullptr;
    QAction *m_cut = nullptr;
    QAction *m_paste = nullptr;
    QAction *m_bold = nullptr;
    QAction *m_italic = nullptr;
    QAction *m_underline = nullptr;
    QAction *m_left = nullptr;
    QAction *m_center = nullptr;
    QAction *m_right = nullptr;
    QAction *m_justify = nullptr;
    QAction *m_bullet = nullptr;
    QComboBox *m_family = nullptr;
    QComboBox *m_size = nullptr;
    QToolButton *m_currentColor = nullptr;
};

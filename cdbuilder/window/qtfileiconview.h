#pragma once

#include <QListWidget>

namespace cdbuilder
{

class CImplCindral;

// The albums on the shelf of the open CD project. Albums are added here: each is asked about that
// would replace another.
class QtFileIconView final : public QListWidget
{
    Q_OBJECT
public:
    QtFileIconView(CImplCindral *shelf, QWidget *parent);

    void Refresh(); // the selected album stays selected
    QString getCurrentSelectedItem() const; // its name; empty when none is selected

    // Puts an album on the shelf and gives its name there, or nothing when it was not added.
    QString AddOpfFile(const QString &path);

    void endRename(); // a name that is being typed counts before a command is carried out

signals:
    void optionsRequested();

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    void addDropped(const QList<QUrl> &urls);
    void rename(const QString &oldName, const QString &text);
    QString askNewName(); // free and allowed; empty when the user gives up
    bool isOnShelf(const QString &name) const; // in any case
    void select(const QString &name);

    CImplCindral *m_shelf;
};

} // namespace cdbuilder

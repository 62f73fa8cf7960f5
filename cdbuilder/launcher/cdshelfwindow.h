#pragma once

#include <QTimer>
#include <QWidget>

class QAbstractButton;

namespace cdbuilder
{

struct AlbumCd;
class CShelf;

// The albums of a CD on their bookshelf. A click opens one.
class CdShelfWindow final : public QWidget
{
    Q_OBJECT
public:
    CdShelfWindow(const AlbumCd &cd, const QString &styleFile);

    void select(int album); // as the one that the user has looked at last

signals:
    void albumChosen(int album);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    int m_booksPerLayer;
    int m_layers;
    CShelf *m_shelf;
    QList<QAbstractButton *> m_books;
    int m_clicked = 0; // the album that opens when the time for a double-click is over
    QTimer m_doubleClick;
};

} // namespace cdbuilder

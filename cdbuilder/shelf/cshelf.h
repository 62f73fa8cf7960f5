#pragma once

#include "cdbuilder/shelf/shelfstyle.h"

#include <QImage>
#include <QWidget>

class QPainter;

namespace cdbuilder
{

// Shows an empty bookshelf of a style, stretched to the widget's size. The operations that change
// the style write the style file too.
class CShelf final : public QWidget
{
public:
    using QWidget::QWidget;

    void init(int booksPerLayer, int layers);

    // Shows the style in this file, which the next operations change. A file that cannot be read
    // leaves the shelf as it is.
    void SetShelfStyle(const QString &path);

    // These return false, and change nothing, when a file cannot be read or written.
    bool ChangeShelfStyle(const QString &source); // but for a background that the user chose
    bool ResetShelfStyle(const QString &source); // whole
    bool SetShelfBackground(const QString &picture);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool store(const ShelfStyle &style);
    void show(const ShelfStyle &style);
    void DrawSelf(QPainter &painter) const;
    QSize shelfSize() const; // in the shelf's own pixels

    QString m_path;
    ShelfStyle m_style;
    std::array<QImage, 10> m_pictures; // of the parts
    int m_booksPerLayer = 4;
    int m_layers = 4;
};

} // namespace cdbuilder

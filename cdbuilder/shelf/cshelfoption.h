#pragma once

#include <QDialog>

class QSpinBox;

namespace cdbuilder
{

class CShelf;

// Edits the size and the look of a project's bookshelf. The look is stored in the project's style
// file at once, the caller stores the size after OK.
class CShelfOption final : public QDialog
{
    Q_OBJECT
public:
    // The shelf cannot get too small for the albums that stand on it.
    CShelfOption(const QString &styleFile, int albums, QWidget *parent);

    void SetShelfLayerandBooksPerLayer(int layers, int booksPerLayer); // -1: as it is
    // The highest places in use, from 0.
    void SetMaxPosLayer(int position, int layer);

    int layers() const { return m_layers; }
    int booksPerLayer() const { return m_booksPerLayer; }

private:
    void spinBoxNumofLevel_valueChanged(int layers);
    void pushButtonBackground_clicked();
    void pushButtonStyle_clicked();
    void pushButtonDefault_clicked();
    void pushButtonOK_clicked();
    void tellIfUnchanged(bool isChanged);

    int m_albums;
    int m_layers = 4;
    int m_booksPerLayer = 4;
    CShelf *m_shelf;
    QSpinBox *spinBoxNumofLevel;
    QSpinBox *spinBoxNumperLevel;
};

} // namespace cdbuilder

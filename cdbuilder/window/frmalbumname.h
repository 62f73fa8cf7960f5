#pragma once

#include <QDialog>

class QLineEdit;

namespace cdbuilder
{

inline constexpr int LongestAlbumName = 48;
int longestNewName(const QString &oldName); // an album may have come with more: it stays

// Whether an album on a CD may have the name. Tells the user when it holds a character that some
// computers refuse.
bool checkAlbumName(QWidget *parent, const QString &name);

// Asks for an album's new name.
class frmAlbumName final : public QDialog
{
    Q_OBJECT
public:
    frmAlbumName(const QString &name, QWidget *parent);

    QString name() const;

private:
    void slotOk();

    QLineEdit *txtAlbumName;
};

} // namespace cdbuilder

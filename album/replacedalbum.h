#pragma once

#include <QList>
#include <QString>

// An album whose name another one gets. It goes to the Trash, package and folder under their own
// names, and comes back unless the new one is finished.
class ReplacedAlbum
{
public:
    explicit ReplacedAlbum(const QString &packagePath);
    ~ReplacedAlbum();
    Q_DISABLE_COPY_MOVE(ReplacedAlbum)

    // False: the Trash does not take it, and it is as it was. True also when there is none.
    bool moveToTrash(bool withFolder);
    void leaveInTrash() { m_moved.clear(); }

    QString refusal() const; // what the user must hear then

private:
    struct Moved {
        QString path;
        QString placeInTrash;
    };

    const QString m_packagePath;
    QList<Moved> m_moved;
};

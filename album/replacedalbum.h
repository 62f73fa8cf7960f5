#pragma once

#include <QString>

// An album whose name another one gets. It goes to the Trash, package and folder under their own
// names, and comes back unless the new one is finished. The package also stays in its place until
// the new one takes that: whenever the program is stopped, there is one.
class ReplacedAlbum
{
public:
    explicit ReplacedAlbum(const QString &packagePath);
    ~ReplacedAlbum();
    Q_DISABLE_COPY_MOVE(ReplacedAlbum)

    // False: the Trash does not take it, and it is as it was. True also when there is none.
    bool moveToTrash(bool withFolder);
    void leaveInTrash();

    QString refusal() const; // what the user must hear then

private:
    const QString m_packagePath;
    QString m_packageInTrash; // empty: nothing of it is there
    QString m_folderInTrash;
};

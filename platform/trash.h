#pragma once

class QString;

// The desktop's Trash: the user's own, or on another disk the one that lies there. What is moved
// there keeps its name, with a number where that is taken, and a note tells its old place.

// Moves a file or folder there. When that fails it stays where it is. Tells where it lies now.
bool MoveToTrash(const QString &path, QString *placeInTrash = nullptr);

// Undoes that. False when it could not be moved back; it is still in the Trash then.
bool TakeFromTrash(const QString &placeInTrash, const QString &path);

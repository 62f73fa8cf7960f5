#pragma once

class QString;

// The desktop's Trash: the user's own, or on another disk the one that lies there. What is moved
// there keeps its name, with a number where that is taken, and a note tells its old place.

// Moves a file or folder there. When that fails it stays where it is. Tells where it lies now.
bool MoveToTrash(const QString &path, QString *placeInTrash = nullptr);

// Leaves a small file where it is and puts it into the Trash all the same. A new one can then take
// its place at one stroke: whenever the program is stopped, there is one of that name.
bool CopyToTrash(const QString &path, QString *placeInTrash = nullptr);

// Moves a file or folder there and puts a new one, of the same disk, in its place: at one stroke
// where the disk can do that. On false both are where they were.
bool SwapIntoTrash(const QString &path, const QString &newOne);

// After one of these has failed: a paragraph for the message when the disk has no Trash and none
// can be made, as where its top folder belongs to somebody else. Otherwise empty.
QString WhyNoTrash(const QString &path);

// Undoes the first two. False when it could not be moved back; it is still in the Trash then.
bool TakeFromTrash(const QString &placeInTrash, const QString &path);
void RemoveFromTrash(const QString &placeInTrash); // a file that was copied there

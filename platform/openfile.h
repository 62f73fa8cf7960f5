#pragma once

class QString;

// Opens a file or folder in the program that the user prefers for it. False when there is none.
bool openFile(const QString &path);

// Opens a web or mail address in the user's browser or mail program.
bool openUrl(const QString &url);

// Moves a file or folder to the desktop's Trash. When that fails it stays where it is. Tells where
// it lies now.
bool MoveToTrash(const QString &path, QString *placeInTrash = nullptr);

// Undoes that. False when it could not be moved back; it is still in the Trash then.
bool TakeFromTrash(const QString &placeInTrash, const QString &path);

#pragma once

class QString;

// Opens a file or folder in the program that the user prefers for it. False when there is none.
bool openFile(const QString &path);

// Opens a web or mail address in the user's browser or mail program.
bool openUrl(const QString &url);

#pragma once

#include "Kernel/capplication.h"

// Message boxes of all programs. Texts are plain: a file may be called "<b>a</b>.opf".

void showMessage(QWidget *parent, const QString &text, const QString &title = g_sCaption);
void showWarning(QWidget *parent, const QString &text, const QString &title = g_sCaption);
void showError(QWidget *parent, const QString &text); // titled "Critical Error"
// A text and, below it, the files it is about. What follows them begins with an empty line.
void showFileList(QWidget *parent, const QString &text, const QStringList &files,
                  const QString &end = {});
// Opens a page of the help, a path below the programs' folder, or tells that it cannot.
void showHelpPage(QWidget *parent, const QString &page);
// Returns at once, for what goes wrong while nothing may wait.
void openWarning(QWidget *parent, const QString &text);

// Closing the box in any other way counts as No.
bool askYesNo(QWidget *parent, const QString &caption, const QString &text, bool isYesDefault);

namespace CUtil
{
bool CheckLegalFilename(QWidget *parent, const QString &name); // tells the user when it is not
}

#pragma once

class QString;
class QWidget;

// Message boxes of the commands. Texts are plain: a file may be called "<b>a</b>.opf".

void showMessage(QWidget *parent, const QString &text);

// Closing the box in any other way counts as No.
bool askYesNo(QWidget *parent, const QString &caption, const QString &text, bool isYesDefault);

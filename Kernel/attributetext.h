#pragma once

#include <QRgb>
#include <QString>

// The value of a name in a text of named values, such as "10" for "top" in "top: 10 bottom: 20".
// Values that hold blanks stand in square brackets and keep them. Empty when there is none.
QString GetAttributeFromString(const QString &text, const QString &name);

bool isDigit(const QString &text); // only decimal digits; also true for an empty text

// "#rrggbb", "$bbggrr", or a plain number in blue-green-red order. Opaque; no number gives black.
QRgb GetColorFromString(const QString &text);

#pragma once

#include <QRgb>
#include <QString>

// The value of a name in a text of named values, such as "10" for "top" in "top: 10 bottom: 20".
// Values that hold blanks stand in square brackets and keep them. Empty when there is none.
QString GetAttributeFromString(const QString &text, const QString &name);

// Old albums may hold punctuation as "%20" and the like. Other characters stay escaped.
QString DecodeEscapes(QString text);

// Takes the next word off the text or, with a delimiter, all up to that character, blanks included.
// White space before it is skipped; the character that ends it goes as well.
QString NextToken(QString &text, QChar delimiter = {});

// Which background text applies: the stored one; "texture:" with the default picture when there is
// none, or when the picture that it names is missing; else nothing.
QString BackgroundToUse(const QString &stored, const QString &defaultPicture);

bool isDigit(const QString &text); // only decimal digits; also true for an empty text

// "#rrggbb", "$bbggrr", or a plain number in blue-green-red order. Opaque; no number gives black.
QRgb GetColorFromString(const QString &text);

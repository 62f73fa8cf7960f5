#pragma once

#include <QColor>
#include <QString>

// The formatting that applies to the text at one point of a document. A plain value.
class RtfState
{
public:
    // Whether font, size, colour, bold, italic, underline and alignment are the same.
    bool isEqual(const RtfState &other) const;
    void setPlain(); // character attributes off, text black; font, size and paragraph stay
    void setEncoding(const QString &kind, int number);
    // The text of an escaped byte, or of two that belong together; empty where the encoding has
    // none.
    QString Decode(const QByteArray &bytes) const;
    bool needsSecondByte(int byte) const; // to be a character
    static QString DecodeUnicode(int number); // one UTF-16 unit, counted modulo 65536

    int alignment = 1; // Qt alignment flags: 1 left, 2 right, 4 centred, 8 justified
    QColor backgroundColor = QColor(255, 255, 255);
    bool bold = false;
    bool capitals = false;
    int textEncoding = 0; // of escaped bytes: 0 is Mac Roman, the others are in rtfstate.cpp
    int documentEncoding = 0; // for fonts that name none
    double expansion = 0; // extra character spacing in points
    QString fontFamily = QStringLiteral("System");
    QColor textColor = QColor(0, 0, 0);
    bool italic = false;
    bool outline = false;
    bool shadow = false;
    bool smallCapitals = false;
    double fontSize = 12; // points
    bool underline = false;
    int bullet = -1; // -1: no bullet; any other value: the paragraph is a bulleted item
};

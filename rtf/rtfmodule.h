#pragma once

#include <QString>

class RtfState;

// The reading steps that all readers of RTF share. Each works on the whole text and moves the
// read position forward, never past the end.
namespace RtfModule
{

// Reads the control word, symbol or escape after a backslash. The parameter is 1 for a word
// without a number, the byte of an escape ("'"), and left alone for a symbol.
void RtfParseCommand(const QString &text, qsizetype &pos, QString &word, int &parameter);
void RtfSkipData(const QString &text, qsizetype &pos, int count); // the raw data after \bin
void RtfIgnoreCommand(const QString &text, qsizetype &pos); // to the next closing brace

enum class Bullets { Skip, Find };
// Skips the rest of the group, whose closing brace stays unread. Bullets::Find ends the skip
// early on the backslash of the group's own \pn, which defines a paragraph's bullet.
void RtfIgnoreGroup(const QString &text, qsizetype &pos, Bullets bullets);

void RtfParseBulletCommand(const QString &text, qsizetype &pos, RtfState &state); // after \pn
QString RtfParseLabel(const QString &text, qsizetype &pos); // a name up to its semicolon

} // namespace RtfModule

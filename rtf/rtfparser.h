#pragma once

#include "rtf/rtfstate.h"
#include "rtf/rtftables.h"

#include <QHash>
#include <QList>
#include <QString>

#include <optional>
#include <vector>

class RtfTarget;

// One style of a document: the control words that it stands for.
class RtfStyleSheet
{
public:
    static constexpr int none = 222;

    void parse(const QString &text, qsizetype &pos); // after the entry's opening brace

    struct Command {
        QString word;
        int parameter;
    };
    QList<Command> commands;
    int number = none;
    int basedOn = none;
};

// Reads one RTF document, of this program or any other, and drives a target with its text and
// formatting. No input makes it fail: what it does not know, it passes over.
class RtfParser
{
public:
    void parse(const QString &text, int start, RtfTarget *target);

private:
    struct Group {
        RtfState state;
        int fallbackLength = 1; // characters after a \u for readers without Unicode
    };

    bool readNext(); // false at a closing brace that nothing opened
    void closeGroup();
    void DoCommand(const QString &word, int parameter);
    bool applyFormat(const QString &word, int parameter); // false when it is no formatting word
    bool runFormat(const QString &word, int parameter);
    bool readDestination(const QString &word);
    bool writeSymbol(const QString &word, int parameter);
    QString readEscaped(int firstByte);
    void skipFallback();
    void readFontTable();
    void ParseStyleSheet();
    void ApplyStyle(int number);
    void tellState();

    RtfTarget *m_target = nullptr;
    QString m_text;
    qsizetype m_pos = 0;
    int m_defaultFont = 0;
    std::optional<RtfFont> m_fonts;
    std::optional<RtfColor> m_colors;
    std::vector<Group> m_groups; // the last one is the current
    QList<RtfStyleSheet> m_styles;
    QHash<int, qsizetype> m_styleWithNumber; // the first of each number
};

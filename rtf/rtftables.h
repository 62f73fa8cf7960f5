#pragma once

#include <QColor>
#include <QHash>
#include <QList>
#include <QString>

// The fonts of an RTF document, which its text names by number.
class RtfFont
{
public:
    void addFont(const QString &name); // numbers from 1, chooses family word and character set
    int count() const { return int(m_entries.size()); }
    int getId(const QString &name) const; // -1 when the table has no such font
    int getCharset(int number) const; // -1: the font names none, or is not there
    QString getFont(int number) const; // a family name to use, "System" when there is none
    QString getString() const; // the table as RTF
    // Reads on after \fonttbl. False when the text ends early.
    bool parse(const QString &text, qsizetype &pos);

private:
    struct Entry {
        int charset = -1;
        QString family = QStringLiteral(" ");
        int number = 0;
        QString name = QStringLiteral(" ");
    };

    void append(const Entry &entry);
    const Entry *find(int number) const;

    QList<Entry> m_entries;
    QHash<int, qsizetype> m_firstWithNumber;
};

// The colours of an RTF document, numbered from 0.
class RtfColor
{
public:
    void addColor(const QColor &color) { m_colors.append(color); }
    QColor getColor(int number) const; // black outside the table
    int getId(const QColor &color) const { return int(m_colors.indexOf(color)); }
    QString getString() const; // the table as RTF
    void parse(const QString &text, qsizetype &pos); // after \colortbl

private:
    QList<QColor> m_colors;
};

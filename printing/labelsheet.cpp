/*
 * Turns the text of a template file into label sheets and works out where their labels lie on the
 * paper. The text is first split into sections of keys and values; the counts in the "print
 * template" section then decide which of the numbered portrait and landscape sections become
 * sheets. A sheet that lacks values is returned all the same, so a caller has to look at
 * isComplete before using it.
 */
#include "printing/labelsheet.h"

#include <QHash>
#include <QStringList>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace
{

constexpr int MostLabels = 200; // in a row or column: more than any paper holds

using Section = QHash<QString, QString>; // values by key, names in lower case

QHash<QString, Section> readSections(const QString &text)
{
    QHash<QString, Section> sections;
    Section ignored; // a second section of the same name
    Section *current = nullptr;
    for (const QString &rawLine : text.split(u'\n')) {
        const QString line = rawLine.endsWith(u'\r') ? rawLine.chopped(1) : rawLine;
        const QString trimmed = line.trimmed();
        if (trimmed.startsWith(u'[')) {
            const QString name = trimmed.mid(1, trimmed.indexOf(u']') - 1).trimmed().toLower();
            // Inserting a section may move the others within the hash, so the old pointer is
            // worthless after it. It is replaced in the same step.
            current = sections.contains(name) ? &ignored : &sections[name];
        } else if (const qsizetype equals = line.indexOf(u'='); current && equals >= 0) {
            const QString key = line.left(equals).trimmed().toLower();
            // The first value of a key stays. It ends at a second equals sign, so "name=a=b" gives
            // "a", and spaces around it are kept.
            if (!current->contains(key))
                current->insert(key, line.section(u'=', 1, 1));
        }
    }
    return sections;
}

// The number that the text begins with.
double leadingNumber(const QString &text)
{
    const QByteArray bytes = text.trimmed().toLatin1();
    // from_chars() knows no leading plus. It stops at the first character that does not fit: "+0.5
    // in" gives 0.5.
    const char *const start = bytes.constData() + (bytes.startsWith('+') ? 1 : 0);
    double number = 0;
    std::from_chars(start, bytes.constData() + bytes.size(), number);
    // The words "inf" and "nan" are read as numbers too, and would spoil all later sums.
    return std::isfinite(number) ? number : 0;
}

LabelSheet readSheet(const Section &section, bool isLandscape)
{
    LabelSheet sheet;
    sheet.isLandscape = isLandscape;
    sheet.isComplete = true;
    // A missing key leaves the struct's default. A value that is no number gives 0 and still
    // counts as present.
    const auto read = [&](const char *key, auto set) {
        const auto found = section.constFind(QString::fromLatin1(key));
        if (found == section.cend())
            sheet.isComplete = false;
        else
            set(*found);
    };
    read("name", [&](const QString &value) { sheet.name = value; });
    for (const auto &[key, field] : {std::pair {"number across", &sheet.across},
                                     {"number down", &sheet.down},
                                     {"position", &sheet.position}})
        read(key, [field = field](const QString &value) { *field = value.toInt(); });
    for (const auto &[key, field] : {std::pair {"label width", &sheet.labelWidth},
                                     {"label height", &sheet.labelHeight},
                                     {"top margin", &sheet.topMargin},
                                     {"side margin", &sheet.sideMargin},
                                     {"horizontal pitch", &sheet.horizontalPitch},
                                     {"vertical pitch", &sheet.verticalPitch}})
        read(key, [field = field](const QString &value) { *field = leadingNumber(value); });
    // Negative counts stay as they are; the loops in labels() then give nothing.
    sheet.across = std::min(sheet.across, MostLabels);
    sheet.down = std::min(sheet.down, MostLabels);
    return sheet;
}

} // namespace

QList<QRectF> LabelSheet::labels() const
{
    QList<QRectF> labels;
    for (int column = 0; column < across; ++column) {
        for (int row = 0; row < down; ++row)
            labels.append({sideMargin + column * horizontalPitch, topMargin + row * verticalPitch,
                           labelWidth, labelHeight});
    }
    return labels;
}

QList<QRectF> LabelSheet::labelsWithPicture() const
{
    const QList<QRectF> all = labels();
    // With 4 labels down, position 5 is the top one of the second column. A position past the last
    // label gives an empty list.
    return position > 0 ? all.mid(position - 1, 1) : all;
}

bool LabelSheet::isTurned(QSizeF picture) const
{
    return (picture.width() > picture.height() && labelWidth < labelHeight)
        || (picture.width() < picture.height() && labelWidth > labelHeight);
}

QList<LabelSheet> readLabelSheets(const QString &text)
{
    const QHash<QString, Section> sections = readSections(text);
    const Section counts = sections.value(QStringLiteral("print template"));
    QList<LabelSheet> sheets;
    for (const bool isLandscape : {false, true}) {
        const QString kind = isLandscape ? QStringLiteral("landscape") : QStringLiteral("portrait");
        const int count = counts.value(kind + QStringLiteral(" templates")).toInt();
        QList<int> numbers;
        // Goes through the sections that exist, so gaps in the numbering are skipped and a huge
        // count costs no time.
        for (auto it = sections.keyBegin(); it != sections.keyEnd(); ++it) {
            const int number = it->startsWith(kind) ? it->mid(kind.size()).toInt() : 0;
            // Comparing with the rebuilt name drops "portrait01", which would otherwise list
            // number 1 a second time.
            if (number > 0 && number <= count && *it == kind + QString::number(number))
                numbers.append(number);
        }
        // The hash has no order of its own.
        std::sort(numbers.begin(), numbers.end());
        for (const int number : std::as_const(numbers))
            sheets.append(readSheet(sections[kind + QString::number(number)], isLandscape));
    }
    return sheets;
}

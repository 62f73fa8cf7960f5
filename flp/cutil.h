#pragma once

#include <QRect>
#include <QStringList>

#include <optional>

struct _EImgFrame;

// Small text, file and layout functions of the page files. Names in page files are found without
// regard to case, the first occurrence counts, and a value that is not found is an empty text.
namespace CUtil
{

// Collects an element from its first line (given apart: it may have lost what stood before the
// element) up to the line that holds the end mark. i moves to that line, or behind the last one.
QString LocatePostfix(const QStringList &lines, qsizetype &i, const QString &firstLine,
                      QStringView endMark, bool joinWithLineFeed);

QString GetTag(QStringView name, QStringView text); // "name:value;"
QString GetQuote(QStringView name, QStringView text); // name="value", with the quotes
QString GetURL(QStringView text, QStringView name); // name="file"
QString GetLink(QStringView tag); // the first quoted value
QString GetStyle(const QString &tag); // its STYLE; the whole tag when it has none
int CheckExcept(QStringView value, int reference); // a number, or a percentage of the reference
QRect GetBounds(QStringView text, QSize reference);
QString GetBackground(QStringView head);
QString GetAnnoContent(const QString &text);
_EImgFrame GetFrame(QStringView element);

// The lines of a page file that are not empty; nothing when it cannot be read.
std::optional<QStringList> LoadFromFile(const QString &path);
bool SaveToFile(const QStringList &lines, const QString &path);
// "base.flp" in the folder, or with the first free number behind the base.
QString GetNonExistingFile(const QString &folder, const QString &base,
                           const QString &extension = QStringLiteral("flp"));

// The largest size of these proportions that fits into the box.
QSize GeneralFitImageSize(QSize size, QSize box, bool enlarge);
// Moves a rectangle into the area, and shrinks it when it is too large.
QRect AdjustBounds(const QRect &rect, QSize area, int margin);

} // namespace CUtil

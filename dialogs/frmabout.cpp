/*
 * Paints a picture and a build line, both read once in the constructor, so that a repaint touches
 * no file.
 */
#include "dialogs/frmabout.h"

#include "Kernel/files.h"

#include <QPainter>
#include <QRegularExpression>

namespace
{

// The text that follows a key in a property list.
QString valueOf(const QString &list, const QString &key)
{
    // The key goes into the pattern as it is, so it must hold no special characters. Without a
    // match the result is empty.
    const QRegularExpression pattern(key + "</key>\\s*<string>([^<]*)</string>");
    return pattern.match(list).captured(1);
}

QString buildLine(const QString &propertyList)
{
    // A list that cannot be read counts as empty text, and then no line is shown. Version 2.1 with
    // build 7 gives "(Build Number - 2.1.7)".
    const QString list = ReadLocalText(propertyList).value_or(QString());
    const QString version = valueOf(list, "CFBundleShortVersionString");
    const QString build = valueOf(list, "CFBundleVersion");
    if (version.isEmpty() || build.isEmpty())
        return {};
    return QStringLiteral("(Build Number - %1.%2)").arg(version, build);
}

} // namespace

frmAbout::frmAbout(QWidget *parent, const QString &picture, const QString &propertyList,
                   QPoint textPlace)
    : QDialog(parent)
    , m_picture(MakeFullPath(picture, AppFolder()))
    , m_buildLine(buildLine(MakeFullPath(propertyList, AppFolder())))
    , m_textPlace(textPlace)
{
    setObjectName("frmAbout");
    setWindowTitle(tr("About"));
    setFixedSize(355, 350);
}

void frmAbout::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_picture);
    painter.drawText(m_textPlace, m_buildLine);
}

void frmAbout::mousePressEvent(QMouseEvent *)
{
    accept();
}

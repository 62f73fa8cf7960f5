#include "dialogs/frmabout.h"

#include "Kernel/files.h"

#include <QPainter>
#include <QRegularExpression>

namespace
{

// The text that follows a key in a property list.
QString valueOf(const QString &list, const QString &key)
{
    const QRegularExpression pattern(key + "</key>\\s*<string>([^<]*)</string>");
    return pattern.match(list).captured(1);
}

QString buildLine()
{
    const QString list =
        ReadLocalText(AppFolder() + "/macLVPro.app/Contents/Info.plist").value_or(QString());
    const QString version = valueOf(list, "CFBundleShortVersionString");
    const QString build = valueOf(list, "CFBundleVersion");
    if (version.isEmpty() || build.isEmpty())
        return {};
    return QStringLiteral("(Build Number - %1.%2)").arg(version, build);
}

} // namespace

frmAbout::frmAbout(QWidget *parent)
    : QDialog(parent)
    , m_picture(AppFolder() + "/System/MacLVPro About.jpg")
    , m_buildLine(buildLine())
{
    setWindowTitle(tr("About"));
    setFixedSize(355, 350);
}

void frmAbout::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.drawPixmap(0, 0, m_picture);
    painter.drawText(170, 70, m_buildLine);
}

void frmAbout::mousePressEvent(QMouseEvent *)
{
    accept();
}

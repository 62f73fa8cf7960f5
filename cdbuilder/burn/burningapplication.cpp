#include "cdbuilder/burn/burningapplication.h"

#include <QDir>
#include <QProcess>
#include <QStandardPaths>

namespace cdbuilder
{

BurningApplication findBurningApplication()
{
    const struct {
        const char *name;
        const char *program;
        const char *argument;
    } known[] = {
        {"K3b", "k3b", "--data"}, {"Brasero", "brasero", "--data"}, {"Xfburn", "xfburn", "-d"}};
    for (const auto &[name, program, argument] : known) {
        const QString path = QStandardPaths::findExecutable(QString::fromLatin1(program));
        if (!path.isEmpty())
            return {QString::fromLatin1(name), path, {QString::fromLatin1(argument)}};
    }
    return {};
}

bool BurningApplication::open(const QString &folder) const
{
    QStringList all = arguments;
    for (const QFileInfo &entry :
         QDir(folder).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
        all += entry.absoluteFilePath();
    return QProcess::startDetached(program, all);
}

} // namespace cdbuilder

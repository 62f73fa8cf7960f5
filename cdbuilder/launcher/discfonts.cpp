// Runs during the build: lays the font files that stand here for the fonts which albums name most
// into the given folder, named after those fonts, and prints where they were. Several files may
// bear the same name and differ in the height of their lines, so Qt itself has to tell which ones
// it takes.

#include <QFile>
#include <QFont>
#include <QGuiApplication>
#include <QHash>
#include <QMap>
#include <QRawFont>
#include <QRegularExpression>

#include <cstdio>

// An open font's file is mapped into memory.
static QStringList openFontFiles()
{
    QFile maps("/proc/self/maps");
    if (!maps.open(QIODevice::ReadOnly))
        return {};
    return QString::fromLocal8Bit(maps.readAll())
        .split('\n')
        .replaceInStrings(QRegularExpression("^[^/]*"), "")
        .filter(QRegularExpression("\\.(otf|ttf|ttc|t1|pfa|pfb)$"));
}

int main(int argc, char *argv[])
{
    const QGuiApplication app(argc, argv);
    const QString folder = app.arguments().value(1);
    QList<QRawFont> fonts;
    QStringList known;
    QMap<QString, QStringList> standsFor; // by file
    QHash<QString, QString> files; // by the name that the font itself bears
    for (const QString family :
         {"Times", "Helvetica", "Courier", "Times New Roman", "Arial", "Courier New"}) {
        for (int style = 0; style < 4; ++style) {
            fonts += QRawFont::fromFont(
                QFont(family, 12, style & 1 ? QFont::Bold : QFont::Normal, style & 2));
            const QString name = fonts.last().familyName() + '/' + fonts.last().styleName();
            for (const QString &file : openFontFiles()) {
                if (known.contains(file))
                    continue;
                known += file;
                files[name] = file;
            }
            if (const QString file = files.value(name); !file.isEmpty())
                standsFor[file] += family;
        }
    }
    int number = 0;
    for (const auto &[file, families] : standsFor.asKeyValueRange()) {
        const QString name =
            QString("%1-%2.%3").arg(families.join(',')).arg(++number).arg(file.section('.', -1));
        if (!QFile::copy(file, folder + '/' + name))
            return 1;
        std::printf("%s\n", qPrintable(file));
    }
    return known.isEmpty() ? 1 : 0;
}

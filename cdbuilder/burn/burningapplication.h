#pragma once

#include <QString>
#include <QStringList>

namespace cdbuilder
{

// Another program on this computer that burns CDs.
struct BurningApplication {
    QString name; // for the user
    QString program; // its path
    QStringList arguments; // before the files

    bool isInstalled() const { return !program.isEmpty(); }
    // Gives it the entries of the folder, so that they lie in the CD's root. False: not started.
    bool open(const QString &folder) const;
};

BurningApplication findBurningApplication(); // the first of those we know

} // namespace cdbuilder

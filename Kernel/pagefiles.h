#pragma once

#include <QStringList>

// The files that a .flp page file names, as full paths.
struct PageFiles {
    QStringList files; // pictures, its paper, and texts kept apart
    QStringList masks; // that crop the pictures
    QStringList links; // what its links lead to
};

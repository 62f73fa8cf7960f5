#pragma once

#include <QString>

class QWidget;

// Asks where to save a file. Returns its path, empty when the user cancelled. Formats are written
// as "Complete (*.opf);;Links only (*.opf)"; the last one is shown first. After a save, index is
// the format that the user has picked, or -1 when they left the choice as it was. Does not ask
// before an existing file is replaced.
QString macGetSaveFileName(const QString &start, const QString &filter, QWidget *parent,
                           const QString &caption, int &index);

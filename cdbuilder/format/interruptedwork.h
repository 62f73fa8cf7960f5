#pragma once

#include <QString>

namespace cdbuilder
{

// What the program could not end in a CD project because it was stopped.

// Where the pictures of an album's pages for the viewer's overview lie, in the folder "Overview".
QString OverviewFolder(const QString &packagePath);

// New pictures are made in this folder among the album's new files, and come with them: a hidden
// folder is not burned.
inline const QString WaitingOverview = QStringLiteral(".overview");

// Puts them in place when the album is there. At worst it has none, and the viewer shows empty
// frames.
void FinishOverview(const QString &packagePath);

// What an album's files, or its pictures, are called while they are deleted.
QString RemovedFolder(const QString &packagePath);

// To be called when a project is opened, after FinishInterruptedSave for each of its albums. Ends
// the removal of albums, and deletes what was gathered for others. The folder ends with "/".
void FinishInterruptedWork(const QString &projectFolder);

} // namespace cdbuilder

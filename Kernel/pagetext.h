#pragma once

#include "Kernel/files.h"

// The text of a page file, or of a text kept apart from it. UTF-8, or as older programs wrote it:
// in the letters under which the files are there whose names are not plain ASCII, or were there
// until they moved. Where no name tells, Windows-1252, or what the user's own language had if the
// text can be nothing from Western Europe. Nothing when it cannot be read. Any thread.
std::optional<QString> ReadPageText(const QString &path, const MovedFiles &moved = {});

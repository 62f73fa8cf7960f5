#pragma once

#include <QString>

// What the pages and files of an album are called in its package.
inline const QString PageMediaType = QStringLiteral("application/x-flp"); // also plain pictures
inline const QString OverviewMediaType = QStringLiteral("application/x-tmb");
inline const QString TocMediaType = QStringLiteral("application/x-toc");
inline const QString IndexMediaType = QStringLiteral("application/x-idx");
inline const QString ResourceMediaType =
    QStringLiteral("application/x-resource"); // textures, music

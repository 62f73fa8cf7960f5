#pragma once

#include <QByteArray>

// Whether the program with this creator code is installed.
bool AppInstalled(quint32 creator);

inline constexpr int LaunchTextTooLong = -50;
inline constexpr int LaunchFailed = -10814;

// Hands a text to a program: to the running copy, else to a new one. The text may have 1023 bytes.
// 0 on success.
int LaunchApp(quint32 creator, const QByteArray &text);

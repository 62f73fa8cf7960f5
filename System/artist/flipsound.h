#pragma once

#include <QByteArray>

// The sound of one leaf being turned, as a WAV file.
QByteArray flipSound();

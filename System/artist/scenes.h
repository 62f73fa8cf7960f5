#pragma once

#include <QImage>

// Shown for a page whose file cannot be read, and for a picture whose file is missing.
QImage unreadablePage();
QImage missingPicture();

QImage aboutPicture();
// On a pure white ground, for the sample album.
QImage postageStamp();

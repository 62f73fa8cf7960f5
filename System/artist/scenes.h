#pragma once

#include <QImage>

// Shown for a page whose file cannot be read, and for a picture whose file is missing.
QImage unreadablePage();
QImage missingPicture();

QImage aboutPicture();
QImage splashPicture(); // shown while an album CD starts
// On a pure white ground, for the sample album.
QImage postageStamp();

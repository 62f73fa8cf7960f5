#pragma once

#include <QImage>

// Shown for a page whose file cannot be read, and for a picture whose file is missing.
QImage unreadablePage();
QImage missingPicture();

QImage aboutPicture();
QImage cdBuilderAboutPicture();
QImage cdLogo(); // of the CD builder's start dialog, on a ground that is flat at the right edge
QImage splashPicture(); // shown while an album CD starts
QImage portraitPicture(); // shows what a watermark looks like
QImage watermarkPicture(); // on a ground of one colour, which is left out
// On a pure white ground, for the sample album.
QImage postageStamp();

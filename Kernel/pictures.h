#pragma once

#include <QImage>
#include <QString>

class QDateTime;
class QImageReader;
class QPainter;

// Marks what does not belong to a picture: around a cropped one, and where a prebuilt thumbnail
// lets the paper of its page show through.
constexpr QRgb OutsidePicture = qRgb(102, 102, 0);

// Whether it is about to read a drawing (SVG). Those may name any other file to be read with them,
// even a device that never ends, so no picture of an album or a disc may be one.
bool NamesOtherFiles(const QImageReader &reader);

// The size of the picture in a file, upright. Invalid when the file does not tell it in advance.
// Any thread.
QSize PictureSize(const QString &path);

// Bits per pixel of the picture as it is read; 0 when it cannot be. Any thread.
int PictureDepth(const QString &path);

// Reads a picture file, known by its content and not by its name, and turns it upright when the
// camera was held sideways. A scaled size saves time and memory. What comes back has no palette and
// may be scaled further. Null on failure. Any thread: one that wants much memory waits for the
// others.
QImage ReadPicture(const QString &path, QSize scaled = {});

// As above, but with its palette, if it has one: to be written to a file again. Any thread.
QImage ReadStoredPicture(const QString &path);

// Scales a picture that may have a palette: QImage::scaled would mix the numbers of its colours.
QImage ScaledPicture(const QImage &picture, QSize size);

// The picture as it looks on white paper: for what knows no transparency, and would show any colour
// in its place.
QImage OnWhite(const QImage &picture);

// The small picture that the camera has put into its notes, turned upright. Null without one of
// that size or more that shows the whole of a picture of the given size. Any thread.
QImage ReadPreview(const QString &path, QSize picture, QSize least);

// When the camera took the picture, by its own clock. Invalid when the file does not tell it. Any
// thread.
QDateTime PictureTakenTime(const QString &path);

// Maker and model of the camera. Empty when the file does not tell them. Any thread.
QString CameraName(const QString &path);

// Writes a picture file. Without a format it is a new state of the picture in that file: it keeps
// its format, what the camera noted, such as the date, and captions and keywords. False: the file
// stays as it was. Any thread.
bool WritePicture(const QString &path, const QImage &picture, QByteArray format = {},
                  int jpegQuality = 95); // Qt's own choice, 75, costs visible detail at every turn

// Turns a picture clockwise about its centre, on a ground of that colour. With enlarge the result
// holds the whole turned picture, else it keeps the size and cuts the corners off. Sizes are even.
// Turns by right angles that hold the whole picture change no pixel of it. Any thread.
QImage rotateimage(const QImage &source, double degrees, bool enlarge, QRgb background);

// The size of a picture that is shown in a room: as large as it fits in its own proportions, never
// enlarged.
QSize fittedSize(QSize picture, QSize room);

// Draws a picture as large as it fits into the box, in its own proportions and not centred.
void PrintImageToPrinter(QPoint position, const QImage &image, QPainter *painter, QSize box);

// Makes the picture transparent where a drawing of the same size is white.
void ProcessTransparentImage(const QImage &drawing, QImage &image);

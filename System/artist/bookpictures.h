#pragma once

#include <QImage>
#include <QMap>

#include <functional>

// Covers and papers of albums and the table they lie on.
inline const QString SampleAlbum = "Vad Uziride"; // has covers of its own, without a title plate
QImage frontCover(const QString &theme);
QImage backCover(const QString &theme);
QImage leftPage();
QImage rightPage();
QImage centerfoldPage();
QImage tableTop();

// Sheets for covers, papers and table tops of the user's own choice.
QMap<QString, std::function<QImage()>> textures();

#pragma once

#include <QColor>
#include <QDir>
#include <QStringList>

#include <optional>

class QWidget;

// What the settings dialogs ask for. The answer is empty when the user cancelled.

QString choosePicture(QWidget *parent, const QString &folder = QDir::homePath(),
                      const QString &caption = {});
QString chooseSoundFile(QWidget *parent);
QStringList chooseSoundFiles(QWidget *parent);
std::optional<QRgb> chooseColour(QWidget *parent, QRgb present = qRgb(255, 255, 255));

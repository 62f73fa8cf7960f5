#pragma once

#include <QList>
#include <QRectF>
#include <QString>

// A sheet of labels, one of the print templates. Lengths are inches on the whole paper.
struct LabelSheet {
    bool isLandscape = false;
    bool isComplete = false; // the file has a value for each field
    QString name = QStringLiteral("Error");
    int across = -1;
    int down = -1;
    int position = -1; // the one label that gets a picture, down the columns from 1; else all do
    double labelWidth = -1;
    double labelHeight = -1;
    double topMargin = -1;
    double sideMargin = -1;
    double horizontalPitch = -1;
    double verticalPitch = -1;

    QList<QRectF> labels() const; // column by column
    QList<QRectF> labelsWithPicture() const;

    // Whether a picture fills a label better after a quarter turn.
    bool isTurned(QSizeF picture) const;
};

// Reads the text of a template file: the portrait sheets in their order, then the landscape ones.
QList<LabelSheet> readLabelSheets(const QString &text);

#pragma once

#include "flp/citem.h"

#include <QImage>

// A text on a page, kept as RTF and drawn as rich text whose sizes follow the shown page.
class CAnnoItem final : public CItem
{
public:
    enum AnnoAlign { Left, Center, Right, Top, Middle, Bottom };

    CAnnoItem(const QString &backgroundColor, const QString &rtf, const QRect &bounds);

    QString backgroundColor() const { return m_backgroundColor; }
    void setBackgroundColor(const QString &color) { m_backgroundColor = color; }
    // The rich text with the sizes that it has on the shown page.
    QString GetRightSizeString() const;
    QString rtf() const { return m_rtf; }
    QString richText() const { return m_richText; }
    void setText(const QString &rtf, const QString &richText); // both say the same
    void convertRTFFile(); // makes the rich text from the RTF
    // The text stands in a file of its own that could not be read; kept for saving.
    void setMissingSource(const QString &reference) { m_missingSource = reference; }

    void AlignText(AnnoAlign align); // moves the display bounds within the page

    void HandleObjResize(QSize newSize, QSize baseSize) override;
    void AdoptLayout() override;
    void ResetLayout() override;
    void Draw(QPainter &painter, QSize page) override;
    void DrawSelectionFrame(QPainter &painter) const override;
    std::unique_ptr<CItem> Clone() const override;
    void Copy() const override;
    void DragObject(QWidget *source) const override;
    void WriteObject(QTextStream &stream, const QString &pageFolder) const override;

private:
    void drawText(QPainter &painter);

    QString m_backgroundColor; // hexadecimal RGB without "#"; empty: the usual blue
    QString m_rtf;
    QString m_richText; // at the page's own size
    double m_textScale = 1; // of the shown text against it
    QString m_missingSource;
    QImage m_textPicture; // the text as last drawn
    QString m_drawnText;
};

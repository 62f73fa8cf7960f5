/*
 * Leads an annotation's RTF to the painted page. RtfParser feeds an RtfConverter, which yields
 * HTML; LoadRichText lays that out in a document, and DrawRichText paints it with a document made
 * anew for each call, so that drawing shares only a constant pattern between threads. The color
 * and escaping functions stand on their own.
 */
#include "rtf/richtext.h"

#include "rtf/rtfconverter.h"
#include "rtf/rtfparser.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextDocument>
#include <QTextList>

namespace
{

// Qt needs a time that grows with the square of a word's length to break it into lines. Invisible
// blanks part such words, between letters that no mark-up holds.
QString withoutEndlessWords(QString richText)
{
    // A word of 5000 letters gets a blank after 2000 and after 4000.
    static const QRegularExpression endless(QStringLiteral("([^\\s<>&;]{2000})"));
    return richText.replace(endless, QStringLiteral("\\1\u200B"));
}

// Qt draws a bullet in the format of its paragraph, which HTML leaves at the document's.
void formatBullets(QTextDocument *document)
{
    document->setUndoRedoEnabled(false);
    for (QTextBlock block = document->begin(); block.isValid(); block = block.next()) {
        // An empty paragraph has no fragment whose format could be taken.
        if (block.textList() && !block.begin().atEnd())
            QTextCursor(block).setBlockCharFormat(block.begin().fragment().charFormat());
    }
    document->setUndoRedoEnabled(true);
}

} // namespace

QString RichTextFromRtf(const QString &rtf)
{
    RtfParser parser;
    RtfConverter converter;
    parser.parse(rtf, 0, &converter);
    return converter.getText();
}

QString EscapeRtfText(const QString &text)
{
    QString escaped;
    escaped.reserve(text.size());
    for (const QChar c : text) {
        if (c > u'~' || c == u'\\' || c == u'{' || c == u'}' || c == u'<')
            escaped += QStringLiteral("\\u%1\\'3f").arg(qint16(c.unicode()));
        else
            escaped += c;
    }
    return escaped;
}

void LoadRichText(QTextDocument *document, const QString &richText)
{
    document->setDocumentMargin(0);
    document->setIndentWidth(20);
    // Qt applies it while reading HTML, so it must precede setHtml.
    document->setDefaultStyleSheet(QStringLiteral("p, ul, li { margin: 0px }"));
    document->setHtml(richText);
    formatBullets(document);
}

void DrawRichText(QPainter *painter, const QRect &bounds, const QString &richText,
                  const QFont &font)
{
    QTextDocument document;
    document.setDefaultFont(font);
    LoadRichText(&document, withoutEndlessWords(richText));
    document.setTextWidth(bounds.width());

    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, Qt::black);
    context.palette.setColor(QPalette::Link, Qt::blue);
    context.clip = QRectF(QPointF(), bounds.size());
    painter->save();
    // bounds is in the painter's coordinates, so clip before translating.
    painter->setClipRect(bounds, Qt::IntersectClip);
    painter->translate(bounds.topLeft());
    document.documentLayout()->draw(painter, context);
    painter->restore();
}

QColor AnnotationColor(const QString &hexadecimal)
{
    // Text that is no hexadecimal number gives 0, black. The alpha is ignored, so FF8000 comes out
    // opaque.
    return hexadecimal.isEmpty() ? QColor(0, 128, 255)
                                 : QColor(QRgb(hexadecimal.toUInt(nullptr, 16)));
}

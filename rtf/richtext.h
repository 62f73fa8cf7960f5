#pragma once

#include <QString>

class QColor;
class QFont;
class QPainter;
class QRect;
class QTextDocument;

// Annotations are stored as RTF and shown as Qt rich text. These functions are the way from one
// to the other and onto the page; editor and CD builder draw annotations through them alone, so
// that a text breaks and sits the same everywhere. For all threads: some draw thumbnails of pages.

// The rich text of an annotation's RTF. Its body tag begins with "<body style"; every run names
// its size as "font-size:", a whole number and "pt".
QString RichTextFromRtf(const QString &rtf);

// Plain text as it has to stand inside RTF (it holds no paragraph marks of its own).
QString EscapeRtfText(const QString &text);

// Loads rich text into a document laid out as annotations are: no margins, tight paragraphs.
void LoadRichText(QTextDocument *document, const QString &richText);

// Draws rich text from the top-left corner of bounds, wrapped at its width and clipped to it.
void DrawRichText(QPainter *painter, const QRect &bounds, const QString &richText,
                  const QFont &font);

// An annotation's background: hexadecimal RGB without "#", the usual blue when empty.
QColor AnnotationColor(const QString &hexadecimal);

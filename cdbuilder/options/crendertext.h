#pragma once

#include <QImage>

class QFont;

namespace cdbuilder::CRenderText
{

// The text as if it were embossed in white paper: only its edges can be seen, dark ones towards the
// upper left and light ones towards the lower right.
QImage GenerateTextPixmap(const QString &text, const QFont &font);

} // namespace cdbuilder::CRenderText

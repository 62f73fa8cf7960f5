#pragma once

#include "rtf/rtfstate.h"
#include "rtf/rtftables.h"
#include "rtf/rtftarget.h"

#include <optional>

// Writes one document as RTF, the form in which pages store their annotations. Text and paragraph
// marks come as ready RTF: whoever writes user text here escapes it first (EscapeRtfText).
class RtfWriter final : public RtfTarget
{
public:
    bool PreProcess() override;
    bool PostProcess() override;
    void setState(const RtfState &state, bool paragraph) override;
    void write(const QString &text) override;
    void setBullet() override;

    const QString &output() const { return m_output; } // the document, after PostProcess

private:
    QString fontWord(const QString &family);
    QString colorWord(const QColor &color);

    QString m_body;
    std::optional<RtfColor> m_colors; // present from PreProcess to PostProcess, as are the fonts
    std::optional<RtfFont> m_fonts;
    std::optional<RtfState> m_last; // what the text written so far ends with
    QString m_output;
    QString m_pendingBullet; // opens the paragraph at the next setState
};

#pragma once

#include "rtf/rtfstate.h"
#include "rtf/rtftarget.h"

// Turns one document into Qt rich text: a paragraph element per paragraph, a list of its own for
// each bulleted one, a span for each run. Callers use RichTextFromRtf.
class RtfConverter final : public RtfTarget
{
public:
    bool PreProcess() override;
    bool PostProcess() override;
    void setState(const RtfState &state, bool paragraph) override;
    void write(const QString &text) override;
    void setBullet() override { }
    QString getText() const override { return m_output; } // the document, after PostProcess

private:
    void WriteBuffer();

    QString m_buffer; // the run that is being collected
    RtfState m_state; // its formatting
    QString m_output;
    bool m_paragraphOpen = false;
    bool m_listItemOpen = false;
    bool m_endTagMissing = false; // of the last plain paragraph, which came in several runs
};

#pragma once

#include <QString>

class RtfState;

// The receiving end of a stream of formatted text. The driver (RtfParser, RtfEditField) calls
// PreProcess, then setState, write and setBullet in document order, then PostProcess.
class RtfTarget
{
public:
    virtual ~RtfTarget() = default;

    virtual void Export(RtfTarget *) const { } // writes the object's own content into a target
    virtual bool PostProcess() = 0;
    virtual bool PreProcess() = 0; // false: the driver calls nothing more
    virtual void setState(const RtfState &state, bool paragraph) = 0; // for the text from now on
    virtual void write(const QString &text) = 0;
    virtual void setBullet() = 0; // the paragraph that starts next is a bulleted item
    virtual QString getText() const { return {}; }
};

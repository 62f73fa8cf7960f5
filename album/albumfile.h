#pragma once

#include "album/cbook.h"
#include "album/copffile.h"
#include "album/iopffile.h"

// One opened or new album: its package in memory, the reader and writer of the package file,
// and the mark for unsaved changes. Owned by the content provider.
class COpfFile final : public IOpfFile
{
public:
    // Puts the built-in defaults and then the user's defaults into the settings.
    explicit COpfFile(CBookSettings *settings);

    bool IsModified() const override { return m_modified; }
    void SetModified(bool modified) override { m_modified = modified; }

    CBook book;
    CopfFile file;

private:
    bool m_modified = false;
};

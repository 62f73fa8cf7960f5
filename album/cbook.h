#pragma once

#include "album/copfbook.h"

class CBookSettings;

// The package in memory, bound to the settings of the open book. Moves the settings between
// the typed items there and the texts of the package's x-metadata.
class CBook final : public CopfBook
{
public:
    explicit CBook(CBookSettings *settings); // not owned; gets the built-in defaults
    CBook(); // owns its settings, for packages that no document shows
    ~CBook() override;

    CBookSettings *settings() const { return m_settings; }

    void ReadAttributes(); // package texts to settings
    void WriteAttributes(); // settings to package texts; leaves foreign keys alone

    // Makes the files that settings and pages refer to full paths, those of the pages themselves
    // apart. Papers that are missing become the programs' own.
    void RestoreFullPath(const QString &basePath);

private:
    void installDefaults();

    void ReadCenterfold();
    void ReadPageInset();
    void ReadMiscellaneous();
    void ReadFlipSound();
    void ReadBinder();
    void ReadFlipSpeed();
    void ReadResize();
    void ReadBookMark();
    void ReadWindowSize();
    void WriteCenterfold();
    void WritePageInset();
    void WriteMiscellaneous();
    void WriteFlipSound();
    void WriteBinder();
    void WriteFlipSpeed();
    void WriteResize();
    void WriteBookMark();

    int ReadColor(QString &texture, const QString &key, bool &tiled);
    void WriteColor(int colour, const QString &texture, bool tiled, const QString &key);
    void ReadBookBGColor();
    void ReadPageBGColor(CBackground *item, const QString &key);
    void WriteBGColor(const CBackground *item, const QString &key);

    void ReadTextType(CTextType *item, const QString &key);
    void WriteTextType(const CTextType *item, const QString &key);

    QString readValue(const QString &key);
    void writeValue(const QString &key, const QString &value, const QStringList &items = {});

    std::unique_ptr<CBookSettings> m_ownSettings;
    CBookSettings *m_settings;
};

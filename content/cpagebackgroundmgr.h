#pragma once

#include "content/cflipimage.h"

#include <memory>
#include <vector>

class CGeometry;
class CPageBackgroundMgr;

// A page background: colour, stretched picture or tiled picture. Shared by all pages that
// look the same, rendered at page size when first needed. GUI thread only.
class CPageBackground
{
public:
    static constexpr int PictureKind = 2; // any other kind is a colour (QRgb)

    struct Key {
        QString texture; // full path; empty for a colour
        bool centerfold = false;
        bool tiled = false;
        int kindOrColour = PictureKind;

        bool operator==(const Key &) const = default;
    };

    const Key &key() const { return m_key; }
    CFlipImage *PrepareImage(); // ready at the registry's page size
    int changeCount = 0; // pages redraw when it differs from the one they drew with

private:
    friend class CPageBackgroundMgr;

    CPageBackgroundMgr *m_registry = nullptr;
    Key m_key;
    std::unique_ptr<CFlipImage> m_image;
    bool m_prepared = false;
};

// The backgrounds in use, each once, and the three defaults of the open album. A page keeps a
// shared pointer to its background; the registry forgets one when its last page lets go.
class CPageBackgroundMgr
{
public:
    CPageBackgroundMgr();
    ~CPageBackgroundMgr();

    std::shared_ptr<CPageBackground> background(const CPageBackground::Key &key);
    const std::shared_ptr<CPageBackground> &DefaultBkgnd(bool centerfold, bool left) const;

    // An empty path with kind 2 keeps the texture and only asks the pages to redraw.
    void SetDefaultLeftBackground(const QString &path, bool tiled, int kindOrColour);
    void SetDefaultRightBackground(const QString &path, bool tiled, int kindOrColour);
    void SetDefaultCenterBackground(const QString &path, bool tiled, int kindOrColour);
    void ResetDefaultBackground(); // the System pictures
    void ChangeSize(const CGeometry &geometry);

    // Page sizes at which pictures are rendered; the full-screen view sets its own for a while.
    struct Sizes {
        int spreadWidth = 0;
        int pageWidth = 0;
        int pageHeight = 0;
        int density = 1; // dots for each pixel
    };
    Sizes sizes;

private:
    std::shared_ptr<CPageBackground> create(const CPageBackground::Key &key, int changeCount);
    void setDefault(CPageBackground &background, const QString &path, bool tiled, int kindOrColour);

    std::vector<std::weak_ptr<CPageBackground>> m_shared;
    std::shared_ptr<CPageBackground> m_left;
    std::shared_ptr<CPageBackground> m_right;
    std::shared_ptr<CPageBackground> m_centerfold;
};

/*
 * Hands out page backgrounds and renders them when a page asks for its paper. Pages with equal
 * keys share one object, found through weak pointers, while the three defaults belong to the
 * registry and are changed in place. Two signals keep pages current: changeCount tells them to
 * redraw, and a differing size makes PrepareImage render again. Backgrounds point back to the
 * registry for its sizes, so its destructor has to cut that link.
 */
#include "content/cpagebackgroundmgr.h"

#include "album/settingsnames.h"
#include "content/cgeometry.h"
#include "content/cimagecache.h"
#include "Kernel/files.h"

namespace
{

QString systemPicture(bool centerfold, bool left)
{
    const QString &name = centerfold ? s_asCenterPageBkgnd : left ? s_asLPageBkgnd : s_asRPageBkgnd;
    return MakeFullPath(name, AppFolder());
}

} // namespace

CFlipImage *CPageBackground::PrepareImage()
{
    if (!m_image)
        m_image = std::make_unique<CFlipImage>();
    // Without the registry there are no sizes to render at, so the image is returned as it is,
    // with the last rendering if there was one.
    if (!m_registry) // the album is gone
        return m_image.get();

    const CPageBackgroundMgr::Sizes &sizes = m_registry->sizes;
    const QSize size(m_key.centerfold ? sizes.spreadWidth : sizes.pageWidth, sizes.pageHeight);
    const QRect everything({0, 0}, size);
    // Compared in dots: a page of 800 x 600 at density 2 needs 1600 x 1200. A change of sizes is
    // thus noticed here without any call to this object.
    if (m_prepared && m_image->GetImage()->size() == size * sizes.density)
        return m_image.get();

    m_image->setDensity(sizes.density);
    m_image->Resize(size.width(), size.height(), false);
    const bool isPicture = m_key.kindOrColour == PictureKind;
    const QImage texture = isPicture ? CImageCache::getImage(m_key.texture, m_key.tiled) : QImage();
    // Null for a colour, but also for a picture that cannot be read, which becomes white paper.
    if (texture.isNull()) {
        m_image->SetBrush(isPicture ? qRgb(255, 255, 255) : QRgb(m_key.kindOrColour));
        m_image->FillRect(everything);
    } else if (m_key.tiled) {
        // The tile grows with the density, so that one of 64 pixels still covers 64 pixels on the
        // page, as 128 dots at density 2.
        m_image->SetBrush(
            texture.scaled(texture.size() * sizes.density).convertToFormat(QImage::Format_RGB32));
        m_image->FillRect(everything);
        m_image->SetBrush(QImage());
    } else {
        // The proportions are given up so that the picture fills the page exactly.
        m_image->Paste(
            texture.scaled(size * sizes.density, Qt::IgnoreAspectRatio, Qt::SmoothTransformation),
            0, 0);
    }
    m_prepared = true;
    return m_image.get();
}

// The counts of the defaults start far apart, so that a page that changes from one default to
// another always notices.
CPageBackgroundMgr::CPageBackgroundMgr()
    : m_left(create({systemPicture(false, true)}, 50000))
    , m_right(create({systemPicture(false, false)}, 100000))
    , m_centerfold(create({systemPicture(true, false), true}, 150000))
{
}

CPageBackgroundMgr::~CPageBackgroundMgr()
{
    // Pages may hold theirs for longer.
    for (const auto &background : {m_left, m_right, m_centerfold})
        background->m_registry = nullptr;
    // Those whose last page has let go are already destroyed; lock gives null for them.
    for (const auto &shared : m_shared) {
        if (const auto background = shared.lock())
            background->m_registry = nullptr;
    }
}

std::shared_ptr<CPageBackground> CPageBackgroundMgr::create(const CPageBackground::Key &key,
                                                            int changeCount)
{
    auto background = std::make_shared<CPageBackground>();
    background->m_registry = this;
    background->m_key = key;
    background->changeCount = changeCount;
    return background;
}

// Finds or makes the one background for this key. The defaults are not in m_shared, so a page's
// own background is a separate object even if its key equals a default's, and setDefault cannot
// alter it.
std::shared_ptr<CPageBackground> CPageBackgroundMgr::background(const CPageBackground::Key &key)
{
    // Must come before the search, which uses the result of lock without a test for null.
    std::erase_if(m_shared, [](const auto &shared) { return shared.expired(); });
    for (const auto &shared : m_shared) {
        if (auto found = shared.lock(); found->m_key == key)
            return found;
    }
    auto made = create(key, 0);
    // The registry keeps only a weak pointer; the background lives as long as the caller or a page
    // holds it.
    m_shared.push_back(made);
    return made;
}

const std::shared_ptr<CPageBackground> &CPageBackgroundMgr::DefaultBkgnd(bool centerfold,
                                                                         bool left) const
{
    return centerfold ? m_centerfold : left ? m_left : m_right;
}

void CPageBackgroundMgr::setDefault(CPageBackground &background, const QString &path, bool tiled,
                                    int kindOrColour)
{
    // An empty path with a colour still replaces the key; only an empty path with PictureKind
    // leaves it alone.
    if (!path.isEmpty() || kindOrColour != CPageBackground::PictureKind) {
        background.m_key.texture = path;
        background.m_key.tiled = tiled;
        background.m_key.kindOrColour = kindOrColour;
    }
    // The size check in PrepareImage cannot see a new texture or colour, so the old rendering is
    // marked as outdated. Pages keep the same pointer, and only the raised count tells them of the
    // change.
    background.m_prepared = false;
    ++background.changeCount;
}

void CPageBackgroundMgr::SetDefaultLeftBackground(const QString &path, bool tiled, int kindOrColour)
{
    setDefault(*m_left, path, tiled, kindOrColour);
}

void CPageBackgroundMgr::SetDefaultRightBackground(const QString &path, bool tiled,
                                                   int kindOrColour)
{
    setDefault(*m_right, path, tiled, kindOrColour);
}

void CPageBackgroundMgr::SetDefaultCenterBackground(const QString &path, bool tiled,
                                                    int kindOrColour)
{
    setDefault(*m_centerfold, path, tiled, kindOrColour);
}

// Raises the three counts even if the System pictures were set already, so pages on a default
// redraw in any case.
void CPageBackgroundMgr::ResetDefaultBackground()
{
    setDefault(*m_left, systemPicture(false, true), false, CPageBackground::PictureKind);
    setDefault(*m_right, systemPicture(false, false), false, CPageBackground::PictureKind);
    setDefault(*m_centerfold, systemPicture(true, false), false, CPageBackground::PictureKind);
}

// Only notes the sizes and raises no count. A background is rendered anew when PrepareImage is
// next called for it and finds another size.
void CPageBackgroundMgr::ChangeSize(const CGeometry &geometry)
{
    sizes = {geometry.pictureWidth(true), geometry.pictureWidth(false), geometry.pageHeight,
             geometry.density};
}

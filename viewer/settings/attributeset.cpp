#include "viewer/settings/attributeset.h"

#include "Kernel/attributetext.h"
#include "viewer/files/pathutil.h"
#include "viewer/settings/bookitems.h"
#include "viewer/settings/layoutitems.h"
#include "viewer/settings/metatable.h"
#include "viewer/settings/painters.h"
#include "viewer/settings/quorvexregistry.h"

#include <algorithm>
#include <array>

namespace
{

bool s_hasWindowFrame = false;

constexpr std::array PaperKeys {"page_background", "right_page_background",
                                "centerfold_page_background"};

bool namesPaper(const TMetaTable &package)
{
    return std::any_of(PaperKeys.cbegin(), PaperKeys.cend(),
                       [&](const char *key) { return !package.GetMeta(key).isEmpty(); });
}

} // namespace

void TAttributeItem::SaveToRegistry(const QString &key, const QString &name) const
{
    TQuorvexRegistry::WriteString(key, name, ToString());
}

QString TAttributeItem::yesNo(bool flag)
{
    return flag ? QStringLiteral("yes") : QStringLiteral("no");
}

QString TAttributeItem::trueFalse(bool flag)
{
    return flag ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
}

TPageBkgndItem::TPageBkgndItem(const QString &key, bool mayBeUnset, int defaultColour)
    : m_key(key)
    , m_mayBeUnset(mayBeUnset)
    , m_painter(std::make_unique<TColorPainter>(defaultColour))
{
}

TPageBkgndItem::~TPageBkgndItem() = default;

void TPageBkgndItem::SetPainter(std::unique_ptr<TPainter> painter)
{
    m_painter = std::move(painter);
}

QString TPageBkgndItem::ToString() const
{
    return m_painter ? m_painter->ToString() : QString();
}

bool TPageBkgndItem::FromString(const QString &text)
{
    auto painter = TPainter::FromText(text, {});
    if (painter || (text.isEmpty() && m_mayBeUnset)) {
        m_painter = std::move(painter);
        return true;
    }
    return false;
}

void TPageBkgndItem::ToOpf(TMetaTable &package) const
{
    if (m_painter)
        package.SetMeta(m_key, m_painter->PackageText());
    else
        package.DeleteMeta(m_key);
}

void TPageBkgndItem::FromOpf(const TMetaTable &package)
{
    const QString text = package.GetMeta(m_key);
    if (text.isEmpty() && m_mayBeUnset) {
        if (namesPaper(package)) // else the usual ones, whose shadows lie at the spine
            m_painter.reset();
        return;
    }
    auto painter = TPainter::FromText(text, package.GetBaseFolder());
    if (painter && !painter->IsMissing())
        m_painter = std::move(painter);
}

bool TPageBkgndItem::IsEqualTo(const TAttributeItem &other) const
{
    const auto *item = dynamic_cast<const TPageBkgndItem *>(&other);
    return item && ToString() == item->ToString();
}

TAttributeSet &TAttributeSet::Instance()
{
    static TAttributeSet set;
    return set;
}

TAttributeItem *TAttributeSet::GetItem(const QString &key) const
{
    const auto found = std::find_if(m_items.cbegin(), m_items.cend(), [&](const auto &entry) {
        return entry.first.compare(key, Qt::CaseInsensitive) == 0;
    });
    return found == m_items.cend() ? nullptr : found->second.get();
}

void TAttributeSet::SetItem(const QString &key, std::unique_ptr<TAttributeItem> item)
{
    for (auto &[name, present] : m_items) {
        if (name.compare(key, Qt::CaseInsensitive) == 0) {
            present = std::move(item);
            return;
        }
    }
    m_items.emplace_back(key, std::move(item));
}

void TAttributeSet::Clear()
{
    m_items.clear();
}

void TAttributeSet::LoadDefaults()
{
    Clear();
    const auto stored = [](const QString &key) {
        return TQuorvexRegistry::ReadString(TQuorvexRegistry::OptionsKey(), key);
    };
    const auto add = [&](const QString &key, std::unique_ptr<TAttributeItem> item) {
        item->FromString(stored(key));
        SetItem(key, std::move(item));
    };
    const auto addBackground = [&](const QString &key, bool mayBeUnset, const char *picture,
                                   int colour) {
        auto item = std::make_unique<TPageBkgndItem>(key, mayBeUnset, colour);
        const QString text =
            BackgroundToUse(stored(key), TPathUtil::GetSystemPath() + QLatin1String(picture));
        if (!text.isEmpty())
            item->FromString(text);
        SetItem(key, std::move(item));
    };

    add("page_inset", std::make_unique<TPageInset>());
    addBackground("book_background", false, "AlbumBg.jpg", DefaultBookColour);
    addBackground("page_background", false, "LPage.jpg", 0xFFFFFF);
    addBackground("right_page_background", true, "RPage.jpg", 0xFFFFFF);
    addBackground("centerfold_page_background", true, "CPage.jpg", 0xFFFFFF);
    add("miscellaneous", std::make_unique<TMiscellaneous>());
    add("file_name", std::make_unique<TFileName>());
    add("page_number", std::make_unique<TPageNumber>());
    add("autoflip", std::make_unique<TAutoFlip>());
    add("flip_speed", std::make_unique<TFlippingSpeed>());
    add("max_active_pages", std::make_unique<TMaxActivePages>());
    add("image_buffer_size", std::make_unique<TImageBufferSize>());
    add("book_binder", std::make_unique<TBookBinder>());
    add("book_cover", std::make_unique<TBookCover>());
    add("annotation", std::make_unique<TAnnotation>());
    add("launch_size_and_position", std::make_unique<TGeom>());
    SetItem("resize", std::make_unique<TResize>());
    add("bookmark", std::make_unique<TBookmarkItem>());
    add("marker", std::make_unique<TMarkerItem>());
    SetItem("page_content_size", std::make_unique<TPageWidgetSize>());
    Modified = false;
}

void TAttributeSet::ReadFromOpf(const TMetaTable &package)
{
    for (const auto &[key, item] : m_items)
        item->FromOpf(package);
}

void TAttributeSet::saveDefault(const QString &key) const
{
    if (const TAttributeItem *item = GetItem(key))
        item->SaveToRegistry(TQuorvexRegistry::OptionsKey(), key);
}

void TAttributeSet::SaveAnnotationDefault() const
{
    saveDefault(QStringLiteral("annotation"));
}

void TAttributeSet::SaveBookmarkDefault() const
{
    saveDefault(QStringLiteral("bookmark"));
}

void TAttributeSet::SaveMarkerDefault() const
{
    saveDefault(QStringLiteral("marker"));
}

void TAttributeSet::SetWindowFrame(bool hasFrame)
{
    s_hasWindowFrame = hasFrame;
}

bool TAttributeSet::GetWindowFrame()
{
    return s_hasWindowFrame;
}

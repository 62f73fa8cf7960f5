#pragma once

#include <QString>

#include <memory>
#include <utility>
#include <vector>

class TMetaTable;
class TPainter;

// One setting of the book. It starts with its default, and a text that does not read as a whole
// changes nothing. GUI thread only.
class TAttributeItem
{
public:
    TAttributeItem() = default;
    virtual ~TAttributeItem() = default;

    virtual QString ToString() const = 0; // one line, as kept for the user
    virtual bool FromString(const QString &text) = 0;
    virtual void ToOpf(TMetaTable &package) const = 0;
    virtual void FromOpf(const TMetaTable &package) = 0; // keeps what the package does not say
    virtual bool
    IsEqualTo(const TAttributeItem &other) const = 0; // not every item compares all it holds

    void SaveToRegistry(const QString &key, const QString &name) const;

protected:
    TAttributeItem(const TAttributeItem &) = default;
    TAttributeItem &operator=(const TAttributeItem &) = default;

    static QString yesNo(bool flag);
    static QString trueFalse(bool flag); // as kept for the user
};

// The background of the book or of a side of its pages.
class TPageBkgndItem final : public TAttributeItem
{
public:
    // Colours have the form 0x00BBGGRR.
    TPageBkgndItem(const QString &key, bool mayBeUnset, int defaultColour);
    ~TPageBkgndItem() override;

    bool Unset() const { return !m_painter; } // the background of the pages applies
    TPainter *painter() const { return m_painter.get(); }
    void SetPainter(std::unique_ptr<TPainter> painter);

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

private:
    QString m_key;
    bool m_mayBeUnset; // the background of the pages may apply
    std::unique_ptr<TPainter> m_painter;
};

// The settings of the open book by name. The user's defaults apply until an album says otherwise.
// Items stay valid until LoadDefaults or SetItem replaces them: ask again instead of keeping one.
class TAttributeSet
{
public:
    static TAttributeSet &Instance();

    TAttributeItem *GetItem(const QString &key) const; // in any letter case; null when unknown
    template<class Item> Item *Get(const QString &key) const
    {
        return dynamic_cast<Item *>(GetItem(key));
    }
    void SetItem(const QString &key, std::unique_ptr<TAttributeItem> item);

    void Clear();
    void LoadDefaults();
    void ReadFromOpf(const TMetaTable &package);

    void SaveAnnotationDefault() const;
    void SaveBookmarkDefault() const;
    void SaveMarkerDefault() const;

    // Whether the main window shows its menus and border.
    static void SetWindowFrame(bool hasFrame);
    static bool GetWindowFrame();

    bool Modified = false; // since LoadDefaults; whoever changes an item sets it

private:
    void saveDefault(const QString &key) const;

    std::vector<std::pair<QString, std::unique_ptr<TAttributeItem>>> m_items;
};

#pragma once

#include <QColor>
#include <QFont>
#include <QString>
#include <QStringList>

#include <optional>

// The settings of a book as small value objects with public fields. They are copied into one
// another with setAttribute; limits hold in constructors, setters and copies, not for a field
// that is written directly. GUI thread only.

enum class _EYesNo : int { No, Yes };

class CAttributeItem
{
public:
    explicit CAttributeItem(_EYesNo isSet)
        : isSet(isSet)
    {
    }
    virtual ~CAttributeItem() = default;

    // Copies the values of an item of the same class.
    virtual void setAttribute(const CAttributeItem *source) { isSet = source->isSet; }

    _EYesNo isSet; // a marker that is carried along; nothing depends on it

protected:
    CAttributeItem(const CAttributeItem &) = default;
    CAttributeItem &operator=(const CAttributeItem &) = default;
};

// Margins of the book inside its view, as fractions of the view.
class CBookInset : public CAttributeItem
{
public:
    CBookInset(_EYesNo isSet, double top, double bottom, double side);
    void setAttribute(const CAttributeItem *source) override;

    static constexpr double MIN() { return 0; }
    static constexpr double MAX() { return 0.2; }
    void setTop(double value);
    void setBot(double value);
    void setSide(double value);

    double top;
    double bottom;
    double side;
};

// Margins of the content box inside a page, as fractions of the page.
class CPageInset : public CAttributeItem
{
public:
    CPageInset(_EYesNo isSet, double top, double bottom, double inner, double outer, bool flag);
    void setAttribute(const CAttributeItem *source) override; // all but the flag

    static constexpr double MIN() { return 0.02; }
    static constexpr double MAX() { return 0.25; }
    void setTop(double value);
    void setBot(double value);
    void setInner(double value);
    void setOuter(double value);

    double top;
    double bottom;
    double inner;
    double outer;
    bool flag; // carried by the user's defaults only
};

class CResize : public CAttributeItem
{
public:
    explicit CResize(_EYesNo isSet);
    void setAttribute(const CAttributeItem *source) override; // all but the type
    void GetAspectRatio(int &width, int &height) const;

    int aspectWidth = 1;
    int aspectHeight = 1;
    bool mayResize = true;
    QString resizeType;
};

class CMiscellaneous : public CAttributeItem
{
public:
    CMiscellaneous(_EYesNo isSet, bool backgroundMusic, bool flippingSound, bool openBook,
                   bool autoFlip, bool windowFrame, const QString &text);
    void setAttribute(const CAttributeItem *source) override;

    bool backgroundMusic;
    bool flippingSound; // not the switch of the package, which CBookSettings holds
    bool openBook;
    bool autoFlip;
    bool windowFrame;
    QString text; // carried by the user's defaults only
    QStringList musicFiles;
};

class CBookBinder : public CAttributeItem
{
public:
    CBookBinder(_EYesNo isSet, int rings, const QString &ringType); // -1 rings count as 1
    void setAttribute(const CAttributeItem *source) override;

    int rings;
    QString ringType;
};

// Speeds in percent; their order is not enforced.
class CFlippingSpeed : public CAttributeItem
{
public:
    CFlippingSpeed(_EYesNo isSet, int minimum, int standard, int maximum);
    void setAttribute(const CAttributeItem *source) override;

    static constexpr int MIN() { return 0; }
    static constexpr int MAX() { return 100; }
    void setMinimum(int value);
    void setDefault(int value);
    void setMaximum(int value);

    int minimum;
    int standard;
    int maximum;
};

class CBookCover : public CAttributeItem
{
public:
    CBookCover(_EYesNo isSet, const QString &front, const QString &back, bool frontTiled,
               bool backTiled);
    void setAttribute(const CAttributeItem *source) override;

    QString front; // picture files
    QString back;
    bool frontTiled;
    bool backTiled;
};

class CBookmarkItem : public CAttributeItem
{
public:
    explicit CBookmarkItem(_EYesNo isSet);
    void setAttribute(const CAttributeItem *source) override;

    QString text; // "pageno" in a new item
};

// How far the covers stand out over the pages.
class CCoverOverhang : public CAttributeItem
{
public:
    CCoverOverhang(_EYesNo isSet, int size);
    void setAttribute(const CAttributeItem *source) override;

    static constexpr int MIN() { return 0; }
    static constexpr int MAX() { return 10; }
    void setSize(int value);

    int size;
};

class CBackground : public CAttributeItem
{
public:
    static constexpr int Texture = 2; // the kind; any other value is an opaque colour (QRgb)

    CBackground(_EYesNo isSet, int kindOrColour, const QString &texture, bool tiled);
    void setAttribute(const CAttributeItem *source) override;
    void setBg(int value); // makes every value but Texture an opaque colour
    bool isSame(const CBackground &other) const; // another "tiled" alone counts for nothing

    int kindOrColour;
    QString texture; // picture file, may be empty
    bool tiled;
};

// A text drawn on the pages: the page number or the file name of the page's picture.
class CTextType : public CAttributeItem
{
public:
    explicit CTextType(_EYesNo isSet);
    void setAttribute(const CAttributeItem *source) override; // leaves a font in any case
    void setFont(const QFont *newFont); // null: the default font

    int kind = 0; // 0 file name, 1 page number
    bool shown = false;
    bool extension = false; // the file name keeps its extension
    bool transparent = true; // no box behind the text
    bool border = false;
    QRgb backColour = 0xFFFFFFFF;
    QString position; // "top", "bottom"
    QString alignment; // "center", "inside", "outside"
    QRgb fontColour = 0;
    std::optional<QFont> font; // none: the default font
};

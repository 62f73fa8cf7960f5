#pragma once

#include "viewer/settings/attributeset.h"

// Settings of how the book behaves and looks. Colours have the form 0x00BBGGRR.

// The switches of the whole book.
class TMiscellaneous final : public TAttributeItem
{
public:
    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    QStringList musicFiles() const; // full paths and addresses

    bool backgroundMusic = false;
    bool flippingSound = true;
    bool openBook = true;
    bool autoFlip = false; // as soon as the album is open
    bool windowFrame = true;
    QString musicItems; // joined by ";"

private:
    QString m_baseFolder; // that the music items start from
};

class TAutoFlip final : public TAttributeItem
{
public:
    enum Direction { Manual, Forward, Backward };
    enum AtEnd { Stop, Repeat, Reverse, Exit };

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    bool enabled = false;
    Direction direction = Forward;
    AtEnd atEnd = Reverse;
    int interval = 3000; // milliseconds, 100 to 60000
};

// An item that only the user sets: albums do not carry it.
class TUserItem : public TAttributeItem
{
public:
    void ToOpf(TMetaTable &) const final { }
    void FromOpf(const TMetaTable &) final { }
};

// Percent, 0 to 100.
class TFlippingSpeed final : public TUserItem
{
public:
    void SetValues(int newLow, int newMiddle, int newHigh);

    QString ToString() const override;
    bool FromString(const QString &text) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    int low = 20;
    int middle = 50;
    int high = 90;
};

// A number that the viewer chooses unless the user does.
class TLimitItem : public TUserItem
{
public:
    bool isAutomatic() const { return m_isAutomatic; }
    int value() const { return m_value; }
    void SetValue(bool isAutomatic, int value);

    QString ToString() const override;
    bool FromString(const QString &text) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

protected:
    TLimitItem(const char *word, int standard, int minimum, int maximum);

private:
    const char *m_word;
    int m_standard;
    int m_minimum;
    int m_maximum;
    bool m_isAutomatic = true;
    int m_value;
};

// How many pages are kept ready.
class TMaxActivePages final : public TLimitItem
{
public:
    TMaxActivePages()
        : TLimitItem("MaxActivePages", 6, 6, 10)
    {
    }
};

// Percent of the computer's memory that pictures of pages may fill.
class TImageBufferSize final : public TLimitItem
{
public:
    TImageBufferSize()
        : TLimitItem("ImageBufferSize", 20, 10, 70)
    {
    }
};

class TBookBinder final : public TAttributeItem
{
public:
    void SetValues(int newRings, const QString &newType); // -1 rings count as 1

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    int rings = 0;
    QString ringType = QStringLiteral("None");
};

class TBookCover final : public TUserItem
{
public:
    TBookCover(); // with the pictures beside the program

    QString ToString() const override;
    bool FromString(const QString &text) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    static constexpr int DefaultColour = 0x808080;
    struct Cover {
        QString picture;
        bool tiled = false;
        int colour = DefaultColour; // without a picture
    };
    Cover front;
    Cover back;
};

// The style of the last annotation, and where its tool stood.
class TAnnotation final : public TUserItem
{
public:
    TAnnotation();

    QString ToString() const override;
    bool FromString(const QString &text) override;
    bool IsEqualTo(const TAttributeItem &) const override { return false; }

    bool translucent = false;
    bool leadingSwitch = true;
    QString colour = QStringLiteral("$00A8FFFF");
    int left;
    int top;
    QString fontName = QStringLiteral("Arial");
    int fontSize = 10;
    QString fontColour = QStringLiteral("$00000000");
    QString alignment = QStringLiteral("left");
    QString style = QStringLiteral("none");
};

// The tabs that stand out of the book at bookmarks.
class TBookmarkItem final : public TAttributeItem
{
public:
    enum Shape { RoundRect, Triangle, Rectangle };

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &) const override { return false; }

    int type = 2; // or 3
    QString autosize = QStringLiteral("no");
    int shape = RoundRect;
    QString effect3D = QStringLiteral("yes");
    QString gradient = QStringLiteral("yes");
    int slope = 10;
    int gap = -8;

private:
    bool read(QString text, bool isPackage);
};

class TMarkerItem final : public TAttributeItem
{
public:
    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &) const override { return false; }

    QString pattern = QStringLiteral("flower");
};

/*
 * Declares items that hold default settings and can write themselves as text, read it back,
 * exchange values with an album and compare themselves. Where the album has its own class for a
 * setting, the item derives from that class as well as from CMacAttributeItem, so both sides have
 * the same fields. Items that the album does not store have empty ToOpf and FromOpf. The two cache
 * sizes share one class and are told apart by their rules.
 */
#pragma once

#include "album/attributeitems.h"
#include "editor/settings/cmacattributeitem.h"

// The default settings for how an album behaves and how its book is built.

class CMacAutoFlip final : public CMacAttributeItem
{
public:
    // The numbers are stored in the text, bound what FromString accepts and are positions in
    // FromOpf's lists of words, so existing values must keep their places.
    enum Direction { Manual, Forward, Backward };
    enum AtEnd { Stop, Repeat, Reverse };

    CMacAutoFlip(bool on, int direction, int atEnd, int interval); // stored unchecked

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override; // all but the switch
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;

    // Kept in the text and compared, but neither written to the album nor read from it.
    bool on;
    int direction;
    int atEnd;
    int interval; // ms
};

// Exchanges values only with an album that already has a page inset; ToOpf does not make one.
class CMacPageInset final : public CMacAttributeItem, public CPageInset
{
public:
    CMacPageInset(double top, double bottom, double inner, double outer, bool flag);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// The flipping sound also goes directly to and from the album's settings, so it works without a
// miscellaneous object there.
class CMacMiscellaneous final : public CMacAttributeItem, public CMiscellaneous
{
public:
    CMacMiscellaneous(bool music, bool flipSound, bool openBook, bool autoFlip, bool windowFrame,
                      const QString &text);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// The two limits are kept in the text but not exchanged with the album.
class CMacFlippingSpeed final : public CMacAttributeItem, public CFlippingSpeed
{
public:
    CMacFlippingSpeed(int minimum, int speed, int maximum);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override; // the speed alone
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// Lives in the settings file only.
class CMacInsertNewPage final : public CMacAttributeItem
{
public:
    explicit CMacInsertNewPage(bool on);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *) const override { }
    void FromOpf(const CCustomOpf *) override { }
    bool IsEqualTo(const CMacAttributeItem *other) const override;

    bool on;
};

// Lives in the settings file only.
class CMacCoverOverhang final : public CMacAttributeItem, public CCoverOverhang
{
public:
    explicit CMacCoverOverhang(int size);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *) const override { }
    void FromOpf(const CCustomOpf *) override { }
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// ToOpf makes a binder in an album without one; FromOpf then leaves the item as it is.
class CMacBookBinder final : public CMacAttributeItem, public CBookBinder
{
public:
    CMacBookBinder(int rings, const QString &ringType);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// The insets are fractions. FromString divides numbers from 1 upwards by 100.
class CMacBookInset final : public CMacAttributeItem, public CBookInset
{
public:
    CMacBookInset(double top, double bottom, double side);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;
};

// Equal width and height are written without a ratio and read back as 1 and 1.
class CMacResize final : public CMacAttributeItem, public CResize
{
public:
    CMacResize(bool allowed, int aspectWidth, int aspectHeight);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override; // quotients count, not numbers
};

// The size of a cache of the book view: chosen by the program, or a number of entries. The number
// is kept as it was read; setNumber knows the limits. Lives in the settings file only.
class CMacCacheSize : public CMacAttributeItem
{
public:
    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *) const override { }
    void FromOpf(const CCustomOpf *) override { }
    bool IsEqualTo(const CMacAttributeItem *other) const override;

    void setNumber(int value); // leaves the automatic flag alone

    bool automatic;
    int number;

protected:
    // Filled by position in macbookitems.cpp, so the order here and there must change together.
    struct Rules {
        QString keyword;
        int minimum;
        int standard; // while automatic
        int maximum;
    };
    static const Rules ActivePages;
    static const Rules Images;

    CMacCacheSize(const Rules &rules, bool automatic, int number);

private:
    // A reference, so the rules must outlive the item, and items cannot be assigned to one
    // another.
    const Rules &m_rules;
};

class CMacMaxActivePages final : public CMacCacheSize
{
public:
    CMacMaxActivePages(bool automatic, int number);
    // Clear the automatic flag as well, or ToString still writes "Automatic" and the number is
    // lost.
    void SetValue(int value) { setNumber(value); } // 6 to 10
};

class CMacImageNumber final : public CMacCacheSize // 10 to 50
{
public:
    // The number is not bounded here, but while automatic it is replaced by 20.
    CMacImageNumber(bool automatic, int number);
};

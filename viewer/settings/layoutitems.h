#pragma once

#include "viewer/settings/attributeset.h"

#include <QFont>
#include <QRect>

// Settings of the page's geometry and of the texts that are stamped on pages.

// Margins of a page as fractions of its size, 0 to 0.25.
class TPageInset final : public TAttributeItem
{
public:
    void SetValues(bool isCenterfold, double newTop, double newBottom, double newInner,
                   double newOuter);

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    double top = 0.03;
    double bottom = 0.05;
    double inner = 0.05;
    double outer = 0.05;
    bool centerfold = false;
};

// Margins of the book in its window, as fractions too.
class TBookInset final : public TAttributeItem
{
public:
    TBookInset(double top, double bottom, double side);

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    double top;
    double bottom;
    double side;
};

// The size of a page's content in pixels, where the album fixes it.
class TPageWidgetSize final : public TAttributeItem
{
public:
    bool isSet() const { return width != 0 || height != 0; }

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    int width = 0;
    int height = 0;
};

// Whether the user may change the window's size, and its proportions.
class TResize final : public TAttributeItem
{
public:
    bool IsResizable() const { return m_isResizable; }

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

private:
    bool m_isResizable = true;
    int m_first = 1;
    int m_second = 1;
};

// Where the window opens, on the screen.
class TGeom final : public TAttributeItem
{
public:
    bool isFromPackage() const { return m_isFromPackage; } // the album places its window

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    QRect rect {0, 0, 800, 600};

private:
    bool read(QString text, int margin);

    bool m_isFromPackage = false;
};

// What the two stamps have in common. Colours have the form 0x00BBGGRR.
class TStampItem : public TAttributeItem
{
public:
    enum Position { Top, Bottom };
    enum Alignment { Center, Inside, Outside };

    QString ToString() const override;
    bool FromString(const QString &text) override;
    void ToOpf(TMetaTable &package) const override;
    void FromOpf(const TMetaTable &package) override;
    bool IsEqualTo(const TAttributeItem &other) const override;

    QFont font; // its size in points
    int fontColor = 0;
    int backColor = 0xFFFFFF;
    bool transparent = true;
    bool border = false;
    Position position;
    Alignment alignment;

protected:
    TStampItem(const QString &key, Position position, Alignment alignment);

    virtual QString shownText() const = 0; // "no", "yes", and what else belongs to it
    virtual void setShown(bool isShown) = 0;
    virtual void setExtension(bool /*isShown*/) { }

private:
    bool readValues(QString text);

    QString m_key;
};

class TFileName final : public TStampItem
{
public:
    enum Shown { Hidden, WithExtension, WithoutExtension };

    TFileName();

    Shown shown = Hidden;

private:
    QString shownText() const override;
    void setShown(bool isShown) override;
    void setExtension(bool isShown) override;
};

class TPageNumber final : public TStampItem
{
public:
    TPageNumber();

    bool shown = true;

private:
    QString shownText() const override;
    void setShown(bool isShown) override;
};

#pragma once

#include "album/attributeitems.h"
#include "editor/settings/cmacattributeitem.h"

// The default settings for how covers, pages and the table under the book look. Their texts hold
// colours as signed numbers (QRgb); the number 2 stands for a picture.

class CMacBookCover final : public CMacAttributeItem, public CBookCover
{
public:
    CMacBookCover(const QString &front, const QString &back, bool frontTiled, bool backTiled,
                  int frontKind, int backKind);

    QString ToString() const override;
    void FromString(const QString &text) override; // takes only pictures that exist
    void ToOpf(CCustomOpf *document) const override; // to the covers that the album has
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override; // the pictures alone

    int frontKind; // a colour, or CBackground::Texture; setAttribute leaves it
    int backKind;
};

class CMacBackground final : public CMacAttributeItem, public CBackground
{
public:
    CMacBackground(int kindOrColour, const QString &texture, bool tiled);

    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;

    // Which of the album's four: asnBookBkgnd, asnPageBkgnd, asnPageBgRight or asnPageBgCenter.
    // Without it the item has no place in an album.
    QString attributeName;
};

// One of the two texts that are drawn on every page.
class CMacTextStamp : public CMacAttributeItem, public CTextType
{
public:
    QString ToString() const override;
    void FromString(const QString &text) override;
    void ToOpf(CCustomOpf *document) const override;
    void FromOpf(const CCustomOpf *document) override;
    bool IsEqualTo(const CMacAttributeItem *other) const override;

protected:
    enum Kind { FileName, PageNumber };
    CMacTextStamp(Kind kind, int pointSize, bool transparent, bool border, QRgb backColour,
                  QRgb fontColour, const QString &position, const QString &alignment);

private:
    void GetParam(QString &text);
    QString key() const;

    Kind m_stamp; // setAttribute may change the copied kind
};

class CMacFileName final : public CMacTextStamp
{
public:
    CMacFileName(bool transparent, bool border, QRgb backColour, QRgb fontColour,
                 const QString &position, const QString &alignment);
};

class CMacPageNumber final : public CMacTextStamp // has no extension to show
{
public:
    CMacPageNumber(bool transparent, bool border, QRgb backColour, QRgb fontColour,
                   const QString &position, const QString &alignment);
};

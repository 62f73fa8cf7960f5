#pragma once

#include <QImage>
#include <QString>

#include <memory>

class QPainter;
class QRect;

inline constexpr int DefaultBookColour = 0x56562C; // around the book, in the form 0x00BBGGRR

// Paints a background: a colour or a picture. GUI thread only.
class TPainter
{
public:
    virtual ~TPainter() = default;

    // From a text such as "color: 255" or "tiled:yes texture:a.jpg"; null for any other text.
    // References start from the base folder.
    static std::unique_ptr<TPainter> FromText(const QString &text, const QString &baseFolder);

    // A picture that cannot be read leaves the rectangle as it is, or gives it the default colour.
    virtual void PaintRect(QPainter &painter, const QRect &rect, bool fillWithDefault) = 0;

    virtual QString ToString() const = 0; // with the full path of a picture
    virtual QString PackageText() const = 0; // with the picture as the album names it
    virtual bool IsMissing() const { return false; } // a picture that is not on the disk
    virtual bool IsTiled() const { return true; }
    virtual QSize PictureSize() const { return {0, 0}; }
};

class TColorPainter final : public TPainter
{
public:
    explicit TColorPainter(int colour) // 0x00BBGGRR
        : Color(colour)
    {
    }

    void PaintRect(QPainter &painter, const QRect &rect, bool fillWithDefault) override;
    QString ToString() const override;
    QString PackageText() const override { return ToString(); }

    const int Color;
};

// Reads its picture when it first paints, a stretched one in the size that it needs.
class TTexturePainter final : public TPainter
{
public:
    TTexturePainter(const QString &file, const QString &baseFolder, bool tiled);

    void PaintRect(QPainter &painter, const QRect &rect, bool fillWithDefault) override;
    QString ToString() const override;
    QString PackageText() const override;
    bool IsMissing() const override;
    bool IsTiled() const override { return Tiled; }
    QSize PictureSize() const override;

    const bool Tiled;
    const QString TextureFile; // as it was named
    const QString DisplayFile; // full path or address

    // The picture itself, or the copy of one from the web: empty until somebody has fetched it.
    QString localFile() const;

private:
    QImage m_picture;
    QSize m_size; // that it was read for
};

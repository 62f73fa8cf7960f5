#pragma once

#include "flp/cframeimage.h"

#include <QColor>
#include <QRect>
#include <QString>

#include <optional>
#include <variant>
#include <vector>

// What a page file places on its page, as the viewer reads it: values only, for any thread.
struct TLayoutItem {
    QRect rect; // on the page
    QString link; // as written; empty: none
};

struct TImageItem : TLayoutItem {
    QString source; // as written
    QString cropFile; // the mask that cuts its shape, as written; empty: none
    QColor transparentColor; // invalid: none
    std::optional<int> edgeWidth; // of the 3D edge; 0: the usual one
    std::optional<int> shadowWidth;
    _EImgFrame frame;
};

struct TAnnoItem : TLayoutItem {
    QString backColor = QStringLiteral("FFFFA8"); // hexadecimal RGB
    QString rtf;
    QString rtfFile; // that holds the text in place of the page file; as written
    bool transparent = false;
    bool translucent = false;
};

struct TLayoutPage {
    QSize size;
    QString backgroundColor; // hexadecimal RGB; empty: none
    QString backgroundImage; // as written
    bool isNewer = false; // than this viewer: something may be missing
    std::vector<std::variant<TImageItem, TAnnoItem>> items; // bottom-most first
};

// Reads the text of a page file. It knows a few tags, passes over all else, and has a default for
// everything that is missing or makes no sense: no text is refused. Use one for each page.
class TFLPLayoutManager
{
public:
    explicit TFLPLayoutManager(QSize pageSize); // of a page that names none

    TLayoutPage Parse(const QString &text);

private:
    void readVersion(const QString &comment);
    void readHead(const QString &head);
    void readLink(const QString &element);
    void readImage(const QString &element, const QString &link);
    void readAnnotation(const QString &element, const QString &link);
    QRect itemBounds(const QString &style) const;
    template<class Item> void add(Item item);
    void finish(TImageItem &item) const;
    void finish(TAnnoItem &item) const;

    TLayoutPage m_page;
    double m_load = 0; // of its items: without a limit a page could take all memory
};

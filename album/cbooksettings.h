#pragma once

#include "album/attributeitems.h"

#include <QRect>

#include <memory>

// All settings of the open book that its package carries. The editor's flipping-view document
// derives from it, the CD builder's book has one of its own. Items that start as null are made
// by the first setter. GUI thread only.
class CBookSettings
{
public:
    CBookSettings();
    virtual ~CBookSettings();
    CBookSettings(const CBookSettings &) = delete;
    CBookSettings &operator=(const CBookSettings &) = delete;

    // Copies source into an existing item; without a source the item is deleted. Returns
    // whether the item was there and still is.
    template<class Item>
    static bool SetAttribute(std::unique_ptr<Item> &target, const CAttributeItem *source)
    {
        if (!target)
            return false;
        if (source)
            target->setAttribute(source);
        else
            target.reset();
        return target != nullptr;
    }

    // The paper of the left-hand pages, the right-hand pages and the centerfolds. A missing
    // item is made first, a null argument deletes it. Returns whether there is an item.
    bool setPageBackgnd(const CBackground *background);
    bool setRightPageBackgnd(const CBackground *background);
    bool setCenterfoldPageBackgnd(const CBackground *background);

    // The paper that a new book gets: the application's picture for that kind of page.
    virtual CBackground defaultPageBackground(bool centerfold, bool left) const;

    // After each of the three setters: pages on that paper must be drawn again.
    virtual void pageBackgroundChanged(bool /*centerfold*/, bool /*left*/) { }

    // After a complete save: contents and settings name the copies now, and the contents have
    // dropped their page agents. Views must load the shown pages again.
    virtual void contentFilesChanged() { }

    // After every save that the open album goes on with.
    virtual void albumSaved() { }

    // The files that the book itself needs: its music, then the four backgrounds below in the order
    // of the pages' and the book's, the centerfolds' and the right-hand pages'. Empty texts hold
    // the place of a background without a picture.
    QStringList files() const;
    void setFiles(const QStringList &files); // as many as there are

    std::unique_ptr<CBookInset> bookInset;
    std::unique_ptr<CPageInset> pageInset;
    bool centerfold = false; // every page without an attribute of its own is a centerfold
    std::unique_ptr<CBackground> bookBackground;
    std::unique_ptr<CBackground> leftPageBackground; // the package's "page_background"
    std::unique_ptr<CBackground> rightPageBackground;
    std::unique_ptr<CBackground> centerfoldPageBackground;
    std::unique_ptr<CMiscellaneous> miscellaneous;
    std::unique_ptr<CBookBinder> bookBinder;
    std::unique_ptr<CBookmarkItem> bookmark;
    std::unique_ptr<CResize> resize;
    bool flippingSound = true;
    int flippingSpeed = 10; // percent
    QString autoFlipDirection;
    QString autoFlipInterval; // milliseconds; as read from a package with "ms" behind it
    QString autoFlipAtEnd;
    std::unique_ptr<CTextType> pageNumberStamp;
    std::unique_ptr<CTextType> fileNameStamp;
    QRect windowRect {10, 70, 800, 600}; // last geometry of the book view
    QString uniqueIdentifier;
};

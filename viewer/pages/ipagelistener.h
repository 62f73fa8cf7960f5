#pragma once

#include <QString>

class IContent;

// What a page asks of the book that shows it; the book view implements it. GUI thread only.
class IPageListener
{
public:
    virtual ~IPageListener() = default;

    virtual void GoToItem(const QString &id) = 0; // an unknown one does nothing

    // A link that the user clicked on a page: leads to the page of the book with that location,
    // adds one for a page or picture that is not in the book, or opens anything else outside. The
    // target is the window that a web page names: "flip_newpage" is a new page of the book, and any
    // other than its own lies outside. Behind a "#" may stand a place on a web page.
    virtual void FollowLink(const QString &url, const QString &target) = 0;
    // The place on that page which the link that led there has named. Only once.
    virtual QString TakePlace(const IContent *page) = 0;
    virtual void OpenInPlace(const QString &url, const IContent *page) = 0; // of that page

    // What is known of a file or an address, in a window.
    virtual void ShowInformation(const QString &location) = 0;
    virtual void ShowStatus(const QString &link) = 0; // under the pointer; empty: none
};

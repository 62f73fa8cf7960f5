#pragma once

#include <QString>

// What a page asks of the book that shows it; the book view implements it. GUI thread only.
class IPageListener
{
public:
    virtual ~IPageListener() = default;

    virtual void GoToItem(const QString &id) = 0; // an unknown one does nothing

    // A link that the user clicked on a page: leads to the page of the book with that location,
    // adds one for a page or picture that is not in the book, or opens anything else outside.
    // A new page sends the post data when it is shown.
    virtual void FollowLink(const QString &url, const QString &target, const QString &postData) = 0;
    virtual void OpenInPlace(const QString &url) = 0; // in place of the page that was used last

    virtual void ShowStatus(const QString &link) = 0; // under the pointer; empty: none
};

#pragma once

#include "flp/cflppage.h"
#include "viewer/pages/watermark.h"

// A page of the open album, as read from its files.
struct AlbumPage {
    CFlpPage page; // its pictures are not loaded yet; its background is a colour or a full path
    bool isNewer = false; // than this viewer: something may be missing
};

enum class WebFiles { Fetched, OnlyCopies }; // only copies: nobody waits

// Reads what an item of the album shows: a page file, or one picture, sound or video. Files from
// the web are fetched first. What cannot be read makes a page with a sign. The page size is for
// files that name none. Any thread.
AlbumPage ReadAlbumPage(const QString &location, QSize pageSize,
                        const std::shared_ptr<const TWatermark> &watermark,
                        WebFiles web = WebFiles::Fetched);

// The file that an item or a page names: itself, or the copy of one from the web, for which the
// caller may have to wait. Empty when it cannot be had. Any thread.
QString LocalFileOf(const QString &location, WebFiles web = WebFiles::Fetched);

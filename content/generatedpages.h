#pragma once

// Each registers the page type of a page that is drawn from the album's list of pages.
void OverviewInitialization(); // application/x-tmb: thumbnails
void TocInitialization(); // application/x-toc: a line for each page
void IndexInitialization(); // application/x-idx: the pages by their first letter

#pragma once

// Each registers the page type of a page that is drawn from the album's list of pages.
void OverviewInitialization(); // thumbnails
void TocInitialization(); // a line for each page
void IndexInitialization(); // the pages by their first letter

#pragma once

#include <cstddef>

// Lets the memory of deleted pictures go back to the system at once. Without this every thread that
// loads pages keeps some 60 MB of it. Called first in main.
void returnDeletedPictures();

// Memory for large pictures. Some of what deleted ones give back is kept for the next: in new
// memory a picture of page size takes a hundred times longer. Any thread.
struct PictureMemory {
    static PictureMemory *take(size_t bytes); // undefined content; null: too small, or none left
    static void giveBack(void *memory);
    static void keepReady(size_t bytes); // for a few pictures; call it where time does not matter

    unsigned char *pixels;
    size_t size;
};

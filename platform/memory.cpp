#include "platform/memory.h"

#include <malloc.h>

void returnDeletedPictures()
{
    mallopt(M_MMAP_THRESHOLD, 1024 * 1024); // bytes; a fixed limit: the standard one grows to 32 MB
}

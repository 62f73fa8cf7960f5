#include "platform/memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <vector>

namespace
{

constexpr size_t SmallestPicture = 1024 * 1024; // bytes, as all that follow
constexpr size_t LargePage = 2 * 1024 * 1024;
constexpr size_t MostKept = 24 * 1024 * 1024; // or, if that is more:
constexpr size_t KeptPictures = 4; // of the size needed last

std::mutex keptMutex; // guards the next two
auto &kept =
    *new std::vector<PictureMemory *>; // oldest first; never deleted: pictures may be static
size_t keptSize = 0;

auto fits(size_t bytes)
{
    return [bytes](const PictureMemory *memory) {
        return memory->size >= bytes && memory->size - bytes < bytes / 4;
    };
}

PictureMemory *takeKept(size_t bytes)
{
    const std::lock_guard lock(keptMutex);
    const auto newest = std::find_if(kept.rbegin(), kept.rend(), fits(bytes));
    if (newest == kept.rend())
        return nullptr;
    PictureMemory *const memory = *newest;
    kept.erase(std::next(newest).base());
    keptSize -= memory->size;
    return memory;
}

PictureMemory *allocate(size_t bytes)
{
    void *pixels = nullptr;
    if (posix_memalign(&pixels, LargePage, bytes) != 0)
        return nullptr;
    madvise(pixels, bytes, MADV_HUGEPAGE); // no more than a wish
    return new PictureMemory {static_cast<unsigned char *>(pixels), bytes};
}

bool areEnoughKept(size_t bytes)
{
    const std::lock_guard lock(keptMutex);
    return size_t(std::count_if(kept.begin(), kept.end(), fits(bytes))) >= KeptPictures;
}

} // namespace

void returnDeletedPictures()
{
    mallopt(M_MMAP_THRESHOLD, 1024 * 1024); // bytes; a fixed limit: the standard one grows to 32 MB
}

PictureMemory *PictureMemory::take(size_t bytes)
{
    if (bytes < SmallestPicture)
        return nullptr;
    if (PictureMemory *const memory = takeKept(bytes))
        return memory;
    return allocate(bytes);
}

void PictureMemory::keepReady(size_t bytes)
{
    while (bytes >= SmallestPicture && !areEnoughKept(bytes)) {
        PictureMemory *const memory = allocate(bytes);
        if (!memory)
            return;
        std::memset(memory->pixels, 0xFF, bytes); // only now the system gives it
        giveBack(memory);
    }
}

void PictureMemory::giveBack(void *memory)
{
    const std::lock_guard lock(keptMutex);
    kept.push_back(static_cast<PictureMemory *>(memory));
    keptSize += kept.back()->size;
    const size_t most = std::max(MostKept, KeptPictures * kept.back()->size);
    while (keptSize > most) {
        PictureMemory *const oldest = kept.front();
        kept.erase(kept.begin());
        keptSize -= oldest->size;
        std::free(oldest->pixels);
        delete oldest;
    }
}

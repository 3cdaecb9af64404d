/*
 * Allocates window pixels in a sealed memory file, which the drawing process maps writable and a
 * receiver maps read-only. The creator keeps the descriptor in `unsentFile`; if any step fails, it
 * falls back to unshared pixels.
 */
#include "platform/windows/session/shared_pixels.h"

#include <cstdlib>
#include <fcntl.h>
#include <sys/mman.h>

namespace platform {

namespace {

size_t BytesOf(int32_t cx, int32_t cy, Scale scale) {
    // Widened before multiplying, so the product is not computed in 32 bits: 200 by 100 pixels
    // give 80000 bytes.
    return size_t(scale.Pixel(cx)) * size_t(scale.Pixel(cy)) * sizeof(uint32_t);
}

std::shared_ptr<Pixmap> Map(const Descriptor& file, int32_t cx, int32_t cy, Scale scale, int access) {
    const size_t size = BytesOf(cx, cy, scale);
    void* mapped = mmap(nullptr, size, access, MAP_SHARED, *file, 0);
    if (mapped == MAP_FAILED) return nullptr;
    return std::make_shared<Pixmap>(cx, cy, scale, Pixmap::Data(static_cast<uint32_t*>(mapped), {size}));
}

} // namespace

void PixelRelease::operator()(uint32_t* pixels) const {
    // Zero marks pixels from the heap, which munmap could not release.
    if (mappedBytes)
        munmap(pixels, mappedBytes);
    else
        std::free(pixels);
}

std::shared_ptr<Pixmap> NewSharedPixels(int32_t cx, int32_t cy, Scale scale) {
    auto file = std::make_shared<Descriptor>(memfd_create("window", MFD_CLOEXEC | MFD_ALLOW_SEALING));
    // The size must be set before sealing, because F_SEAL_GROW would make ftruncate fail.
    const bool made = *file && ftruncate(**file, off_t(BytesOf(cx, cy, scale))) == 0 &&
                      fcntl(**file, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0;
    std::shared_ptr<Pixmap> pixels = made ? Map(*file, cx, cy, scale, PROT_READ | PROT_WRITE) : nullptr;
    if (!pixels) return std::make_shared<Pixmap>(cx, cy, scale);
    pixels->unsentFile = std::move(file);
    return pixels;
}

std::shared_ptr<Pixmap> MapSharedPixels(const Descriptor& file, int32_t cx, int32_t cy, Scale scale) {
    struct stat status;
    const int seals = fcntl(*file, F_GET_SEALS);
    // Without the shrink seal, the file could be cut after the size check, and reading the lost
    // pages would raise SIGBUS.
    if (seals < 0 || !(seals & F_SEAL_SHRINK) || fstat(*file, &status) != 0) return nullptr;
    return size_t(status.st_size) >= BytesOf(cx, cy, scale) ? Map(file, cx, cy, scale, PROT_READ) : nullptr;
}

} // namespace platform

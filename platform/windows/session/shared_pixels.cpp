#include "platform/windows/session/shared_pixels.h"

#include <fcntl.h>
#include <sys/mman.h>

namespace platform {

namespace {

size_t BytesOf(int32_t width, int32_t height) { return size_t(width) * size_t(height) * sizeof(uint32_t); }

std::shared_ptr<Pixmap> Map(const Descriptor& file, int32_t width, int32_t height, int access) {
    const size_t size = BytesOf(width, height);
    void* mapped = mmap(nullptr, size, access, MAP_SHARED, *file, 0);
    if (mapped == MAP_FAILED) return nullptr;
    return std::make_shared<Pixmap>(width, height, Pixmap::Data(static_cast<uint32_t*>(mapped), {size}));
}

} // namespace

void PixelRelease::operator()(uint32_t* pixels) const {
    if (mappedBytes)
        munmap(pixels, mappedBytes);
    else
        delete[] pixels;
}

std::shared_ptr<Pixmap> NewSharedPixels(int32_t width, int32_t height) {
    auto file = std::make_shared<Descriptor>(memfd_create("window", MFD_CLOEXEC | MFD_ALLOW_SEALING));
    const bool made = *file && ftruncate(**file, off_t(BytesOf(width, height))) == 0 &&
                      fcntl(**file, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL) == 0;
    std::shared_ptr<Pixmap> pixels = made ? Map(*file, width, height, PROT_READ | PROT_WRITE) : nullptr;
    if (!pixels) return std::make_shared<Pixmap>(width, height);
    pixels->unsentFile = std::move(file);
    return pixels;
}

std::shared_ptr<Pixmap> MapSharedPixels(const Descriptor& file, int32_t width, int32_t height) {
    struct stat status;
    const int seals = fcntl(*file, F_GET_SEALS);
    if (seals < 0 || !(seals & F_SEAL_SHRINK) || fstat(*file, &status) != 0) return nullptr;
    return size_t(status.st_size) >= BytesOf(width, height) ? Map(file, width, height, PROT_READ) : nullptr;
}

} // namespace platform

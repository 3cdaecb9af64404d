#include "tools/pagerun/picture.h"

#include "platform/control/late_library.h"
#include "support/error.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <png.h>
#include <span>

namespace {

using Pixels = std::span<const uint32_t>;

constinit platform::LateLibrary libpng("libpng16.so.16");
LATE_FUNCTION(libpng, png_image_write_to_file);

const DRWMemObj memory = {[](int32_t size, RTWord) { return RTmalloc(size); },
                          [](void* block, RTWord) { RTfree(block); }, 0};

// Red, green and blue of each pixel. One byte behind the last is written too.
void Pack(Pixels pixels, uint8_t* bytes) {
    for (const uint32_t pixel : pixels) {
        const uint32_t turned = __builtin_bswap32(pixel << 8);
        memcpy(bytes, &turned, sizeof turned);
        bytes += 3;
    }
}

// Piece by piece, so that the bytes never leave the processor's cache.
bool WritePPM(const char* path, int32_t width, int32_t height, Pixels pixels) {
    constexpr size_t kPiece = 32768; // pixels
    const RTBlock<> bytes(static_cast<uint8_t*>(RTAllocateLarge(kPiece * 3 + 1)));
    FILE* file = fopen(path, "wb");
    if (!file) return false;
    setvbuf(file, nullptr, _IONBF, 0);
    fprintf(file, "P6\n%d %d\n255\n", width, height);
    for (size_t done = 0; done < pixels.size() && !ferror(file); done += kPiece) {
        const Pixels piece = pixels.subspan(done, std::min(kPiece, pixels.size() - done));
        Pack(piece, bytes.get());
        fwrite(bytes.get(), 3, piece.size(), file);
    }
    const bool written = !ferror(file);
    return fclose(file) == 0 && written;
}

bool WritePNG(const char* path, int32_t width, int32_t height, Pixels pixels) {
    const RTBlock<> bytes(static_cast<uint8_t*>(RTAllocateLarge(pixels.size() * 3 + 1)));
    Pack(pixels, bytes.get());
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width);
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    return png_image_write_to_file(&image, path, 0, bytes.get(), 0, nullptr) != 0;
}

} // namespace

Picture::Picture(int32_t width, int32_t height)
    : width_(width), height_(height),
      pixels_(static_cast<uint32_t*>(RTAllocateLarge(size_t(width) * size_t(height) * sizeof(uint32_t)))),
      map_{0, 0, width, height, pixels_.get(), width * int32_t(sizeof(uint32_t)), kDRWRGB, 32} {
    memset(pixels_.get(), 0xFF, size_t(width) * size_t(height) * sizeof(uint32_t));
    DRWInstallRasterDev(&device_, "TARVO_LowResMemDevice", &memory, &map_, nullptr);
    port_ = DRWNewRasterPort(&memory, 0, 0, &device_);
    if (!port_) Raise(kErrorOutOfMemory);
}

Picture::~Picture() {
    DRWDeletePort(port_);
    DRWCleanupRasterDev(&device_);
}

bool Picture::Write(const std::string& path) const {
    const Pixels pixels = {pixels_.get(), size_t(width_) * size_t(height_)};
    return (path.ends_with(".png") ? WritePNG : WritePPM)(path.c_str(), width_, height_, pixels);
}

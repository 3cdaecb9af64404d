/*
 * Draws pages into one reusable 32-bit raster and saves the result as an image file. Begin closes
 * the previous port, makes room, whitens the pixels and opens a new port. Write then reads the
 * same pixels, with the size that Begin left in map_. Both file formats get their bytes from Pack,
 * so their buffers need kSpare extra bytes.
 */
#include "tools/pagerun/picture.h"

#include "platform/control/modules/late_library.h"
#include "platform/control/wide.h"
#include "support/error.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <png.h>
#include <span>
#include <utility>

namespace {

using Pixels = std::span<const uint32_t>;

constinit platform::LateLibrary libpng("libpng16.so.16");
LATE_FUNCTION(libpng, png_image_write_to_file);

const DRWMemObj memory = {[](int32_t size, RTWord) { return RTInsistentMalloc(size); },
                          [](void* block, RTWord) { RTfree(block); }, 0};

constexpr size_t kSpare = 4; // bytes that Pack may write behind the last pixel

// Writes the red, green and blue bytes of each pixel to `bytes`. Can overwrite up to kSpare bytes behind the
// last pixel.
VELX_WIDE void Pack(Pixels pixels, uint8_t* bytes) {
    size_t i = 0;
    for (; i + 4 <= pixels.size(); i += 4, bytes += 12) {
        uint8_t four __attribute__((vector_size(16)));
        memcpy(&four, &pixels[i], sizeof four);
        // On a little-endian processor, 0x00112233 lies in memory as 33 22 11 00, and the indices
        // 2, 1, 0 turn it into 11 22 33. The last four bytes are filler, which the next round
        // overwrites.
        four = __builtin_shufflevector(four, four, 2, 1, 0, 6, 5, 4, 10, 9, 8, 14, 13, 12, 0, 0, 0, 0);
        memcpy(bytes, &four, sizeof four);
    }
    for (; i < pixels.size(); i++)
        for (const int shift : {16, 8, 0}) *bytes++ = uint8_t(pixels[i] >> shift);
}

// Writes a PPM file. Converts the pixels piece by piece, so that the bytes stay in the processor's cache.
bool WritePPM(const char* path, int32_t width, int32_t height, Pixels pixels) {
    constexpr size_t kPiece = 32768; // pixels
    const RTBlock<> bytes(static_cast<uint8_t*>(RTAllocateLarge(kPiece * 3 + kSpare)));
    FILE* file = fopen(path, "wb");
    if (!file) return false;
    // Must come before the first output. The pieces are large already, so a buffer would gain
    // little.
    setvbuf(file, nullptr, _IONBF, 0);
    fprintf(file, "P6\n%d %d\n255\n", width, height);
    for (size_t done = 0; done < pixels.size() && !ferror(file); done += kPiece) {
        const Pixels piece = pixels.subspan(done, std::min(kPiece, pixels.size() - done));
        Pack(piece, bytes.get());
        fwrite(bytes.get(), 3, piece.size(), file);
    }
    // The error flag must be read before fclose, which ends the life of `file`.
    const bool written = !ferror(file);
    return fclose(file) == 0 && written;
}

bool WritePNG(const char* path, int32_t width, int32_t height, Pixels pixels) {
    if (!libpng.Load()) return false;
    const RTBlock<> bytes(static_cast<uint8_t*>(RTAllocateLarge(pixels.size() * 3 + kSpare)));
    Pack(pixels, bytes.get());
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width);
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // The row stride 0 tells libpng that the rows follow each other without padding, as Pack
    // leaves them.
    return png_image_write_to_file(&image, path, 0, bytes.get(), 0, nullptr) != 0;
}

} // namespace

Picture::~Picture() { End(); }

void Picture::End() {
    if (!port_) return;
    // Clearing port_ makes a second End do nothing.
    DRWDeletePort(std::exchange(port_, nullptr));
    DRWCleanupRasterDev(&device_);
}

DRWPort* Picture::Begin(int32_t width, int32_t height) {
    End();
    // Widened before multiplying: 50000 x 50000 pixels would overflow int32_t.
    const size_t count = size_t(width) * size_t(height);
    if (count > room_) {
        // room_ stays 0 until the new block is held, so an allocation that fails by raising an
        // error cannot leave a stale size. The old block goes first, so that both never exist
        // together.
        room_ = 0;
        pixels_.reset();
        pixels_.reset(static_cast<uint32_t*>(RTAllocateLarge(count * sizeof(uint32_t))));
        room_ = count;
    }
    memset(pixels_.get(), 0xFF, count * sizeof(uint32_t));
    map_ = {0, 0, width, height, pixels_.get(), width * int32_t(sizeof(uint32_t)), kDRWRGB, 32};
    DRWInstallRasterDev(&device_, "TARVO_LowResMemDevice", &memory, &map_, nullptr);
    port_ = DRWNewRasterPort(&memory, 0, 0, &device_);
    if (!port_) Raise(kErrorOutOfMemory);
    return port_;
}

bool Picture::Write(const std::string& path) const {
    const Pixels pixels = {pixels_.get(), size_t(map_.right) * size_t(map_.bottom)};
    return (path.ends_with(".png") ? WritePNG : WritePPM)(path.c_str(), map_.right, map_.bottom, pixels);
}

#include "tools/pagerun/picture.h"

#include "support/error.h"

#include <cstdio>
#include <cstring>
#include <png.h>
#include <vector>

static const DRWMemObj memory = {[](int32_t size, RTWord) { return RTmalloc(size); },
                                 [](void* block, RTWord) { RTfree(block); }, 0};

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

static bool WritePPM(const char* path, int32_t width, int32_t height, const std::vector<uint8_t>& bytes) {
    FILE* file = fopen(path, "wb");
    if (!file) return false;
    fprintf(file, "P6\n%d %d\n255\n", width, height);
    const bool written = fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    return fclose(file) == 0 && written;
}

bool Picture::Write(const std::string& path) const {
    std::vector<uint8_t> bytes(size_t(width_) * size_t(height_) * 3); // red, green, blue
    uint8_t* next = bytes.data();
    for (const uint32_t *pixel = pixels_.get(), *end = pixel + bytes.size() / 3; pixel < end; pixel++) {
        *next++ = uint8_t(*pixel >> 16);
        *next++ = uint8_t(*pixel >> 8);
        *next++ = uint8_t(*pixel);
    }
    if (!path.ends_with(".png")) return WritePPM(path.c_str(), width_, height_, bytes);
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width_);
    image.height = png_uint_32(height_);
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    return png_image_write_to_file(&image, path.c_str(), 0, bytes.data(), 0, nullptr) != 0;
}

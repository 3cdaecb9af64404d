// PNG files: the resources of pointers and bitmaps, and pictures of the screen.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

#include <optional>

namespace platform {

// The types of module resources that hold them.
inline constexpr int kPointerResource = 1;
inline constexpr int kBitmapResource = 2;

// A file of ours can have the same picture several times, one file after the other, for finer screens.
struct Image {
    std::shared_ptr<Pixmap> pixels; // 0xAARRGGBB
    int bits = 24;                  // 1, 4 or 8 when the file numbers its colors,
    std::vector<uint32_t> colors;   // which are these
    int32_t xHot = 0, yHot = 0;     // the offset that the file names, from the top left corner
};
std::optional<Image> ReadPng(const void* data, size_t size);
std::string EncodePng(const Pixmap& pixels); // empty without libpng or memory
bool WritePng(const std::string& hostPath, const Pixmap& pixels);

} // namespace platform

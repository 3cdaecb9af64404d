// Reading and writing PNG files: the resources of pointers and bitmaps, and pictures of the screen.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

#include <optional>

namespace platform {

// The types of the resources that contain PNG files.
inline constexpr int kPointerResource = 1;
inline constexpr int kBitmapResource = 2;

// A picture from a PNG file. A resource can contain several PNG files. The later ones have more pixels, for
// screens with a larger scale.
struct Image {
    std::shared_ptr<Pixmap> pixels; // 0xAARRGGBB
    int bits = 24;                  // bits per pixel; 1, 4 or 8 if the file has a table of colors
    std::vector<uint32_t> colors;   // the table of colors
    int32_t xHot = 0, yHot = 0;     // the offset in the file, which is the hot spot of a pointer
};
std::optional<Image> ReadPng(const void* data, size_t size);
std::string EncodePng(const Pixmap& pixels); // empty if that fails
bool WritePng(const std::string& hostPath, const Pixmap& pixels);

} // namespace platform

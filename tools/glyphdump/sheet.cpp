#include "tools/glyphdump/sheet.h"

#include <algorithm>
#include <cmath>
#include <png.h>

void Sheet::StartLine(int size) {
    int rows = int(pixels_.size()) / width_;
    size_ = size;
    baseline_ = rows + size + 1;
    pen_ = 4;
    pixels_.resize(size_t(rows + size * 3 / 2 + 2) * size_t(width_));
}

void Sheet::Place(const FEGlyphBitmap& glyph, double advance) {
    if (pen_ + std::max<double>(advance, glyph.width) + 4 > width_) StartLine(size_);
    int left = int(std::lround(pen_)) - glyph.xOrigin, top = baseline_ - glyph.yOrigin;
    for (int y = 0; y < glyph.height; y++) {
        for (int x = 0; x < glyph.width; x++) {
            size_t at = size_t(top + y) * size_t(width_) + size_t(left + x);
            bool inside = left + x >= 0 && left + x < width_ && top + y >= 0 && at < pixels_.size();
            if (inside && glyph.bits[size_t(y * glyph.rowBytes + x / 8)] >> (7 - x % 8) & 1) pixels_[at] = 1;
        }
    }
    pen_ += advance;
}

void Sheet::Write(const std::string& path) const {
    int rows = int(pixels_.size()) / width_;
    std::vector<uint8_t> image(pixels_.size() * kZoom * kZoom);
    for (int y = 0; y < rows * kZoom; y++)
        for (int x = 0; x < width_ * kZoom; x++)
            image[size_t(y * width_ * kZoom + x)] = pixels_[size_t(y / kZoom * width_ + x / kZoom)] ? 0 : 255;
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(width_ * kZoom);
    png.height = png_uint_32(rows * kZoom);
    png.format = PNG_FORMAT_GRAY;
    png_image_write_to_file(&png, path.c_str(), 0, image.data(), 0, nullptr);
}

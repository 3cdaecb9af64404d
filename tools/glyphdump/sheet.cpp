/*
 * Gathers glyph bitmaps as black samples in rows that grow downwards, and finally turns them into
 * an enlarged gray PNG picture. StartLine appends empty rows and moves the baseline and pen there,
 * Place marks samples at the pen, and Write lets Level average the samples of each pixel.
 * StartLine has to come before the first Place, since it supplies the rows and the size that later
 * lines reuse.
 */
#include "tools/glyphdump/sheet.h"

#include <algorithm>
#include <cmath>
#include <png.h>

namespace {
// The level of gray for each number of black samples in a pixel, from 0 to 32.
constexpr uint8_t kLevels[] = {0,   0,   5,   11,  23,  32,  47,  52,  55,  65,  72,
                               79,  85,  94,  106, 116, 124, 131, 138, 147, 154, 158,
                               169, 178, 188, 197, 206, 214, 223, 231, 240, 247, 255};
} // namespace

void Sheet::StartLine(int size) {
    int rows = int(samples_.size()) / width_;
    size_ = size;
    // With size 12 and 4 samples down, the baseline lies 52 rows below the old end and the line
    // adds 80, leaving 28 for descenders.
    baseline_ = rows + (size + 1) * down_;
    pen_ = 4 * across_;
    samples_.resize(size_t(rows + (size * 3 / 2 + 2) * down_) * size_t(width_));
}

void Sheet::Place(const FEGlyphBitmap& glyph, double advance) {
    // A glyph wider than the whole line still gets a new line; the test of `inside` below then
    // cuts it off.
    if (pen_ + std::max<double>(advance, glyph.width) + 4 * across_ > width_) StartLine(size_);
    int left = int(std::lround(pen_)) - glyph.xOrigin, top = baseline_ - glyph.yOrigin;
    for (int y = 0; y < glyph.height; y++) {
        for (int x = 0; x < glyph.width; x++) {
            size_t at = size_t(top + y) * size_t(width_) + size_t(left + x);
            bool inside = left + x >= 0 && left + x < width_ && top + y >= 0 && at < samples_.size();
            // The leftmost pixel is the highest bit: x = 10 reads bit 5 of byte 1. Samples are
            // only set, so overlapping glyphs merge.
            if (inside && glyph.bits[size_t(y * glyph.rowBytes + x / 8)] >> (7 - x % 8) & 1) samples_[at] = 1;
        }
    }
    pen_ += advance;
}

uint8_t Sheet::Level(int x, int y) const {
    int ink = 0;
    for (int row = y * down_; row < (y + 1) * down_; row++)
        for (int i = 0; i < across_; i++)
            ink += samples_[size_t(row) * size_t(width_) + size_t(x * across_ + i)];
    // Without smoothing the single sample gives index 0 or 32, so pure white or black after Write
    // inverts it.
    return kLevels[ink * 32 / (across_ * down_)];
}

void Sheet::Write(const std::string& path) const {
    int columns = width_ / across_, rows = int(samples_.size()) / width_ / down_;
    std::vector<uint8_t> image(size_t(columns * rows * kZoom * kZoom));
    for (int y = 0; y < rows * kZoom; y++)
        for (int x = 0; x < columns * kZoom; x++)
            image[size_t(y * columns * kZoom + x)] = uint8_t(255 - Level(x / kZoom, y / kZoom));
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(columns * kZoom);
    png.height = png_uint_32(rows * kZoom);
    png.format = PNG_FORMAT_GRAY;
    png_image_write_to_file(&png, path.c_str(), 0, image.data(), 0, nullptr);
}

// A picture with lines of glyph bitmaps.
#pragma once

#include "fontengine/run_shape.h"

#include <string>
#include <vector>

class Sheet {
public:
    explicit Sheet(int width) : width_(width) {}

    void StartLine(int size);
    // Puts a glyph at the pen and moves the pen on. Full lines are broken.
    void Place(const FEGlyphBitmap& glyph, double advance);
    // Every pixel three times as large.
    void Write(const std::string& path) const;

private:
    static constexpr int kZoom = 3;

    int width_;
    int size_ = 0, baseline_ = 0;
    double pen_ = 0;
    std::vector<uint8_t> pixels_; // rows of width_, 1 is ink
};

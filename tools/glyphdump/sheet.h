// A picture with lines of glyph bitmaps.
#pragma once

#include "fontengine/run_shape.h"

#include <string>
#include <vector>

// Smooth sheets are drawn as pages are: with 8 x 4 samples to a pixel, which become a level
// of gray.
class Sheet {
public:
    Sheet(int width, bool smooth) : across_(smooth ? 8 : 1), down_(smooth ? 4 : 1), width_(width * across_) {}

    int Across() const { return across_; }
    int Down() const { return down_; }

    void StartLine(int size);
    // Draws a glyph at the pen position and advances the pen, starting a new line when necessary.
    void Place(const FEGlyphBitmap& glyph, double advance);
    // Every pixel three times as large.
    void Write(const std::string& path) const;

private:
    static constexpr int kZoom = 3;
    uint8_t Level(int x, int y) const;

    int across_, down_;
    int width_; // everything is counted in samples
    int size_ = 0, baseline_ = 0;
    double pen_ = 0;
    std::vector<uint8_t> samples_; // rows of width_, 1 is ink
};

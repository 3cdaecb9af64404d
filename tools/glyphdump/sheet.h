// A picture that contains lines of glyph bitmaps.
#pragma once

#include "fontengine/run_shape.h"

#include <string>
#include <vector>

// A picture with lines of glyph bitmaps. If it is smooth, each pixel consists of 8 x 4 samples, which
// determine its level of gray.
class Sheet {
public:
    Sheet(int width, bool smooth) : across_(smooth ? 8 : 1), down_(smooth ? 4 : 1), width_(width * across_) {}

    int Across() const { return across_; }
    int Down() const { return down_; }

    void StartLine(int size);
    // Draws a glyph at the pen position and advances the pen, starting a new line when necessary.
    void Place(const FEGlyphBitmap& glyph, double advance);
    // Writes the picture to a PNG file, with each pixel enlarged to 3 x 3 pixels.
    void Write(const std::string& path) const;

private:
    static constexpr int kZoom = 3;
    uint8_t Level(int x, int y) const;

    int across_, down_;
    int width_; // in samples, like baseline_ and pen_
    int size_ = 0, baseline_ = 0;
    double pen_ = 0;
    std::vector<uint8_t> samples_; // rows of width_ samples; 1 is black
};

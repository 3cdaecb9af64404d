// A bitmap on which pages are drawn, and which can be written to a file.
#pragma once

#include "graphics/drawlib.h"
#include "support/memory.h"

#include <string>

// A bitmap on which one page after the other is drawn. It keeps its memory, because allocating that takes
// longer than drawing a simple page.
class Picture {
public:
    Picture() = default;
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    // Gives the bitmap a new size, makes it white, and returns a new port that draws on it.
    DRWPort* Begin(int32_t width, int32_t height);

    // Writes a PNG file if the name ends with .png, otherwise a PPM file. Returns false if this fails.
    bool Write(const std::string& path) const;

private:
    void End();

    size_t room_ = 0; // pixels
    RTBlock<uint32_t> pixels_;
    DRWPixelMap map_ = {};
    DRWRasterDevice device_ = {};
    DRWPort* port_ = nullptr;
};

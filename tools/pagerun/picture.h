// Pixels that a page is drawn on, and the file that they become.
#pragma once

#include "graphics/drawlib.h"
#include "support/memory.h"

#include <string>

// Serves one page after the other, because fresh memory of that size takes longer than drawing a simple page.
class Picture {
public:
    Picture() = default;
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    // Makes it white, and returns a new port on it.
    DRWPort* Begin(int32_t width, int32_t height);

    // PNG or PPM, by the ending of the name. False when it can't be written.
    bool Write(const std::string& path) const;

private:
    void End();

    size_t room_ = 0; // pixels
    RTBlock<uint32_t> pixels_;
    DRWPixelMap map_ = {};
    DRWRasterDevice device_ = {};
    DRWPort* port_ = nullptr;
};

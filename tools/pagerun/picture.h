// Pixels that a page is drawn on, and the file that they become.
#pragma once

#include "graphics/drawlib.h"
#include "support/memory.h"

#include <string>

class Picture {
public:
    Picture(int32_t width, int32_t height); // white
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    DRWPort* Port() const { return port_; }

    // PNG or PPM, by the ending of the name. False when it can't be written.
    bool Write(const std::string& path) const;

private:
    int32_t width_, height_;
    RTBlock<uint32_t> pixels_;
    DRWPixelMap map_;
    DRWRasterDevice device_ = {};
    DRWPort* port_;
};

// The pixels under presentation spaces.
//
// Whatever is drawn into a window, a memory bitmap or a printed page ends on a Surface.
// The window system keeps one for each presentation space; the graphics library and the
// text output write to its pixels directly, without a copy between them.
//
// Coordinates are device pixels that grow to the right and downwards from the surface's top left
// corner. The units in which windows and presentation spaces are measured may have several each.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <memory>

namespace platform {

struct Box {
    int32_t left, top, right, bottom; // right and bottom are the first ones outside
    friend bool operator==(const Box&, const Box&) = default;
};

enum class PixelFormat {
    Mono,   // 1 bit, the first pixel in the highest one; 1 is white
    Gray8,  // 0 is black
    Rgb565, // in a 16-bit word
    Rgb888, // three bytes: red, green, blue
    Rgb32,  // 0x00RRGGBB in a 32-bit word; the highest byte is not looked at
};

// Where to draw at this moment.
struct Pixels {
    uint8_t* data = nullptr; // the first row
    int32_t rowBytes = 0;
    int32_t width = 0, height = 0;
    PixelFormat format = PixelFormat::Rgb32;
    // The parts that may be drawn on, for a window those that nothing covers: disjoint
    // boxes in the order of pixman's regions. None of them means that nothing is visible.
    const Box* visible = nullptr;
    int32_t visibleCount = 0;
    // A unit has so many device pixels, and the first one begins here.
    double scale = 1, originX = 0, originY = 0;
};

class VELX_TYPE Surface {
public:
    virtual ~Surface() = default;

    // The result is valid only until windows can move again, so call this again for each
    // drawing operation. It is called thousands of times for a page.
    virtual Pixels Map() = 0;

    // Pixels inside the box have changed and must be shown.
    virtual void Changed(const Box& box) = 0;
};

// The surface of a presentation space; null for a handle that is not one, or no more. The
// result remains usable after the presentation space is destroyed.
VELX_TYPE std::shared_ptr<Surface> SurfaceOf(uintptr_t presentationSpace);

VELX_TYPE double ScreenScale(); // the device pixels of a unit in windows

// Called by the code that creates presentation spaces: this handle draws on that surface from now
// on. Null takes the handle back.
VELX_TYPE void SetSurface(uintptr_t presentationSpace, std::shared_ptr<Surface> surface);

} // namespace platform

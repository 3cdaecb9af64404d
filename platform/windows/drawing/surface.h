// The pixels that presentation spaces draw on: in a window, in a memory bitmap or on a printed page.
//
// The graphics library and the text output write directly to these pixels.
//
// Coordinates are device pixels, counted from the surface's top left corner. Windows and presentation spaces
// measure in units (logical pixels) instead. A unit can cover several device pixels.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <memory>

namespace platform {

struct Box {
    int32_t left, top, right, bottom; // right and bottom are not included
    friend bool operator==(const Box&, const Box&) = default;
};

enum class PixelFormat {
    Mono,   // 1 bit per pixel, the first pixel in the highest bit; 1 is white
    Gray8,  // 8 bits per pixel; 0 is black
    Rgb565, // 16 bits per pixel, in one word
    Rgb888, // three bytes per pixel: red, green, blue
    Rgb32,  // 0x00RRGGBB in a 32-bit word; the highest byte is ignored
};

// The pixels of a surface, and the parts that can be drawn on at this moment.
struct Pixels {
    uint8_t* data = nullptr; // the first row
    int32_t rowBytes = 0;
    int32_t width = 0, height = 0;
    PixelFormat format = PixelFormat::Rgb32;
    // The parts that can be drawn on. In a window, this excludes pixels that belong to its siblings, and
    // usually also those of its children. The boxes do not overlap, and have the order of pixman's regions.
    const Box* visible = nullptr;
    int32_t visibleCount = 0;
    // The number of device pixels in a unit (logical pixel), and the position at which the presentation space
    // begins, in device pixels relative to the first pixel in `data`. At some scales, the presentation space
    // begins inside a pixel. This position is then a fraction between -0.5 and 0.5. Otherwise, it is 0.
    double scale = 1, originX = 0, originY = 0;
};

class VELX_TYPE Surface {
public:
    virtual ~Surface() = default;

    // Returns the pixels. The result is invalid after a window has moved, so call this again for each drawing
    // operation. It must be fast: a page needs thousands of calls.
    virtual Pixels Map() = 0;

    // Tells the surface that pixels inside the box have changed and must be shown.
    virtual void Changed(const Box& box) = 0;
};

// Returns the surface of a presentation space, or null if the handle is not valid. The surface can still be
// used after the presentation space has been destroyed.
VELX_TYPE std::shared_ptr<Surface> SurfaceOf(uintptr_t presentationSpace);

VELX_TYPE double ScreenScale(); // the number of device pixels in a unit (logical pixel)

// Sets the surface of a presentation space. Null removes it.
VELX_TYPE void SetSurface(uintptr_t presentationSpace, std::shared_ptr<Surface> surface);

} // namespace platform

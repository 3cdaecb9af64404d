// A bitmap in memory, with a presentation space that draws on it.
#pragma once

#include "platform/control/api.h"
#include "platform/windows/types.h"

#include <utility>

namespace platform {

class VELX_TYPE OffscreenBitmap {
public:
    OffscreenBitmap() = default;
    // Creates a black bitmap. `width` and `height` are in units (logical pixels). With Pixels::OfScreen, a
    // unit has as many device pixels as on the screen, otherwise one. If the bitmap cannot be created, the
    // object converts to false.
    enum class Pixels { OfScreen, OnePerUnit };
    OffscreenBitmap(int32_t width, int32_t height, Pixels pixels = Pixels::OfScreen);
    ~OffscreenBitmap();
    OffscreenBitmap(OffscreenBitmap&& other) noexcept { *this = std::move(other); }
    OffscreenBitmap& operator=(OffscreenBitmap&& other) noexcept;

    explicit operator bool() const { return bitmap_ != 0; }
    HPS Space() const { return ps_; }
    HBITMAP Bitmap() const { return bitmap_; }

    HBITMAP Detach(); // returns the bitmap, which the caller has to delete

private:
    HPS ps_ = 0;
    HBITMAP bitmap_ = 0;
};

} // namespace platform

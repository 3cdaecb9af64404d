/*
 * Creates a memory device, a presentation space on it and a bitmap selected into that space, and
 * releases them in the opposite order.
 */
#include "platform/windows/drawing/offscreen.h"

#include "platform/windows/drawing/bitmap.h"

namespace platform {

OffscreenBitmap::OffscreenBitmap(int32_t width, int32_t height, Pixels pixels)
    : ps_(GpiCreatePS(DevOpenDC(OD_MEMORY))) {
    const BITMAPINFOHEADER2 header = {width, height, 1, 24};
    bitmap_ = pixels == Pixels::OfScreen ? GpiCreateScreenBitmap(ps_, width, height)
                                         : GpiCreateBitmap(ps_, &header);
    if (bitmap_) GpiSetBitmap(ps_, bitmap_);
}

OffscreenBitmap::~OffscreenBitmap() {
    if (!ps_) return;
    if (const HBITMAP bitmap = Detach()) GpiDeleteBitmap(bitmap);
    // Asked for before the space is destroyed, because the object does not keep the device handle
    // itself.
    const HDC device = GpiQueryDevice(ps_);
    GpiDestroyPS(ps_);
    DevCloseDC(device);
}

OffscreenBitmap& OffscreenBitmap::operator=(OffscreenBitmap&& other) noexcept {
    // `other` receives the previous handles, and its destructor releases them.
    std::swap(ps_, other.ps_);
    std::swap(bitmap_, other.bitmap_);
    return *this;
}

HBITMAP OffscreenBitmap::Detach() {
    GpiSetBitmap(ps_, 0);
    return std::exchange(bitmap_, 0);
}

} // namespace platform

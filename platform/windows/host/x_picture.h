// The pixels that a window on X shows. The X server reads them from shared memory. If it cannot share memory,
// the pixels are sent to it.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/area.h"

#include <memory>
#include <span>
#include <vector>

struct _XDisplay;
struct _XImage;

namespace platform {

struct XWindow {
    _XDisplay* display;
    unsigned long window;
};

class XPicture {
public:
    // The colors of the window must have the format 0xRRGGBB.
    XPicture(const XWindow& window, Point size);
    ~XPicture(); // works even after the connection was closed
    XPicture(const XPicture&) = delete;
    XPicture& operator=(const XPicture&) = delete;

    Point Size() const { return size_; }
    // Changes the size. The contents are lost.
    void Resize(Point size);
    // Returns the pixels as 0xRRGGBB, with the top row first.
    uint32_t* Pixels() const { return pixels_; }

    // Copies the pixels in `boxes` to the window.
    void Show(std::span<const Box> boxes);
    // Waits until the X server has read the pixels. Do not change them before that.
    void Wait();
    // Call this when the window has lost what it showed, so that Show sends all pixels again.
    void Forget();

private:
    struct Segment;

    bool Share(size_t bytes);
    bool ServerSeesPixels();
    _XImage Image() const;
    void Free();
    void SendChanges(const Box& box, _XImage& image);

    const XWindow window_;
    Point size_ = {};
    uint32_t* pixels_ = nullptr;
    std::unique_ptr<Segment> shared_; // null if the pixels are in ordinary memory
    // The pixels that were last sent to the X server, so that only changed ones are sent again. Empty if the
    // server reads them from shared memory.
    std::vector<uint32_t> sent_;
    bool canShare_ = true;
};

} // namespace platform

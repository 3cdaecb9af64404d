// The pixels that a window on X shows. The X server reads them from memory that it shares with this process.
// Where that is not possible, as with a server on another machine, they are sent to it.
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
    // The window's pixels must be like ours.
    XPicture(const XWindow& window, Point size);
    ~XPicture(); // even after the connection was closed
    XPicture(const XPicture&) = delete;
    XPicture& operator=(const XPicture&) = delete;

    Point Size() const { return size_; }
    void Resize(Point size);                     // loses the contents
    uint32_t* Pixels() const { return pixels_; } // 0xRRGGBB, the top row first

    void Show(std::span<const Box> boxes);
    void Wait();   // until the server has taken the pixels
    void Forget(); // the window has lost its contents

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
    std::unique_ptr<Segment> shared_; // null: the pixels are from the heap
    std::vector<uint32_t> sent_;      // otherwise: the colors that the window shows
    bool canShare_ = true;
};

} // namespace platform

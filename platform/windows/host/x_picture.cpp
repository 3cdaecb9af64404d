/*
 * Keeps the pixels of an X window in memory and brings boxes of them to the server. Resize obtains
 * the memory: a segment shared with the server if Share succeeds, otherwise ordinary memory. Show
 * then either lets the server read the segment or has SendChanges transmit what differs from the
 * last transmission; `shared_` decides between the two. With shared memory, the pixels must stay
 * unchanged between Show and the end of Wait.
 */
#include "platform/windows/host/x_picture.h"

#include "platform/control/pixel_memory.h"
#include "platform/windows/host/late_x11.h"

#include <X11/extensions/XShm.h>

#include <chrono>
#include <cstdlib>
#include <sys/mman.h>
#include <sys/shm.h>

namespace platform {

namespace {

// The constructor loads the library before any of these functions is called. If that fails,
// `canShare_` becomes false and no segment is ever made, so the calls are not reached.
inline constinit LateLibrary xext("libXext.so.6");
LATE_FUNCTION(xext, XShmAttach);
LATE_FUNCTION(xext, XShmDetach);
LATE_FUNCTION(xext, XShmPutImage);
LATE_FUNCTION(xext, XShmQueryExtension);

constexpr int kBitsPerPixel = 32;

// Whether the X server stores pixels of this depth as this program does: in 32 bits, with the lowest byte
// first.
bool HasOurPixels(::Display* display, int depth) {
    int count = 0;
    XPixmapFormatValues* formats = XListPixmapFormats(display, &count);
    bool found = false;
    for (int i = 0; i < count; i++)
        found |= formats[i].depth == depth && formats[i].bits_per_pixel == kBitsPerPixel;
    if (formats) XFree(formats);
    return found && ImageByteOrder(display) == LSBFirst;
}

} // namespace

struct XPicture::Segment : XShmSegmentInfo {};

XPicture::XPicture(const XWindow& window, Point size) : window_(window) {
    canShare_ = HasOurPixels(window.display, DefaultDepth(window.display, DefaultScreen(window.display))) &&
                xext.Load() && XShmQueryExtension(window.display);
    Resize(size);
}

// Free sends no X request, unlike Resize, so this needs no open connection.
XPicture::~XPicture() { Free(); }

void XPicture::Free() {
    if (shared_)
        shmdt(pixels_);
    else
        std::free(pixels_);
    pixels_ = nullptr;
    // Must come last, because `shared_` tells above how the memory was obtained.
    shared_.reset();
}

void XPicture::Resize(Point size) {
    // The server must detach before Free deletes the segment's description, which the request
    // needs.
    if (shared_) XShmDetach(window_.display, shared_.get());
    Free();
    size_ = size;
    const size_t bytes = size_t(size.x) * size_t(size.y) * sizeof *pixels_;
    // One failure is final: `canShare_` stays false, so later sizes go straight to ordinary
    // memory.
    canShare_ = canShare_ && Share(bytes);
    if (!canShare_) pixels_ = static_cast<uint32_t*>(AllocatePixels(bytes));
    madvise(pixels_, bytes, MADV_POPULATE_WRITE); // faster than one page fault for each page
    Forget();
}

void XPicture::Forget() {
    // SendChanges compares colors of at most 0xFFFFFF, so this value differs from each of them and
    // the pixel counts as changed.
    constexpr uint32_t kUnknown = ~0u; // not a color
    if (!shared_) sent_.assign(size_t(size_.x) * size_t(size_.y), kUnknown);
}

bool XPicture::Share(size_t bytes) {
    const int id = shmget(IPC_PRIVATE, bytes, IPC_CREAT | 0600);
    if (id < 0) return false;
    void* address = shmat(id, nullptr, 0);
    if (address != reinterpret_cast<void*>(-1)) {
        shared_ = std::make_unique<Segment>();
        shared_->shmid = id;
        shared_->shmaddr = static_cast<char*>(address);
        shared_->readOnly = true;
        pixels_ = static_cast<uint32_t*>(address);
        // `shared_` and `pixels_` are already set here, because ServerSeesPixels builds its image
        // from them.
        if (!XShmAttach(window_.display, shared_.get()) || !ServerSeesPixels()) {
            XShmDetach(window_.display, shared_.get());
            Free();
        }
    }
    // Also runs after a failure, so that the segment does not outlive the processes. On success,
    // the server has already attached, because ServerSeesPixels waited for its reply.
    shmctl(id, IPC_RMID, nullptr); // takes effect when both processes have detached the memory
    return shared_ != nullptr;
}

// Whether the X server has access to the shared memory. In a container, the server can refuse the memory,
// which is reported only later, or find other memory with the same number. So this function has the server
// copy a pixel, and checks its color.
bool XPicture::ServerSeesPixels() {
    ::Display* display = window_.display;
    XImage image = Image();
    // Other memory is unlikely to contain a color taken from the clock.
    const auto color = uint32_t(std::chrono::steady_clock::now().time_since_epoch().count()) & 0xFFFFFF;
    *pixels_ = color;
    const ::Pixmap copy = XCreatePixmap(display, window_.window, 1, 1, unsigned(image.depth));
    XShmPutImage(display, copy, DefaultGC(display, DefaultScreen(display)), &image, 0, 0, 0, 0, 1, 1, false);
    // This waits for the reply, so the server has handled the attachment and the copy by then. The
    // result is null on failure.
    XImage* seen = XGetImage(display, copy, 0, 0, 1, 1, AllPlanes, ZPixmap);
    XFreePixmap(display, copy);
    const bool isOurs = seen && (*reinterpret_cast<const uint32_t*>(seen->data) & 0xFFFFFF) == color;
    if (seen) XDestroyImage(seen);
    return isOurs;
}

// The image only borrows `pixels_`. Do not pass it to XDestroyImage, which would free them.
XImage XPicture::Image() const {
    const ::Display* display = window_.display;
    XImage image = {};
    image.width = size_.x, image.height = size_.y;
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(pixels_);
    image.obdata = reinterpret_cast<char*>(shared_.get());
    image.byte_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = kBitsPerPixel;
    image.depth = DefaultDepth(display, DefaultScreen(display));
    image.bytes_per_line = size_.x * int(sizeof *pixels_);
    XInitImage(&image);
    return image;
}

void XPicture::Show(std::span<const Box> boxes) {
    ::Display* display = window_.display;
    XImage image = Image();
    const GC context = DefaultGC(display, DefaultScreen(display));
    for (const auto& [left, top, right, bottom] : boxes) {
        const auto width = unsigned(right - left), height = unsigned(bottom - top);
        if (shared_)
            XShmPutImage(display, window_.window, context, &image, left, top, left, top, width, height,
                         false);
        else
            SendChanges({left, top, right, bottom}, image);
    }
    XFlush(display);
}

// Sends only the parts of the box that have changed. Over a slow connection, it would take seconds to send
// everything.
void XPicture::SendChanges(const Box& box, XImage& image) {
    constexpr int kRows = 16;
    for (int top = box.top; top < box.bottom; top += kRows) {
        // The left and right edges start swapped, so the first changed pixel sets both. In a box
        // from 0 to 100, changes at x = 10 and x = 50 give left 10 and right 51. Without changes,
        // the edges stay swapped and nothing is sent.
        Box changed = {box.right, top, box.left, std::min(top + kRows, box.bottom)};
        for (int y = top; y < changed.bottom; y++) {
            const size_t row = size_t(y) * size_t(size_.x);
            for (int x = box.left; x < box.right; x++) {
                const uint32_t color = pixels_[row + size_t(x)] & 0xFFFFFF;
                if (std::exchange(sent_[row + size_t(x)], color) == color) continue;
                changed.left = std::min(changed.left, x), changed.right = std::max(changed.right, x + 1);
            }
        }
        if (Empty(changed)) continue;
        XPutImage(window_.display, window_.window, DefaultGC(window_.display, DefaultScreen(window_.display)),
                  &image, changed.left, top, changed.left, top, unsigned(changed.right - changed.left),
                  unsigned(changed.bottom - top));
    }
}

// The server handles requests in order, so its reply means that it has read the pixels of each
// earlier Show. With false, queued events are kept.
void XPicture::Wait() { XSync(window_.display, false); }

} // namespace platform

// The pixels of the host's window, which show the composed screen. On X, they can stay in the memory of the
// first picture. Otherwise SDL supplies the memory, and its format can differ from 0xRRGGBB.
//
// Only the host's thread may call these functions, and only while SDL has the window.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/x_picture.h"

#include <memory>

namespace platform {

class WindowPixels {
public:
    // If `picture` is null, SDL supplies the memory for the pixels.
    WindowPixels(SDL_Window* window, std::unique_ptr<XPicture> picture);

    // Returns the size of the window in pixels, or 0 by 0 if SDL cannot draw on it.
    Point Size() const;

    // Clears the memory for the pixels, if SDL has supplied it. The first access to it is slow, so call this
    // while there is time.
    void Prepare();

    // Composes the screen again in the area `changed`, which is in pixels. Returns the area to show: the part
    // of `changed` inside the window, or the whole window if its picture had to be resized. The caller holds
    // the desk's lock.
    Area Update(Area changed);

    // Shows what Update has drawn in `area`. Call this without the desk's lock, because it can wait for the
    // display.
    void Show(const Area& area);

    // Call this when the window has lost what it showed, so that all pixels are sent to the display again.
    void Forget();

private:
    void ComposeOnSurface(const Area& area);
    void ShowSurface(const Area& area);

    SDL_Window* window_;
    std::unique_ptr<XPicture> picture_; // null if the window shows SDL's surface
    // The composed screen, if SDL's surface has another format than 0xRRGGBB. Otherwise null.
    std::unique_ptr<Pixmap> frame_;
};

} // namespace platform

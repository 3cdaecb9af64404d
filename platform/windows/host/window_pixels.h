// The pixels of the host's window, which show the composed screen. On X, the window can continue to use the
// memory of its first picture. Otherwise SDL supplies the memory, in a format that can differ from ours.
//
// These functions are for the host's thread, and only while SDL has the window.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/x_picture.h"

#include <memory>

namespace platform {

class WindowPixels {
public:
    // If `picture` is null, the memory is that of SDL.
    WindowPixels(SDL_Window* window, std::unique_ptr<XPicture> picture);

    // Returns the size of the window in pixels. It is empty if SDL cannot draw on the window.
    Point Size() const;

    // Clears the memory that SDL has supplied. The first access to it is slow, so call this while there is
    // time.
    void Prepare();

    // Composes the screen again in the area `changed`. Returns the area to show: `changed`, clipped to the
    // window, or the whole window if the memory had to be replaced. The caller holds the desk's lock.
    Area Update(Area changed);

    // Shows what Update has drawn in `area`. Call this without the desk's lock, because it can wait for the
    // display.
    void Show(const Area& area);

    // Call this when the window has lost what it showed.
    void Forget();

private:
    void ComposeOnSurface(const Area& area);
    void ShowSurface(const Area& area);

    SDL_Window* window_;
    std::unique_ptr<XPicture> picture_; // null if the window shows SDL's surface
    std::unique_ptr<Pixmap> frame_;     // only for a surface with an unusual format
};

} // namespace platform

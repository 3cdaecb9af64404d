// The window of the host that shows the screen. It is operated by SDL, on a thread of its own.
//
// This thread receives keyboard and pointer input even while the program is busy. It shows changes when the
// program has finished drawing, or after a short time.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/pointer.h"

#include <future>
#include <optional>

namespace platform {

struct PointerShape {
    SystemPointer system;          // 0 if the shape is an image
    std::shared_ptr<Pixmap> image; // 0xAARRGGBB
    int32_t xHot, yHot;
    // The image at the size at which it was last drawn as an icon, with premultiplied alpha.
    std::shared_ptr<Pixmap> scaled = {};
};

// The screen's size in units (logical pixels), and its scale.
struct HostScreen {
    int32_t cx, cy;
    Scale scale;
};

// Opens the window on the host's thread. The result is empty if there is no usable display. Then do not call
// the functions that use the window, except ShowPointer.
std::future<std::optional<HostScreen>> StartHost();

// Closes the window when the program ends, before the exit functions of libraries that SDL also uses. Exit
// functions run in reverse order, so call this again after such libraries are loaded.
void CloseHostAtExit();

// The following functions, up to Sound, do not wait for the host, and can be called with the desk's lock.

// Whether changes are shown at once, or after a short time in which the program can draw more.
enum class Show { Soon, Now };
void WakeHost(Show when);
void SetHostTitle(const std::string& utf8);
void SetHostIcon(std::shared_ptr<Pixmap> image);
void ResizeHost(int32_t cx, int32_t cy);
void PlaceHost(uint32_t placement); // SWP_MINIMIZE, SWP_MAXIMIZE or SWP_RESTORE
void RaiseHost();                   // even if it is minimized
void FlashHost();                   // in the host's task bar, until the window is active
void SetHostFullScreen(bool on);
void ShowPointer(std::shared_ptr<PointerShape> shape); // null hides the pointer
void MoveHostPointer(int32_t x, int32_t y);            // units from the top left corner
void Sound(int frequency);

// These functions write and read the text on the host's clipboard, in UTF-8. They return false if the
// clipboard cannot be used. If the program that has copied the text does not answer in time, the text is
// empty. Call them without the desk's lock, because they wait for the host.
bool PutHostText(const std::string& utf8);
bool GetHostText(std::string* utf8);

// Stores the size of the window in the user profile, where StartHost finds it.
void StoreHostSize();

// Returns the image of a pointer, or null if it has none. The caller holds the desk's lock.
std::shared_ptr<Pixmap> ImageOf(HPOINTER pointer);
// Returns resource 1 of the program, the icon for windows that have none. Returns null if it does not exist.
std::shared_ptr<Pixmap> ProgramIcon();
// Deletes a pointer, if it exists. The caller holds the desk's lock.
void RemovePointer(HPOINTER pointer);
// Creates a pointer, or returns 0 if `image` is null.
HPOINTER PointerFromImage(std::shared_ptr<Pixmap> image);
// Returns an icon, scaled to `cx` by `cy` pixels and with premultiplied alpha.
std::shared_ptr<Pixmap> Resampled(const Pixmap& image, int32_t cx, int32_t cy);

// The host's thread calls the following functions, except SetDropProcedure. Other threads call some, too.

// Converts an area of the screen from units (logical pixels) to device pixels. The caller holds the desk's
// lock.
Area DevicePixels(const Area& area);
// Draws the screen in the area `pixels`. `target` is the top left pixel of the screen, and `stride` is the
// number of pixels from one row to the next. The caller holds the desk's lock.
void Compose(const Area& pixels, uint32_t* target, ptrdiff_t stride);
void ScreenResized(int32_t cx, int32_t cy, Scale scale); // `cx` and `cy` are in units
// Reports that files were dropped at the position of the pointer.
void FilesDropped(std::vector<std::string> hostPaths);
// Sets the procedure that handles dropped files. It must not wait, because the host's thread calls it.
void SetDropProcedure(void (*procedure)(std::vector<std::string> hostPaths));
// Reports that the user wants to close the host's window.
void CloseAsked();
// Reports that the display is lost. The programs then save their data and end without asking questions.
void HostGone();
void HostClipboardChanged();
// Records that the host's window has come forward. If `hasKeys` is true, the window now has the keyboard
// focus. Otherwise, more of it has become visible.
//
// In both cases, question windows ignore keys for a short time. If `hasKeys` is false, they also ignore
// clicks. For the exceptions, see question.h.
void HostCameUp(bool hasKeys);
// Called when the host's window has lost the keyboard focus. Posts WM_CANCELMODE to the window that has taken
// over the keys or the pointer, such as an open menu.
void HostLostFocus();

} // namespace platform

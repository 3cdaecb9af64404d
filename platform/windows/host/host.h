// The window of the host that shows the screen: SDL, on a thread of its own.
//
// That thread receives keyboard and pointer input while the program is busy, and shows changes
// as soon as the program has finished drawing, or after a short time if drawing takes longer.
// Without a display the screen stays in memory, and none of this runs.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/pointer.h"

#include <future>
#include <optional>

namespace platform {

struct PointerShape {
    SystemPointer system;          // 0: an image
    std::shared_ptr<Pixmap> image; // 0xAARRGGBB
    int32_t xHot, yHot;
    std::shared_ptr<Pixmap> scaled = {}; // as it was last drawn as an icon, premultiplied
};

struct HostScreen {
    int32_t cx, cy;
    Scale scale;
};
// Opens the window on the host's thread, which takes a while. The answer is empty without a display that we
// can draw on; then none of the functions below has an effect.
std::future<std::optional<HostScreen>> StartHost();

// At the program's exit the window has to go before the libraries that it shares with us, such as the one for
// fonts. So this is to be called again once they are loaded.
void CloseHostAtExit();

// May be called with the desk's lock.
enum class Show { Soon, Now };
void WakeHost(Show when);
void SetHostTitle(const std::string& utf8);
void SetHostIcon(std::shared_ptr<Pixmap> image);
void ResizeHost(int32_t cx, int32_t cy);
void PlaceHost(uint32_t placement); // SWP_MINIMIZE, SWP_MAXIMIZE or SWP_RESTORE
void RaiseHost();                   // also from being minimized
void FlashHost();                   // in the host's task bar, until the window is active
void SetHostFullScreen(bool on);
void ShowPointer(std::shared_ptr<PointerShape> shape); // null for none
void MoveHostPointer(int32_t x, int32_t y);            // from the top left corner
void Sound(int frequency);

// Without it; these wait for the host. False in memory.
bool PutHostText(const std::string& utf8);
bool GetHostText(std::string* utf8);

void StoreHostSize(); // in the user profile, where StartHost finds it

std::shared_ptr<Pixmap> ImageOf(HPOINTER pointer); // with the lock; null if it has none
std::shared_ptr<Pixmap> ProgramIcon();             // resource 1, for windows without an icon; may be null
void RemovePointer(HPOINTER pointer);              // with the lock; 0 does nothing
HPOINTER PointerFromImage(std::shared_ptr<Pixmap> image);
// An icon with so many pixels, premultiplied. Each is the average of what it covers.
std::shared_ptr<Pixmap> Resampled(const Pixmap& image, int32_t cx, int32_t cy);

// What the host calls.
Area DevicePixels(const Area& area);                                  // of the screen; with the lock
void Compose(const Area& pixels, uint32_t* target, ptrdiff_t stride); // with the lock
void ScreenResized(int32_t cx, int32_t cy, Scale scale);
void FilesDropped(std::vector<std::string> hostPaths); // at the pointer
// Who takes them; must not wait.
void SetDropProcedure(void (*procedure)(std::vector<std::string> hostPaths));
void CloseAsked();
void HostGone(); // the display is lost; nobody can see or answer anything any more
void HostClipboardChanged();
void HostCameUp(bool hasKeys); // it has the keys now; otherwise more of it can be seen
void HostLeft();               // another program of the host has the keys now

} // namespace platform

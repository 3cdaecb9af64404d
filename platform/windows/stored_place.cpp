// Stores the positions of windows in the user profile. An entry has five little-endian numbers of four bytes:
// x, y, width, height, and SWP_MINIMIZE, SWP_MAXIMIZE or 0.
#include "platform/windows/stored_place.h"

#include "platform/control/bytes.h"
#include "platform/profile/profile.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"

#include <algorithm>

namespace {
// WinRestoreWindowPos accepts an entry only if it has exactly 4 * 5 = 20 bytes.
constexpr int kNumbers = 5;
}

namespace platform {

SWP NormalPlace(const Window* window) {
    // While the window is minimized or maximized, its current rectangle is not the normal one, so
    // the saved rectangle is used. The initializer of SWP takes the flags, width, height, x and y.
    SWP place = window->placement ? window->normal : SWP{0, window->cx, window->cy, window->x, window->y};
    place.fl = window->placement;
    return place;
}

void FitOntoScreen(SWP* place) {
    RECTL screen;
    WinQueryWindowRect(HWND_DESKTOP, &screen);
    // The size is limited first, because the limits for x and y depend on it and must not be
    // negative. On a screen 640 wide, a window 800 wide at x = 100 gets width 640 and x = 0; one
    // 300 wide at x = 500 moves to x = 340.
    place->cx = std::clamp(place->cx, 0, screen.xRight);
    place->cy = std::clamp(place->cy, 0, screen.yTop);
    place->x = std::clamp(place->x, 0, screen.xRight - place->cx);
    place->y = std::clamp(place->y, 0, screen.yTop - place->cy);
}

} // namespace platform

using namespace platform;

bool WinQueryNormalPos(HWND handle, SWP* place) {
    Lock lock(TheDesk().mutex);
    const Window* window = FindOrFail(handle);
    // If the handle is invalid, `*place` stays unchanged.
    if (window) *place = window->main ? window->beforeMain : NormalPlace(window);
    return window;
}

bool WinQueryTaskSizePos(SWP* place) {
    RECTL area;
    WinQueryDesktopWorkArea(&area);
    // A work area of 1200 x 960 at 0, 0 gives a size of 1000 x 800, x = 37 and y = 960 - 30 - 800
    // = 130. Since y counts upwards, the gap of 30 is above the window.
    const int32_t width = area.xRight - area.xLeft, height = area.yTop - area.yBottom;
    *place = {SWP_MOVE | SWP_SIZE, width * 5 / 6, height * 5 / 6, area.xLeft + width / 32,
              area.yTop - height / 32 - height * 5 / 6};
    return true;
}

bool WinStoreWindowPos(const char* application, const char* key, HWND window) {
    SWP place;
    if (!WinQueryNormalPos(window, &place)) return false;
    RememberScreenSize();
    // A negative coordinate survives the conversion: -5 is stored as 4294967291, and becomes -5
    // again when it is read.
    const std::string bytes = Bytes({uint32_t(place.x), uint32_t(place.y), uint32_t(place.cx),
                                     uint32_t(place.cy), place.fl & (SWP_MINIMIZE | SWP_MAXIMIZE)});
    return PrfWriteProfileData(HINI_USERPROFILE, application, key, bytes.data(), uint32_t(bytes.size()));
}

bool WinRestoreWindowPos(const char* application, const char* key, HWND window) {
    char bytes[4 * kNumbers];
    uint32_t size = sizeof bytes;
    if (!PrfQueryProfileData(HINI_USERPROFILE, application, key, bytes, &size) || size != sizeof bytes)
        return false;
    // The entry starts with the position but SWP with the size, hence the order 2, 3, 0, 1 below.
    const std::vector<uint32_t> numbers = Numbers({bytes, size});

    // The screen may be smaller than when the position and size were stored.
    SWP place = {0, int32_t(numbers[2]), int32_t(numbers[3]), int32_t(numbers[0]), int32_t(numbers[1])};
    FitOntoScreen(&place);
    // The normal rectangle is set before the window is minimized or maximized, in a call of its
    // own.
    if (!WinSetWindowPos(window, 0, place.x, place.y, place.cx, place.cy, SWP_MOVE | SWP_SIZE)) return false;
    const uint32_t placement = numbers[4] & (SWP_MINIMIZE | SWP_MAXIMIZE);
    return !placement || WinSetWindowPos(window, 0, 0, 0, 0, 0, placement);
}

// Where a window was last time, kept in the user profile: five numbers of four bytes, the
// lowest byte first: x, y, width, height and whether it was minimized or maximized.
#include "platform/windows/window.h"

#include "platform/profile/profile.h"

#include <algorithm>

namespace {
constexpr int kNumbers = 5;
}

bool WinStoreWindowPos(const char* application, const char* key, HWND window) {
    SWP place;
    if (!WinQueryWindowPos(window, &place)) return false;
    const int32_t numbers[kNumbers] = {place.x, place.y, place.cx, place.cy,
                                       int32_t(place.fl & (SWP_MINIMIZE | SWP_MAXIMIZE))};
    uint8_t bytes[4 * kNumbers];
    for (int i = 0; i < 4 * kNumbers; i++) bytes[i] = uint8_t(uint32_t(numbers[i / 4]) >> 8 * (i % 4));
    return PrfWriteProfileData(HINI_USERPROFILE, application, key, bytes, sizeof bytes);
}

bool WinRestoreWindowPos(const char* application, const char* key, HWND window) {
    uint8_t bytes[4 * kNumbers];
    uint32_t size = sizeof bytes;
    if (!PrfQueryProfileData(HINI_USERPROFILE, application, key, bytes, &size) || size != sizeof bytes)
        return false;
    uint32_t numbers[kNumbers] = {};
    for (int i = 0; i < 4 * kNumbers; i++) numbers[i / 4] |= uint32_t(bytes[i]) << 8 * (i % 4);

    // The screen may have been another one: the window is put where it can be reached.
    RECTL screen;
    WinQueryWindowRect(HWND_DESKTOP, &screen);
    const int32_t cx = std::clamp(int32_t(numbers[2]), 0, screen.xRight);
    const int32_t cy = std::clamp(int32_t(numbers[3]), 0, screen.yTop);
    const int32_t x = std::clamp(int32_t(numbers[0]), 0, screen.xRight - cx);
    const int32_t y = std::clamp(int32_t(numbers[1]), 0, screen.yTop - cy);
    return WinSetWindowPos(window, 0, x, y, cx, cy,
                           SWP_MOVE | SWP_SIZE | (numbers[4] & (SWP_MINIMIZE | SWP_MAXIMIZE)));
}

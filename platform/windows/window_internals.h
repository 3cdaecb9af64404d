// Destroys windows, and gives access to their owners, presentation parameters and texts (window.cpp).
//
// Call these functions with the desk's lock. CopyText works without it, too.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Destroys a window, like WinDestroyWindow. May release the desk's lock.
bool Destroy(Lock& lock, HWND window);
// Removes a window, and the windows of the same process inside it, without sending them WM_DESTROY.
void Remove(Window* window);
void SetOwner(Window* window, HWND owner);
// Whether `owner` is `window`, or owns it directly or through other windows.
bool Owns(const Window* owner, const Window* window);
// Whether `window` can go into `parent` without exceeding the maximum nesting depth. `window` is null for a
// new window.
bool FitsInto(const Window* window, const Window* parent);
// Returns a presentation parameter of the window or of the nearest parent that has it, or null if there is
// none.
const std::string* Parameter(const Window* window, uint32_t parameter);
// Copies at most `size` - 1 bytes of `text` to `buffer`, and appends a zero byte. Returns the length of the
// whole text. If `buffer` is null or `size` is 0, only returns the length.
int CopyText(const std::string& text, char* buffer, int size);

} // namespace platform

// Maps from the handles of windows to the objects that the shell has for them.
// Internal to shell.
#pragma once

#include "platform/windows/types.h"

namespace shell {

enum HandleMap {
    kMapViews,      // window -> view
    kMapFrames,     // frame window -> window object
    kMapProcedures, // subclassed window -> its previous procedure
};

void UILMapSet(HandleMap map, HWND window, intptr_t value);
intptr_t UILMapGet(HandleMap map, HWND window); // 0 if there is none
void UILMapRemove(HandleMap map, HWND window);

} // namespace shell

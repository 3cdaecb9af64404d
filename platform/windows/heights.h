// What programs note about handles: the view of a window, the window and the height of a
// presentation space. The last two turn coordinates that grow downwards into ours.
#pragma once

#include "platform/windows/types.h"

enum UILMapKind {
    kMapViews = 0,      // window -> view
    kMapFrames = 1,     // frame window -> window object
    kMapProcedures = 2, // subclassed window -> its procedure before
    kMapWindows = 4,    // presentation space -> window
    kMapHeights = 5,    // presentation space -> height of what it draws on
};
inline constexpr int kMapKinds = 6;

VELX_API void UILMapSet(UILMapKind kind, uint32_t handle, intptr_t value);
VELX_API intptr_t UILMapGet(UILMapKind kind, uint32_t handle); // 0 when there is none
VELX_API void UILMapRemove(UILMapKind kind, uint32_t handle);

VELX_API HWND HPS2HWND(HPS ps);
VELX_API int32_t HeightOf(HPS ps);

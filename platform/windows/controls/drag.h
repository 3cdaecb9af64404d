// Drag and drop: items are dragged from one window to another, or files are dropped from
// outside the screen.
//
// The window under the pointer is asked with DM_DRAGOVER and gets DM_DROP; it frees the
// strings and the record then. Names are kept as string handles. A window of another process gets
// a copy, in which ulItemID is only a number.
#pragma once

#include "platform/windows/types.h"

using HSTR = uint32_t; // 0 if none

struct DRAGITEM {
    HWND hwndItem; // has the thing
    uintptr_t ulItemID;
    HSTR hstrType;
    HSTR hstrRMF;           // how it can be handed over: <DRM_OS2FILE,DRF_TEXT>,<DRM_OBJECT,...>
    HSTR hstrContainerName; // of a file: its folder, with the last backslash
    HSTR hstrSourceName;    // of a file: its name
    HSTR hstrTargetName;
    int16_t cxOffset, cyOffset;
    uint16_t fsControl;
    uint16_t fsSupportedOps; // DO_COPYABLE and the like
};
struct DRAGINFO {
    uint32_t cbDraginfo, cbDragitem;
    uint16_t usOperation; // what the user wants, by the keys that were held when the button was released
    HWND hwndSource;
    int16_t xDrop, yDrop; // on the screen
    uint16_t cditem;
};

enum : uint16_t { DO_COPYABLE = 0x1, DO_MOVEABLE = 0x2, DO_LINKABLE = 0x4 };
enum : uint16_t { DO_COPY = 0x10, DO_LINK = 0x18, DO_MOVE = 0x20, DO_DEFAULT = 0xBFFE };

enum : uint32_t {
    DM_DRAGOVER = 0x32E,      // mp1: DRAGINFO*; mp2: pointer on the screen. Return Words(DOR_, DO_)
    DM_DRAGLEAVE = 0x32D,     // mp1: the same
    DM_DROP = 0x32F,          // mp1: the same, which is the receiver's now
    DM_DISCARDOBJECT = 0x330, // mp1: the same. Return DRR_SOURCE or DRR_TARGET
};
enum : uint16_t {
    DOR_NODROP = 0, // not at this place
    DOR_DROP = 1,
    DOR_NODROPOP = 2,  // not in this way
    DOR_NEVERDROP = 3, // not in this window: it is not asked again
};

struct DRAGIMAGE {
    HPOINTER icon; // 0: the usual pointer
};

VELX_API DRAGINFO* DrgAllocDraginfo(uint32_t items);
VELX_API bool DrgFreeDraginfo(DRAGINFO* info);
VELX_API bool DrgAccessDraginfo(DRAGINFO* info); // false if there is no such record (any more)
VELX_API bool DrgSetDragitem(DRAGINFO* info, const DRAGITEM* item, uint32_t size, uint32_t index);
VELX_API uint32_t DrgQueryDragitemCount(DRAGINFO* info);
VELX_API DRAGITEM* DrgQueryDragitemPtr(DRAGINFO* info, uint32_t index);                      // null if none
VELX_API bool DrgVerifyRMF(const DRAGITEM* item, const char* mechanism, const char* format); // null: any

VELX_API HSTR DrgAddStrHandle(const char* text);
VELX_API bool DrgDeleteStrHandle(HSTR string);
VELX_API bool DrgDeleteDraginfoStrHandles(DRAGINFO* info);
VELX_API uint32_t DrgQueryStrName(HSTR string, uint32_t size, char* buffer); // returns what was copied
VELX_API uint32_t DrgQueryStrNameLen(HSTR string);

// Returns when the button is released or Esc is pressed. The result is the window on which the
// items were dropped; if it is 0, the caller keeps the record.
VELX_API HWND DrgDrag(HWND source, DRAGINFO* info, const DRAGIMAGE* image);

// To draw on a window while something is dragged over it.
VELX_API HPS DrgGetPS(HWND window);
VELX_API bool DrgReleasePS(HPS ps);

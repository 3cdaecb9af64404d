// Drag and drop of items between windows, and of files from other programs of the host.
//
// The window under the pointer gets DM_DRAGOVER, and answers whether the items can be dropped there. If so,
// it gets DM_DROP when the user releases the button. It must then free the strings and the record
// (DrgDeleteDraginfoStrHandles, DrgFreeDraginfo).
//
// A window of another process gets a copy of the record, in which an address in ulItemID is not valid.
#pragma once

#include "platform/windows/types.h"

using HSTR = uint32_t; // handle of a string; 0 if there is none

struct DRAGITEM {
    HWND hwndItem; // the window that contains the item
    uintptr_t ulItemID;
    HSTR hstrType;
    // How the item can be transferred, as pairs of mechanism and format:
    // <DRM_OS2FILE,DRF_TEXT>,<DRM_OBJECT,...>
    HSTR hstrRMF;
    HSTR hstrContainerName; // folder of a file, with a backslash at the end
    HSTR hstrSourceName;    // name of a file, without the folder
    HSTR hstrTargetName;
    int16_t cxOffset, cyOffset;
    uint16_t fsControl;
    uint16_t fsSupportedOps; // flags such as DO_COPYABLE
};
struct DRAGINFO {
    uint32_t cbDraginfo, cbDragitem;
    // The operation that the user has chosen with Ctrl or Shift, such as DO_COPY; otherwise DO_DEFAULT.
    // Always DO_COPY for files from other programs of the host.
    uint16_t usOperation;
    HWND hwndSource;
    int16_t xDrop, yDrop; // position of the pointer on the screen
    uint16_t cditem;
};

enum : uint16_t { DO_COPYABLE = 0x1, DO_MOVEABLE = 0x2, DO_LINKABLE = 0x4 };
enum : uint16_t { DO_COPY = 0x10, DO_LINK = 0x18, DO_MOVE = 0x20, DO_DEFAULT = 0xBFFE };

enum : uint32_t {
    // The user drags items over the window. mp1: DRAGINFO*; mp2: the position on the screen. Return a DOR_
    // value and the operation (DO_), combined by Words.
    DM_DRAGOVER = 0x32E,
    // The dragged items have left the window, or the drag has ended without a drop. mp1: DRAGINFO*.
    DM_DRAGLEAVE = 0x32D,
    DM_DROP = 0x32F,          // mp1: DRAGINFO*, which the receiver must free
    DM_DISCARDOBJECT = 0x330, // mp1: DRAGINFO*. The receiver should delete the items
};
enum : uint16_t {
    DOR_NODROP = 0, // the items cannot be dropped at this position
    DOR_DROP = 1,
    DOR_NODROPOP = 2, // the items cannot be dropped with this operation
    // The window accepts none of the items, and gets no DM_DRAGOVER until the pointer has left it.
    DOR_NEVERDROP = 3,
};

struct DRAGIMAGE {
    HPOINTER icon; // shown while the items can be dropped; 0: the default one
};

VELX_API DRAGINFO* DrgAllocDraginfo(uint32_t items);
VELX_API bool DrgFreeDraginfo(DRAGINFO* info);
// Whether `info` was allocated and has not been freed yet.
VELX_API bool DrgAccessDraginfo(DRAGINFO* info);
VELX_API bool DrgSetDragitem(DRAGINFO* info, const DRAGITEM* item, uint32_t size, uint32_t index);
VELX_API uint32_t DrgQueryDragitemCount(DRAGINFO* info);
// Returns the item with this index, counted from 0, or null if there is none.
VELX_API DRAGITEM* DrgQueryDragitemPtr(DRAGINFO* info, uint32_t index);
// Whether the item can be transferred by this mechanism and in this format. Null stands for any.
VELX_API bool DrgVerifyRMF(const DRAGITEM* item, const char* mechanism, const char* format);

VELX_API HSTR DrgAddStrHandle(const char* text);
VELX_API bool DrgDeleteStrHandle(HSTR string);
VELX_API bool DrgDeleteDraginfoStrHandles(DRAGINFO* info);
// Copies a string to `buffer`. Returns the length of the copied text.
VELX_API uint32_t DrgQueryStrName(HSTR string, uint32_t size, char* buffer);
VELX_API uint32_t DrgQueryStrNameLen(HSTR string);

// Lets the user drag items. Returns the window on which the items were dropped. If this is 0, the caller must
// free `info`.
VELX_API HWND DrgDrag(HWND source, DRAGINFO* info, const DRAGIMAGE* image);

// These functions are for drawing on a window while something is dragged over it.
VELX_API HPS DrgGetPS(HWND window);
VELX_API bool DrgReleasePS(HPS ps);

// Windows: a tree of rectangles under the screen (HWND_DESKTOP) or in the invisible world
// (HWND_OBJECT), each with a class, a procedure and a thread of its own.
//
// What a window shows is kept: uncovering or moving it needs no painting. Each pixel
// belongs to the topmost window there; others neither paint nor are asked to paint it.
#pragma once

#include "platform/windows/types.h"

using PFNWP = MRESULT (*)(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

enum : uint32_t {        // of a class
    CS_SIZEREDRAW = 0x1, // a new size repaints the whole window
    CS_MOVENOTIFY = 0x2, // wants WM_MOVE
    CS_FRAME = 0x4,      // can be the active window; the first click into it makes it that
};

// The identifier of the window inside a frame that shows what the frame is for. It gets the
// frame's keys, so keys that it does not handle are not passed back to the frame.
inline constexpr uint32_t FID_CLIENT = 0x8001;

enum : uint32_t { // of a window; the lower 16 bits belong to the class
    WS_VISIBLE = 0x80000000,
    WS_DISABLED = 0x40000000,     // gets no pointer and no keys
    WS_CLIPCHILDREN = 0x20000000, // without it WinGetPS draws over the children
    WS_CLIPSIBLINGS = 0x10000000, // always in force
    WS_SAVEBITS = 0x08000000,     // always in force
    WS_SYNCPAINT = 0x04000000,    // painted as soon as there is something to paint
    WS_ANIMATE = 0x02000000,
};

// A class belongs to the process; a name can be registered once. Each window gets
// `words` words of its own.
VELX_API bool WinRegisterClass(const char* name, PFNWP procedure, uint32_t style, int words);

// `behind` is a sibling, HWND_TOP or HWND_BOTTOM. The order of messages is WM_CREATE with
// `data`, WM_SIZE when there is a size, WM_SHOW when it is visible. Painting comes later.
VELX_API HWND WinCreateWindow(HWND parent, const char* className, const char* text, uint32_t style, int32_t x,
                              int32_t y, int32_t cx, int32_t cy, HWND owner, HWND behind, uint32_t id,
                              void* data = nullptr);

// WM_DESTROY goes to the window, then to its children, then to what it owns; all of them
// are there until then. Safe to call again from within.
VELX_API bool WinDestroyWindow(HWND window);
VELX_API bool WinIsWindow(HWND window);

// Replaces the window procedure and returns the previous one, which the new one should call for
// messages that it does not handle.
VELX_API PFNWP WinSubclassWindow(HWND window, PFNWP procedure);
VELX_API MRESULT WinDefWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

VELX_API int WinQueryClassName(HWND window, char* buffer, int size); // returns the length

// Words of a window: those of its class from 0 on, and these.
enum : int { QWL_USER = -1, QWL_STYLE = -2, QWL_HMQ = -3, QWP_PFNWP = -4, QWL_ID = -5 };
VELX_API intptr_t WinQueryWindowULong(HWND window, int index);
VELX_API bool WinSetWindowULong(HWND window, int index, intptr_t value);
VELX_API void* WinQueryWindowPtr(HWND window, int index);
VELX_API bool WinSetWindowPtr(HWND window, int index, void* value);

// --- The tree ----------------------------------------------------------------

enum WindowRelation { QW_PARENT, QW_OWNER, QW_TOP, QW_BOTTOM, QW_NEXT, QW_PREV, QW_FRAME };
VELX_API HWND WinQueryWindow(HWND window, WindowRelation relation); // QW_NEXT: the sibling below
VELX_API bool WinIsChild(HWND window, HWND parent);                 // at any depth
VELX_API HWND WinWindowFromID(HWND parent, uint32_t id);
// The window at a point of `parent`: itself, a child, or (`deep`) a child's child.
VELX_API HWND WinWindowFromPoint(HWND parent, const POINTL* at, bool deep);

// Keeps place, state and children.
VELX_API bool WinSetParent(HWND window, HWND parent, bool redraw = true);
VELX_API bool WinSetOwner(HWND window, HWND owner);

// --- Place and state ---------------------------------------------------------

enum : uint32_t {
    SWP_SIZE = 0x1,
    SWP_MOVE = 0x2,
    SWP_ZORDER = 0x4,
    SWP_SHOW = 0x8,
    SWP_HIDE = 0x10,
    SWP_NOADJUST = 0x40, // no WM_ADJUSTWINDOWPOS
    SWP_ACTIVATE = 0x80,
    SWP_MINIMIZE = 0x400, // these three are up to the window, in WM_ADJUSTWINDOWPOS
    SWP_MAXIMIZE = 0x800,
    SWP_RESTORE = 0x1000,
};

struct SWP {
    uint32_t fl;
    int32_t cx, cy, x, y;
    HWND hwndInsertBehind;
    HWND hwnd;
};

VELX_API bool WinSetWindowPos(HWND window, HWND behind, int32_t x, int32_t y, int32_t cx, int32_t cy,
                              uint32_t flags);
VELX_API bool WinSetMultWindowPos(const SWP* places, int count);
VELX_API bool WinQueryWindowPos(HWND window, SWP* place); // fl: shown or hidden, minimized, maximized
// The place that it has when it is not minimized, maximized or the main window.
VELX_API bool WinQueryNormalPos(HWND window, SWP* place);
VELX_API bool WinQueryTaskSizePos(SWP* place); // a good place for a new frame
// In the user profile, with the size of the host's window. What is restored is moved onto the screen that is
// there now.
VELX_API bool WinStoreWindowPos(const char* application, const char* key, HWND window);
VELX_API bool WinRestoreWindowPos(const char* application, const char* key, HWND window);
VELX_API bool WinQueryWindowRect(HWND window, RECTL* rect);
VELX_API bool WinMapWindowPoints(HWND from, HWND to, POINTL* points, int count);

VELX_API bool WinShowWindow(HWND window, bool show);
VELX_API bool WinIsWindowVisible(HWND window); // it and its parents, up to the screen
VELX_API bool WinIsWindowShowing(HWND window); // any pixel of it
VELX_API bool WinEnableWindow(HWND window, bool enable);
VELX_API bool WinIsWindowEnabled(HWND window);

VELX_API bool WinSetWindowText(HWND window, const char* text);
VELX_API int WinQueryWindowText(HWND window, char* buffer, int size); // returns the length
VELX_API int WinQueryWindowTextLength(HWND window);

// --- Focus and activation ----------------------------------------------------

VELX_API bool WinSetFocus(HWND window); // activates its frame too; 0: no window has the focus
VELX_API HWND WinQueryFocus();
VELX_API bool WinSetActiveWindow(HWND window);
VELX_API HWND WinQueryActiveWindow();
VELX_API bool WinSetCapture(HWND window); // all the pointer does goes there; 0 gives it back
VELX_API HWND WinQueryCapture();

// --- Presentation parameters -------------------------------------------------

// A child without one has its parent's. A value of size 0 removes it.
enum : uint32_t {
    PP_FOREGROUNDCOLOR = 1, // uint32_t 0xRRGGBB
    PP_FOREGROUNDCOLORINDEX = 2,
    PP_BACKGROUNDCOLOR = 3,
    PP_BACKGROUNDCOLORINDEX = 4, // int32_t CLR_ or SYSCLR_
    PP_FONTNAMESIZE = 5,         // "8.Helv", "10.Courier.Bold.Italic"
};
VELX_API bool WinSetPresParam(HWND window, uint32_t parameter, const void* value, int size);
VELX_API int WinQueryPresParam(HWND window, uint32_t parameter, void* value, int size); // 0 if none

// Windows: a tree of rectangles under the screen (HWND_DESKTOP), or under HWND_OBJECT, whose children are
// never shown.
//
// The system keeps the pixels of each child of the screen, so a child need not be painted again when it is
// moved or uncovered. Inside it, each pixel belongs to the topmost window at that point, and only this window
// is asked to paint it.
#pragma once

#include "platform/windows/types.h"

using PFNWP = MRESULT (*)(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

enum : uint32_t {        // styles of a class
    CS_SIZEREDRAW = 0x1, // repaints the whole window when its size changes
    CS_MOVENOTIFY = 0x2, // sends WM_MOVE to the window when it moves
    // Windows of this class are frames: they can be the active window. A click into a frame activates it,
    // unless a window has captured the pointer.
    CS_FRAME = 0x4,
};

// The identifier of a frame's client: the window inside the frame that shows the program's contents. The
// frame passes its keys to the client, so the client does not pass keys back.
inline constexpr uint32_t FID_CLIENT = 0x8001;

enum : uint32_t { // styles of a window; the lower 16 bits belong to the class
    WS_VISIBLE = 0x80000000,
    WS_DISABLED = 0x40000000,     // gets no input from pointer and keyboard
    WS_CLIPCHILDREN = 0x20000000, // keeps WinGetPS from drawing over the children
    WS_CLIPSIBLINGS = 0x10000000, // has no effect: a window never draws over its siblings
    WS_SAVEBITS = 0x08000000,     // has no effect: the pixels under a top level window are always kept
    WS_SYNCPAINT = 0x04000000,    // usually paints the window as soon as a part of it becomes invalid
    WS_ANIMATE = 0x02000000,
};

// Registers a window class for this process. Returns false if the name is taken. Each window of the class
// gets `words` words for the program's data, see WinSetWindowULong.
VELX_API bool WinRegisterClass(const char* name, PFNWP procedure, uint32_t style, int words);

// Creates a window, or returns 0 if that fails. `behind` is HWND_TOP, HWND_BOTTOM, or the sibling that the
// window is put behind. The window gets WM_CREATE with `data`, then WM_SHOW if it is visible, then WM_SIZE if
// it has a size.
VELX_API HWND WinCreateWindow(HWND parent, const char* className, const char* text, uint32_t style, int32_t x,
                              int32_t y, int32_t cx, int32_t cy, HWND owner, HWND behind, uint32_t id,
                              void* data = nullptr);

// Destroys a window, the windows inside it, and the windows of the same process that it owns. They get
// WM_DESTROY in this order. All of them still exist while `window` handles WM_DESTROY.
VELX_API bool WinDestroyWindow(HWND window);
VELX_API bool WinIsWindow(HWND window);

// Replaces the window procedure and returns the previous one, which the new one should call for
// messages that it does not handle.
VELX_API PFNWP WinSubclassWindow(HWND window, PFNWP procedure);
VELX_API MRESULT WinDefWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

VELX_API int WinQueryClassName(HWND window, char* buffer, int size); // returns the name's length

// The indexes of a window's words. The words that the class of the window has reserved have the indexes 0, 1,
// 2 and so on.
enum : int { QWL_USER = -1, QWL_STYLE = -2, QWL_HMQ = -3, QWP_PFNWP = -4, QWL_ID = -5 };
VELX_API intptr_t WinQueryWindowULong(HWND window, int index);
VELX_API bool WinSetWindowULong(HWND window, int index, intptr_t value);
VELX_API void* WinQueryWindowPtr(HWND window, int index);
VELX_API bool WinSetWindowPtr(HWND window, int index, void* value);

// --- The tree ----------------------------------------------------------------

enum WindowRelation { QW_PARENT, QW_OWNER, QW_TOP, QW_BOTTOM, QW_NEXT, QW_PREV, QW_FRAME };
VELX_API HWND WinQueryWindow(HWND window, WindowRelation relation); // QW_NEXT: the sibling below
VELX_API bool WinIsChild(HWND window, HWND parent); // whether it is inside `parent`, at any depth
VELX_API HWND WinWindowFromID(HWND parent, uint32_t id);
// Returns the innermost visible window at a point of `parent`, or 0 if the point is outside. If `deep` is
// false, does not look inside the children of `parent`.
VELX_API HWND WinWindowFromPoint(HWND parent, const POINTL* at, bool deep);

// Moves a window, with the windows inside it, to another parent.
VELX_API bool WinSetParent(HWND window, HWND parent, bool redraw = true);
VELX_API bool WinSetOwner(HWND window, HWND owner);

// --- Position and state ------------------------------------------------------

enum : uint32_t {
    SWP_SIZE = 0x1,
    SWP_MOVE = 0x2,
    SWP_ZORDER = 0x4,
    SWP_SHOW = 0x8,
    SWP_HIDE = 0x10,
    SWP_NOADJUST = 0x40, // does not send WM_ADJUSTWINDOWPOS
    SWP_ACTIVATE = 0x80,
    // With SWP_MINIMIZE, SWP_MAXIMIZE or SWP_RESTORE, the window itself chooses its position and size, in
    // WM_ADJUSTWINDOWPOS.
    SWP_MINIMIZE = 0x400,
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
// Copies the position and size of a window to `place`. `place->fl` gets SWP_SHOW or SWP_HIDE, and also
// SWP_MINIMIZE or SWP_MAXIMIZE if the window is minimized or maximized.
VELX_API bool WinQueryWindowPos(HWND window, SWP* place);
// Copies the position and size that a window has while it is neither minimized nor maximized. A main window
// (see SetMainWindow) fills the work area, so its earlier position and size are copied instead.
VELX_API bool WinQueryNormalPos(HWND window, SWP* place);
VELX_API bool WinQueryTaskSizePos(SWP* place); // suggests a position and size for a new frame
// These functions store a window's position and size in the user profile and restore them. WinStoreWindowPos
// also stores the size of the host's window. WinRestoreWindowPos makes the window fit onto the screen.
VELX_API bool WinStoreWindowPos(const char* application, const char* key, HWND window);
VELX_API bool WinRestoreWindowPos(const char* application, const char* key, HWND window);
VELX_API bool WinQueryWindowRect(HWND window, RECTL* rect);
VELX_API bool WinMapWindowPoints(HWND from, HWND to, POINTL* points, int count);

VELX_API bool WinShowWindow(HWND window, bool show);
// Whether the window and all its parents are visible. Other windows may cover it.
VELX_API bool WinIsWindowVisible(HWND window);
// Whether the user can see at least one pixel of the window or of the windows inside it.
VELX_API bool WinIsWindowShowing(HWND window);
VELX_API bool WinEnableWindow(HWND window, bool enable);
VELX_API bool WinIsWindowEnabled(HWND window);

VELX_API bool WinSetWindowText(HWND window, const char* text);
VELX_API int WinQueryWindowText(HWND window, char* buffer, int size); // returns the text's length
VELX_API int WinQueryWindowTextLength(HWND window);

// --- Focus and activation ----------------------------------------------------

// Gives a window the keyboard focus, and activates its frame. With 0, no window has the focus.
VELX_API bool WinSetFocus(HWND window);
VELX_API HWND WinQueryFocus();
VELX_API bool WinSetActiveWindow(HWND window);
VELX_API HWND WinQueryActiveWindow();
// Sends all moves and clicks of the pointer to `window`, wherever the pointer is. 0 ends this.
VELX_API bool WinSetCapture(HWND window);
VELX_API HWND WinQueryCapture();

// --- Presentation parameters -------------------------------------------------

// The colors and the font of a window. A window without a value of its own uses that of its parent. To remove
// a value, set it with a size of 0.
enum : uint32_t {
    PP_FOREGROUNDCOLOR = 1, // uint32_t 0xRRGGBB
    PP_FOREGROUNDCOLORINDEX = 2,
    PP_BACKGROUNDCOLOR = 3,
    PP_BACKGROUNDCOLORINDEX = 4, // int32_t: a CLR_ or SYSCLR_ constant
    PP_FONTNAMESIZE = 5,         // text such as "8.Helv" or "10.Courier.Bold.Italic"
};
VELX_API bool WinSetPresParam(HWND window, uint32_t parameter, const void* value, int size);
// Copies a presentation parameter of the window, or of the nearest parent that has it. Returns the number of
// copied bytes, or 0 if no window has the parameter.
VELX_API int WinQueryPresParam(HWND window, uint32_t parameter, void* value, int size);

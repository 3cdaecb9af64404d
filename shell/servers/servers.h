// What the shell supplies to the viewer: tables of functions (servers), view classes, and window procedures.
#pragma once

#include "platform/windows/window.h"
#include "viewer/base/types.h"

namespace shell {

inline constexpr char kViewWindowClass[] = "UIL_UIView";
inline constexpr char kClientWindowClass[] = "UIL_UIWindow";
inline constexpr char kScrollBarWindowClass[] = "UIL_UIScrollBar";
inline constexpr char kTextEditWindowClass[] = "UIL_UITextEdit";

MRESULT ViewWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ClientWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ScrollBarWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT TextEditWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

void RegisterAppServer();
void RegisterSystemServer();
void RegisterAlertServer();
void RegisterMenubarServer();
void RegisterToolBarServer();
void RegisterCanvasServer();
void RegisterViewServer();
void RegisterDocServers();
void RegisterRegionServer();
void RegisterWindowServers();
void RegisterTextEdit();
void RegisterPageViewServer();
void RegisterScrollBar();
void RegisterMenubarView();
void RegisterClientArea();
void RegisterEmptyViews();

void AdoptSystemColors(); // makes the viewer draw in the colors of the platform's controls

// The viewer calls these functions through the table UIAppServer, which is in app_server.cpp.
RTBool BeginFullScreen();
void EndFullScreen();
void ScheduleIdle(uint32_t due);
void CascadeFrames();
void TileFrames(RTBool stacked);
void PerformLaunch(RTWord clientData, LumObj action, UIDoc* document);

HWND FullScreenFrame(); // the frame in which full screen was last started, or the desktop window
bool InFullScreen();
void CoverScreen(HWND frame); // enlarges the frame until its page fills the screen

HWND ModalWindow(); // the innermost modal window; 0 if there is none

// Creates the window for the frame of a document. If `parent` is not 0, the frame is inside that window.
UIWindow* NewDocumentWindow(int32_t layer, uint32_t flags, HWND parent = 0);

// The flags for UIWindowNew: the parts of a window's frame.
enum : uint32_t {
    kWindowSizable = 0x80000000,
    kWindowClosable = 0x40000000,
    kWindowZoomable = 0x20000000,
    kWindowTitled = 0x02000000,
};

} // namespace shell

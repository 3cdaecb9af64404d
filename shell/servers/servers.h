// What the shell gives the viewer: its server tables and view classes, and the procedures of the
// window classes behind them. Each is in the file of its name.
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

void AdoptSystemColors(); // lets what the viewer draws itself match the controls round it

// Slots of the application server that have files of their own.
RTBool BeginFullScreen();
void EndFullScreen();
void ScheduleIdle(uint32_t due);
void CascadeFrames();
void TileFrames(RTBool stacked);
void PerformLaunch(RTWord clientData, LumObj action, UIDoc* document);

HWND FullScreenFrame(); // the one that full screen was last started from, else the screen
bool InFullScreen();
void CoverScreen(HWND frame); // with the frame's page, and nothing else of it

HWND ModalWindow(); // the innermost one; 0 if there is none

// A window for the frame of a document, inside `parent` unless that is 0. Raises on failure.
UIWindow* NewDocumentWindow(int32_t layer, uint32_t flags, HWND parent = 0);

// The flags of UIWindowNew.
enum : uint32_t {
    kWindowSizable = 0x80000000,
    kWindowClosable = 0x40000000,
    kWindowZoomable = 0x20000000,
    kWindowTitled = 0x02000000,
};

} // namespace shell

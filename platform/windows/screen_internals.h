// The size of the screen, its pixels that still have to be shown, and the host's window around it
// (screen.cpp).
//
// Call these functions with the desk's lock, unless their comments say otherwise.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Opens the screen, if it is not open yet. Call this without the desk's lock.
void OpenScreen();
// Waits until the screen has a size and a scale, and returns the desk. If a function needs this size or
// scale, and can be called before they are known, it must call this function instead of TheDesk.
Desk& MeasuredDesk();
void SetScreenSize(int32_t cx, int32_t cy);
void SetScreenScale(Scale scale);
// Updates the title and the icon of the host's window. Call this when another window becomes the active or
// the main window, or when the title of such a window changes.
void TitleChanged();
// Posts WM_SYSVALUECHANGED to the top level windows of this process.
void SystemValueChanged(int first, int last);
// Makes a window as large as the work area. Call this without the desk's lock.
void FillWorkArea(HWND window);
// Makes the host's window flash if it does not have the keyboard focus. Call this without the desk's lock.
void AskForAttention();
// Requests that changes are shown on the screen after a short time. Call this after pixels have changed.
void SomethingToShow();
// Puts a picture on the host's clipboard. Call this without the desk's lock, because it waits for the host.
void SetHostPicture(std::shared_ptr<const Pixmap> picture);
// Call this when Desk::clipboardViewer has changed, so that the viewer is told when other programs copy
// something.
void ClipboardViewerChanged();
// Whether everything that was drawn has been shown.
bool ScreenIsCurrent();
// Starts to show everything that was drawn so far. Call this before a thread waits. Returns whether the host
// still has to show something.
bool StartShowing();

// The following functions do not need the desk's lock.

// Minimizes, maximizes or restores the host's window. `placement` is a flag such as SWP_MINIMIZE.
void PlaceScreen(uint32_t placement);
// Brings the host's window, in which the screen is shown, in front of the windows of other programs on the
// host. Restores the host's window if it is minimized.
void RaiseScreen();
// Stores the size that the host's window gets at the next start of this program.
void RememberScreenSize();

} // namespace platform

// The screen and the host's window, as the window functions use them (screen.cpp).
//
// Call these functions with the desk's lock, except those marked otherwise.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

void OpenScreen(); // does nothing if it is open; without the lock
// Returns the desk as soon as its screen has a size and a scale. Functions that can be the first to need
// these call this instead of TheDesk.
Desk& MeasuredDesk();
void SetScreenSize(int32_t cx, int32_t cy);
void SetScreenScale(Scale scale);
void TitleChanged();
void SystemValueChanged(int first, int last); // notifies the top level windows of this process
void FillWorkArea(HWND window);               // makes it as large as the work area; without the lock
// Makes the host's window flash if the user is at another program. Call this without the lock.
void AskForAttention();
void SomethingToShow(); // call this after pixels have changed
// Puts a picture on the host's clipboard. Call this without the lock.
void SetHostPicture(std::shared_ptr<const Pixmap> picture);
void ClipboardViewerChanged();
bool ScreenIsCurrent(); // whether everything that was drawn has been shown
// Starts to show everything that was drawn so far. Call this before a thread waits. Returns whether the host
// still has to show something.
bool StartShowing();

// These functions change the host's window. They do not need the lock.
void PlaceScreen(uint32_t placement); // minimizes, maximizes or restores it
void RaiseScreen();                   // brings it in front of the host's other windows
void RememberScreenSize();            // stores its size for the next start

} // namespace platform

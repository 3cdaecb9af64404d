// The window procedures of the system's window classes. RegisterControls in classes.cpp registers them.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/window.h"

namespace platform {

// These procedures share the signature of a window procedure, so each can be registered as it is.
// One procedure serves all windows of its class, so the state of a control must be kept per
// window.
MRESULT FrameProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT TitleBarProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT MenuProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT StaticProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ButtonProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT EntryFieldProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT EditProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ListBoxProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ComboBoxProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT SpinButtonProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
// Passes messages to the ScrollBar object of the window. SetScrollBar changes the same object
// directly, without a message.
MRESULT ScrollBarProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ContainerProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT NotebookProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
MRESULT ColorFieldProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);

} // namespace platform

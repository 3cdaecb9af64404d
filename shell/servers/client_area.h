// The view class "ClientAreaView": the inside of a frame, with its toolbar, its menu bar, and the views of a
// document or an "EmptyDocView". The creation data is the frame's handle.
#pragma once

#include "viewer/base/types.h"

enum UILClientAreaValue : int32_t {
    // kClientAreaContent is the child view that shows the document. If it is set to null, the frame shows the
    // empty view. Each change destroys the view of the previous document.
    kClientAreaContent = 0,
    kClientAreaDocument = 1,
    kClientAreaToolBarShown = 2,
    kClientAreaFullScreen = 3, // write-only: hides both bars, or restores them
    kClientAreaMenubarShown = 4,
};

namespace shell {

inline constexpr char kClientAreaClass[] = "ClientAreaView";
inline constexpr char kEmptyViewClass[] = "EmptyDocView";

// Shows or hides the toolbar or the menu bar of the current frame. Without a frame, the setting applies to
// all future frames.
void ShowBar(UILClientAreaValue bar, bool shown);

void OpenDroppedFiles(UIView* view, RTWord dropData, int32_t x, int32_t y);

// Whether a frame waits for a modal dialog. The other frames must not accept input then, although they are
// enabled. Otherwise the code that waits for the dialog could be entered again.
bool SomeFrameWaits();
// If a frame waits for a modal dialog, brings the dialog to the front and returns true. Called when the user
// clicks or types in another frame, which may hide the dialog.
bool BringDialogToFront();

} // namespace shell

// The view class "ClientAreaView": the inside of a frame, with its toolbar, its menu bar, and either the
// views of a document or an empty view ("EmptyDocView"). The creation data of such a view is the frame's
// handle.
#pragma once

#include "viewer/base/types.h"

enum UILClientAreaValue : int32_t {
    // The child view that shows the document, or the empty view. Setting this value to null shows the empty
    // view. Any change destroys the view that showed the previous document.
    kClientAreaContent = 0,
    kClientAreaDocument = 1,
    kClientAreaToolBarShown = 2,
    kClientAreaFullScreen = 3, // write-only: hides both bars, or restores them
    kClientAreaMenubarShown = 4,
};

namespace shell {

inline constexpr char kClientAreaClass[] = "ClientAreaView";
inline constexpr char kEmptyViewClass[] = "EmptyDocView";

// Shows or hides the toolbar or the menu bar of the current frame. If there is no frame yet, the setting
// applies to all future frames.
void ShowBar(UILClientAreaValue bar, bool shown);

// Opens each dropped file in a frame of its own.
void OpenDroppedFiles(UIView* view, RTWord dropData, int32_t x, int32_t y);

// Whether a frame is disabled because it waits for a modal dialog. The other frames are still enabled, but
// must not accept commands, drops, clicks or keys either. Otherwise the code that waits for the dialog could
// be entered a second time.
bool SomeFrameWaits();
// If a frame waits for a modal dialog, brings the dialog to the front and returns true. Called when the user
// clicks or types in another frame, which has no effect then. The dialog may be hidden behind that frame.
bool DialogComesFirst();

} // namespace shell

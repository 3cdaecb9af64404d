// The view class "ClientAreaView": the inside of a frame, with its toolbar, its menu bar, and either
// a document's views or an "EmptyDocView". Its creation data is the frame.
#pragma once

#include "viewer/base/types.h"

enum UILClientAreaValue : int32_t {
    kClientAreaContent = 0, // a child view, which it destroys when another comes; null: the empty one
    kClientAreaDocument = 1,
    kClientAreaToolBarShown = 2,
    kClientAreaFullScreen = 3, // can only be set: hides both bars, or puts them back as they were
    kClientAreaMenubarShown = 4,
};

namespace shell {

inline constexpr char kClientAreaClass[] = "ClientAreaView";
inline constexpr char kEmptyViewClass[] = "EmptyDocView";

// Shows or hides a bar of the current frame. Before the first frame exists, it applies to all future frames.
void ShowBar(UILClientAreaValue bar, bool shown);

// Opens each dropped file in a frame of its own.
void OpenDroppedFiles(UIView* view, RTWord dropData, int32_t x, int32_t y);

// Then no frame takes commands or drops, nor clicks or keys, which can run a document's actions. A dialog
// disables only its own frame, but the code that waits for it must not be entered again from another.
bool SomeFrameWaits();
// The same, for input that has no effect then: the dialog comes to the front, since it may be behind another
// frame.
bool DialogComesFirst();

} // namespace shell

// Functions that the source files of the view tree share.
#pragma once

#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/view/view_record.h"

namespace viewer {

const UIViewServer* FindViewServer(const char* name); // the default server if there is none with this name
const std::list<UIView*>& AllViews();                 // newest first

// Returns the server of the view, or null if its window on the platform has been destroyed.
inline const UIViewServer* ServerOf(const UIView* view) {
    return view->destroyed && !view->serverData ? nullptr : view->server;
}

// These functions call a procedure of the view's server or class, and drop any error that it raises.
template <class Slot, class... Arguments> auto CallServer(UIView* view, Slot slot, Arguments... arguments) {
    return GuardedSlot(ServerOf(view), slot, view, arguments...);
}
template <class Slot, class... Arguments> auto CallClass(UIView* view, Slot slot, Arguments... arguments) {
    return GuardedSlot(view->viewClass, slot, view, arguments...);
}

// Calls `visit` for each child of the view, beginning with the newest. `visit` may destroy views, but if it
// destroys the child itself, the next child is skipped.
template <class Visit> void ForEachChild(UIView* view, Visit visit) {
    Hold hold(view);
    for (int32_t i = 0; UIView* child = UIViewGetNthChild(view, i); i++) visit(child);
}

void RepositionTree(UIView* view);

// These functions clear the pointers to a view that is being destroyed.
void ForgetViewUnderMouse(const UIView* view);
void ForgetScrollBar(const UIView* bar);
void ForgetMainView(const UIView* view);

} // namespace viewer

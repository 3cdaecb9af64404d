// Functions that the source files of the view tree share.
#pragma once

#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/view/view_record.h"

namespace viewer {

const UIViewServer* FindViewServer(const char* name); // else the default one
const std::list<UIView*>& AllViews();                 // newest first

// Null once the view's window is gone.
inline const UIViewServer* ServerOf(const UIView* view) {
    return view->destroyed && !view->serverData ? nullptr : view->server;
}

// These call a slot with the view as its first argument, in an exception frame of its own.
template <class Slot, class... Arguments> auto CallServer(UIView* view, Slot slot, Arguments... arguments) {
    return GuardedSlot(ServerOf(view), slot, view, arguments...);
}
template <class Slot, class... Arguments> auto CallClass(UIView* view, Slot slot, Arguments... arguments) {
    return GuardedSlot(view->viewClass, slot, view, arguments...);
}

// Newest first. The visitor may destroy views.
template <class Visit> void ForEachChild(UIView* view, Visit visit) {
    Hold hold(view);
    for (int32_t i = 0; UIView* child = UIViewGetNthChild(view, i); i++) visit(child);
}

void RepositionTree(UIView* view);

// Each file that remembers views forgets the one that is being destroyed.
void ForgetViewUnderMouse(const UIView* view);
void ForgetScrollBar(const UIView* bar);
void ForgetMainView(const UIView* view);

} // namespace viewer

// The bubble that describes the toolbar button on which the pointer rests.
// Internal to shell.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/types.h"

namespace shell {

// These functions are called by the window procedure of a toolbar's view.
void PointerMovedOnToolBar(UIView* toolbar);
void PointerRestsOnToolBar(UIView* toolbar); // when the timer of PointerMovedOnToolBar fires
void PointerLeftToolBar(UIView* toolbar);
void HideToolBarHelp(UIView* toolbar); // until the pointer comes to another button

} // namespace shell

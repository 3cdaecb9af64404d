// The bubble that describes the toolbar button on which the pointer rests.
// Internal to shell.
#pragma once

#include "platform/windows/types.h"
#include "viewer/base/types.h"

namespace shell {

// For the messages of a toolbar's view.
void PointerMovedOnToolBar(UIView* toolbar);
void PointerRestsOnToolBar(UIView* toolbar); // the timer that a move has started
void PointerLeftToolBar(UIView* toolbar);
void HideToolBarHelp(UIView* toolbar); // until the pointer comes to another button

} // namespace shell

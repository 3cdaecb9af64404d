// Full-screen mode: one page at a time on a plain background, with transitions between the pages, a timer
// that turns them, and a pointer that hides itself. The mode applies to all internal documents
// (UIDocIsExternal) at once.
#pragma once

#include "viewer/base/types.h"

// Starts full-screen mode. If `color` is null, the background has the color of the preferences. Returns false
// if the mode is on already, or if there is nothing to show.
VELX_API RTBool UIAppBeginFullScreen(const PDColorSpec* color);
VELX_API void UIAppEndFullScreen();
VELX_API RTBool UIAppDoingFullScreen();
VELX_API RTBool UIDocIsFullScreenDoc(UIDoc* doc); // whether the mode is on and `doc` is internal

// The application server calls UIAppFullScreenSetUp while it enlarges its window to the whole screen, and
// UIAppFullScreenTearDown while it gives the window its old size again. The other two functions begin and end
// the mode for a single document.
VELX_API void UIAppFullScreenSetUp();
VELX_API void UIAppFullScreenTearDown();
VELX_API void UIAppFullScreenBeginDoc(UIDoc* doc);
VELX_API void UIAppFullScreenEndDoc(UIDoc* doc);

VELX_API const PDColorSpec* UIAppGetFullScreenColor();
VELX_API UICanvas* UIAppGetFullScreenCanvas(); // always null, because the page views draw themselves

// The transition (a PDTrans) that the user has chosen for pages that have none of their own.
VELX_API RTBool UIAppHasFullScreenTransition();
VELX_API LumObj UIAppGetFullScreenTransition();

// These functions manage the transition that an action has requested for the next time that a page is drawn.
VELX_API void UIAppSetActionTransition(LumObj transition);
VELX_API void UIAppClearActionTransition();
VELX_API RTBool UIAppHasActionTransition();
VELX_API LumObj UIAppGetActionTransition();

// The functions for highlights that only this plug-in uses. velxhls.h has the others.
// Internal to plugins/web/markplug.
#pragma once

#include "plugins/web/markplug/velxhls.h"

namespace markplug {

// Whether the user can go on to the next hits in a document (kHLSNext), or back to the previous ones
// (kHLSPrevious). `doc` may be null.
bool CanMove(UIDoc* doc, VelxHLSMove move);

void DrawHighlights(UIPageView* pageView, const UIRect* update, RTWord); // called when the page was drawn
void ForgetHighlights(UIDoc* doc, RTWord);                               // removes all highlights of `doc`

} // namespace markplug

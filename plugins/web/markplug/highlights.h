// The highlights of documents: the functions that the plug-in needs in addition to its table.
// Internal to plugins/web/markplug.
#pragma once

#include "plugins/web/markplug/velxhls.h"

namespace markplug {

// Whether kHLSNext or kHLSPrevious leads anywhere. The document may be null.
bool CanMove(UIDoc* doc, VelxHLSMove move);

void DrawHighlights(UIPageView* pageView, const UIRect* update, RTWord); // over the page just drawn
void ForgetHighlights(UIDoc* doc, RTWord);                               // of a document that has closed

} // namespace markplug

// The one operation whose progress is shown; its functions are in netjump.h.
// Internal to plugins/web/urlplug.
#pragma once

struct UIDoc;

namespace urlplug {

void ProgressForgetsDoc(UIDoc* doc); // which has closed, with the bar that showed the progress
void StopProgress();

} // namespace urlplug

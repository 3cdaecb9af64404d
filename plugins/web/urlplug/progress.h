// The operation whose progress is shown. netjump.h has the other functions for it.
// Internal to plugins/web/urlplug.
#pragma once

struct UIDoc;

namespace urlplug {

// Must be called when a document has closed, because its window may be showing the progress.
void ProgressForgetsDoc(UIDoc* doc);
void StopProgress();

} // namespace urlplug

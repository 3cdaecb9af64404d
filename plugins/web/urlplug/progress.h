// The operation whose progress is shown. netjump.h has the other functions for it.
// Internal to plugins/web/urlplug.
#pragma once

struct UIDoc;

namespace urlplug {

// Stops using the window of `doc` to show the progress. Call this when the document has closed.
void ProgressForgetsDoc(UIDoc* doc);
void StopProgress();
// Forgets that the user has canceled an earlier operation. Call this before opening a URL, because the errors
// of a canceled operation are not reported.
void ForgetEarlierCancel();

} // namespace urlplug

// The operation whose progress is shown. netjump.h has the other functions for it.
// Internal to plugins/web/urlplug.
#pragma once

struct UIDoc;

namespace urlplug {

// Stops using the window of `doc` to show the progress. Call this when the document has closed.
void ProgressForgetsDoc(UIDoc* doc);
void StopProgress();
// Forgets that the user has canceled an earlier operation. Call this before opening a URL. Otherwise, the new
// operation would count as canceled, too, and its errors would not be reported.
void ForgetEarlierCancel();

} // namespace urlplug

// The operation whose progress is shown. netjump.h has the other functions for it.
// Internal to plugins/web/urlplug.
#pragma once

struct UIDoc;

namespace urlplug {

// Must be called when a document has closed, because its window may be showing the progress.
void ProgressForgetsDoc(UIDoc* doc);
void StopProgress();
// Forgets that the user has canceled an operation that has ended since. Call this before a URL is opened,
// because errors are not reported for what the user has canceled.
void ForgetEarlierCancel();

} // namespace urlplug

// The line at the bottom of the viewer's window that tells where the link under the pointer leads.
// Internal to plugins/web/urlplug.
#pragma once

#include "support/types.h"

#include <string>

namespace urlplug {

// Shows `text` in the status line for the link `annot`. Hides the status line if `show` is false, or if the
// preferences do not allow it. While the status line shows one link, calls for other links are ignored.
void ShowInStatusLine(LumObj annot, const std::string& text, bool show);
void HideStatusLine();
void DestroyStatusLine();

} // namespace urlplug

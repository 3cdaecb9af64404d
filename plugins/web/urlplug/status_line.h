// The line at the bottom of the viewer's window that tells where the link under the pointer leads.
// Internal to plugins/web/urlplug.
#pragma once

#include "support/types.h"

#include <string>

namespace urlplug {

// Shows `text` for the link `annot`. Hides the line if `show` is false, or if the preferences do not allow
// it. While the line shows one link, calls for others are ignored.
void ShowInStatusLine(LumObj annot, const std::string& text, bool show);
void HideStatusLine();
void DestroyStatusLine();

} // namespace urlplug

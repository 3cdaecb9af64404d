// The line at the bottom of the viewer's window that tells where the link under the pointer leads.
// Internal to plugins/web/urlplug.
#pragma once

#include "support/types.h"

#include <string>

namespace urlplug {

// Shows or hides it for a link, as far as the preferences allow. While it shows one link, others are ignored.
void ShowInStatusLine(LumObj annot, const std::string& text, bool show);
void HideStatusLine();
void DestroyStatusLine();

} // namespace urlplug

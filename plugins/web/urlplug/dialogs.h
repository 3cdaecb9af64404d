// The plug-in's modal dialogs. Those with a result return nothing when they are canceled.
// Internal to plugins/web/urlplug.
#pragma once

#include "plugins/web/urlplug/links.h"

namespace urlplug {

void NetJumpPrefsDialog();

// Both offer the remembered URLs, and remember the new one. The document may be null.
std::optional<std::string> NetJumpOpenURLDialog(UIDoc* doc, const std::string& url);
std::optional<Target> NetJumpEditURLDialog(UIDoc* doc, const Target& target);

std::optional<std::string> NetJumpBaseURLDialog(std::string base);

struct PageRange {
    int32_t first, last; // from 0
};
std::optional<PageRange> NetJumpPageRangeDialog(int32_t pageCount, bool generate);

} // namespace urlplug

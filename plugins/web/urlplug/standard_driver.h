// The driver "Standard", which passes URLs to the browser by DDE, and starts it if necessary.
// Internal to plugins/web/urlplug.
#pragma once

#include <string>

namespace urlplug {

// Registers the standard driver. Calls NetJumpRegisterDriver through the function table "NetJump", so that a
// replacement is called if another plug-in has put one there.
void RegisterStandardDriver();

void OpenInBrowser(const std::string& url, const std::string& formData); // tells the user if it fails

} // namespace urlplug

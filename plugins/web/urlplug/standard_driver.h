// The driver "Standard", which hands URLs to the browser by DDE and starts it if need be.
// Internal to plugins/web/urlplug.
#pragma once

#include <string>

namespace urlplug {

void RegisterStandardDriver(); // through the plug-in's own table, where another may have replaced the entry

void OpenInBrowser(const std::string& url, const std::string& formData); // tells the user what fails

} // namespace urlplug

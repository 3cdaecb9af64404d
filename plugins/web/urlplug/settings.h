// The plug-in's preferences, and the URLs that the user has entered.
// Internal to plugins/web/urlplug.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace urlplug {

// When the status line shows where a link leads.
enum class LinkInfo : int16_t { Always, WithControlKey, Never };

struct Settings {
    LinkInfo linkInfo = LinkInfo::Always;
    bool toolButton = true;
    bool progressDialog = true;
    std::string driver;
    // The browser's program. If the user has not chosen one, the installed browser is looked up each time.
    std::optional<std::string> application;
};
extern Settings settings;

void NetJumpLoadPrefs();
// Writes only the preferences that have changed, because another viewer may have changed the others.
void NetJumpSavePrefs();

std::string BrowserProgram();

inline constexpr const char* kOpenURLSection = "OpenURL";
std::vector<std::string> RememberedURLs(); // the newest first
void RememberURL(const std::string& url);

} // namespace urlplug

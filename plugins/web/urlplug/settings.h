// The preferences that the plug-in keeps from its start to its end, and the URLs that it remembers.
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
    std::optional<std::string> application; // nothing: the default, wherever that is today

    friend bool operator==(const Settings&, const Settings&) = default;
};
extern Settings settings;

void NetJumpLoadPrefs();
void NetJumpSavePrefs(); // if they were changed

std::string BrowserProgram();

inline constexpr const char* kOpenURLSection = "OpenURL";
std::vector<std::string> RememberedURLs(); // the newest first
void RememberURL(const std::string& url);

} // namespace urlplug

/*
 * Moves the preferences between the global `settings` and the stored sections, finds the browser's
 * program, and keeps the list of entered URLs. NetJumpLoadPrefs must run before NetJumpSavePrefs,
 * since saving compares `settings` with the copy made by the last load or save. The URLs are not
 * held in memory: each call reads them from their own section.
 */
#include "plugins/web/urlplug/settings.h"

#include "platform/control/processes/processes.h"
#include "platform/desktop/objects.h"
#include "plugins/web/support/preferences.h"

#include <algorithm>

namespace urlplug {

Settings settings;

namespace {

constexpr int16_t kDefaultURLLimit = 10;

Settings saved;

// Returns the path of the installed browser, which is registered on the desktop or in the profile. If there
// is none, returns only a file name, which stands for the viewer's own browser.
std::string DefaultBrowser() {
    char path[260] = "";
    const HOBJECT object = WinQueryObject("<NETSCAPE.EXE>");
    if (object && WinQueryObjectPath(object, path, sizeof path)) return path;
    PrfQueryProfileString(HINI_PROFILE, "Netscape", "2.02", "", path, sizeof path);
    const std::string name = "Netscape.exe", installed = path + ("\\" + name);
    // Without the check of `path[0]`, an empty path would give "\Netscape.exe", a file in the root
    // directory.
    return path[0] && !platform::FindProgramFile(installed).empty() ? installed : name;
}

} // namespace

void NetJumpLoadPrefs() {
    PlugSupPrefs prefs(kPlugSupGeneral);
    int16_t linkInfo = 0;
    prefs.Read("LinkInfo", "d", {&linkInfo});
    // A stored number outside 0 to 2 is ignored, and the setting keeps its value.
    if (linkInfo >= 0 && linkInfo <= int16_t(LinkInfo::Never)) settings.linkInfo = LinkInfo(linkInfo);
    prefs.Read("ToolButton", "b", {&settings.toolButton});
    prefs.Read("ProgressDialog", "b", {&settings.progressDialog});
    prefs.Read("Driver", "s", {&settings.driver});
    if (std::string program; prefs.Read("Application", "s", {&program})) settings.application = program;
    saved = settings;
}

void NetJumpSavePrefs() {
    PlugSupPrefs prefs(kPlugSupGeneral);
    const auto write = [&](auto Settings::*field, const char* key, std::string_view format, auto value) {
        if (settings.*field != saved.*field) prefs.Write(key, format, {value});
    };
    write(&Settings::linkInfo, "LinkInfo", "d", int(settings.linkInfo));
    write(&Settings::toolButton, "ToolButton", "b", settings.toolButton);
    write(&Settings::application, "Application", "s", settings.application.value_or(""));
    write(&Settings::driver, "Driver", "s", settings.driver);
    write(&Settings::progressDialog, "ProgressDialog", "b", settings.progressDialog);
    saved = settings;
}

std::string BrowserProgram() { return settings.application ? *settings.application : DefaultBrowser(); }

std::vector<std::string> RememberedURLs() {
    PlugSupPrefs prefs(kOpenURLSection);
    int16_t count = 0;
    prefs.Read("NumURLs", "d", {&count});
    std::vector<std::string> urls;
    // Entries that can't be read are left out, so the list can be shorter than `count`.
    for (int index = 0; index < count; index++)
        if (std::string url; prefs.Read("URL", "s", {&url}, index)) urls.push_back(url);
    return urls;
}

void RememberURL(const std::string& url) {
    std::vector<std::string> urls = RememberedURLs();
    // A URL that is already in the list keeps its place and does not move to the front.
    if (url.empty() || std::ranges::count(urls, url)) return;
    urls.insert(urls.begin(), url);

    PlugSupPrefs prefs(kOpenURLSection);
    int16_t limit = kDefaultURLLimit;
    prefs.Read("URLLimit", "d", {&limit});
    // With a limit of 10 and 11 URLs, 10 are kept and the oldest is dropped. A negative limit
    // counts as 0.
    const int count = std::clamp<int>(limit, 0, int(urls.size()));
    prefs.Write("NumURLs", "d", {count});
    prefs.Write("URLLimit", "d", {limit});
    // The new URL has moved the others by one index, so all of them are written again.
    for (int index = 0; index < count; index++) prefs.Write("URL", "s", {urls[size_t(index)]}, index);
}

} // namespace urlplug

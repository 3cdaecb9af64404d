#include "platform/desktop/pmwp/classes/addresses.h"

#include "platform/control/bytes.h"
#include "platform/control/processes/processes.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <algorithm>

using namespace platform;
using namespace platform::desktop;

namespace {

constexpr char kDefaults[] = "WPURLDEFAULTSETTINGS", kOwnBrowser[] = "NETSCAPE.EXE";
constexpr char kDefaultBrowser[] = "DefaultBrowserExe", kDefaultParameters[] = "DefaultParameters",
               kDefaultDirectory[] = "DefaultWorkingDir";

constexpr struct {
    const char *keyword, *key;
    bool isSwitch = false;
    bool (*accepts)(const std::string&) = nullptr; // if the text refers to a file or folder
} kDefaultKeys[] = {
    {"DEFAULTBROWSER", kDefaultBrowser, false, AcceptsProgram},
    {"DEFAULTPARAMETERS", kDefaultParameters},
    {"DEFAULTWORKINGDIR", kDefaultDirectory, false, AcceptsPath},
    {"DEFAULTEMAILADDRESS", "DefaultEmailAddress"},
    {"DEFAULTNEWSSERVER", "DefaultNewsServer"},
    {"DEFAULTPROXYGATEWAY", "DefaultProxyGateway"},
    {"DEFAULTSOCKSSERVER", "DefaultSocksServer"},
    {"DEFAULTDISPLAYIMAGES", "DefaultImagesWhileLoading", true},
    {"DEFAULTENABLEPROXY", "ProxyEnabled", true},
    {"DEFAULTENABLESOCKS", "SocksEnabled", true},
    {"DEFAULTINTEGRATEDBROWSER", "UnderstandingBrowser", true},
    {"DEFAULTLOADGRAPHICS", "EnableGraphics", true},
    {"DEFAULTPALETTEAWARE", "PaletteAware", true},
    {"DEFAULTPRESENTATIONMODE", "PresentationMode", true},
};

// Whether `address` is an address on the Internet. Anything else must not be given to the browser, because it
// could be a switch, or name a file or program of this machine.
bool IsAddressOfTheNet(std::string_view address) {
    constexpr std::string_view kSchemes[] = {"http://", "https://", "ftp://", "mailto:", "news:"};
    return std::ranges::any_of(
        kSchemes, [&](auto scheme) { return SameWord(address.substr(0, scheme.size()), scheme); });
}

} // namespace

std::string WPUrl::wpQueryUrl() { return GetText(Record(), kUrlAddress); }

// Applies a setup string. Besides the settings of this object, it can contain defaults for all web addresses,
// such as DEFAULTBROWSER.
//
// While an object is being created, the path of a missing program or folder is accepted as a default, too.
// But such a path does not replace an earlier default.
bool WPUrl::wpSetup(const SetupString& setup) {
    Profile& user = TheWorkplace().user;
    for (const auto& [keyword, key, isSwitch, accepts] : kDefaultKeys) {
        const std::optional<std::string> value = setup.Value(keyword);
        const TargetWatch targets;
        if (!value || (accepts && !accepts(*value))) continue;
        if (targets.HasFoundAll() || user.Read(kDefaults, key).empty())
            user.Write(kDefaults, key,
                       Terminated(!isSwitch                 ? value->substr(0, kMaxText)
                                  : SameWord(*value, "YES") ? "1"
                                                            : "0"));
    }
    return WPDataFile::wpSetup(setup);
}

HWND WPUrl::wpOpen(uint32_t view) {
    if (view != OPEN_RUNNING) return WPDataFile::wpOpen(view);
    const auto setting = [&](const Field& field, const char* key) -> std::string {
        const std::string own = GetText(Record(), field);
        return own.empty() ? TheWorkplace().user.Read(kDefaults, key).c_str() : own;
    };
    PROGDETAILS browser = {setting(kUrlBrowser, kDefaultBrowser), setting(kUrlParameters, kDefaultParameters),
                           setting(kUrlDirectory, kDefaultDirectory)};
    if (browser.executable.empty()) browser.executable = kOwnBrowser;
    const std::string address = wpQueryUrl();
    return IsAddressOfTheNet(address) && StartProgram(browser, platform::QuotedArgument(address))
               ? HWND_DESKTOP
               : 0;
}

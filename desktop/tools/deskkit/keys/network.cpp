// Converts the settings of network objects to setup strings: servers, printers, hosts for file transfer, and
// web addresses.
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/stored_values.h"

using namespace deskkit;

namespace {

// Each pair joins the tag of a text in the block with its keyword. The order of the entries is the
// order of the keys in the setup string.
constexpr Word kUrlTexts[] = {{1, "URL"},         {22, "BROWSER"},      {54, "PARAMETERS"},
                              {53, "WORKINGDIR"}, {14, "EMAILADDRESS"}, {15, "NEWSSERVER"}};
// Each mask is one bit, and GetWPUrlOptions tests it in two numbers of the block: one tells
// whether the object has the setting, the other whether it is on.
constexpr Word kUrlSwitches[] = {{0x20, "INTEGRATEDBROWSER"}, {0x04, "PALETTEAWARE"},
                                 {0x10, "LOADGRAPHICS"},      {0x08, "DISPLAYIMAGES"},
                                 {0x40, "PRESENTATIONMODE"},  {0x02, "ENABLEPROXY"}};
// This bit belongs to the same two numbers as kUrlSwitches, but stays out of that table because
// ENABLESOCKS is written later, between PROXYGATEWAY and SOCKSSERVER.
constexpr uint32_t kSocksSwitch = 0x01;

// With kText, an empty value produces no key. With kTextEvenIfEmpty, it produces a key without a
// text.
enum DefaultKind { kText, kTextEvenIfEmpty, kSwitch };
constexpr struct {
    const char *key, *keyword;
    DefaultKind kind;
} kUrlDefaults[] = {
    {"DefaultBrowserExe", "DEFAULTBROWSER", kText},
    {"DefaultImagesWhileLoading", "DEFAULTDISPLAYIMAGES", kSwitch},
    {"DefaultEmailAddress", "DEFAULTEMAILADDRESS", kText},
    {"ProxyEnabled", "DEFAULTENABLEPROXY", kSwitch},
    {"SocksEnabled", "DEFAULTENABLESOCKS", kSwitch},
    {"UnderstandingBrowser", "DEFAULTINTEGRATEDBROWSER", kSwitch},
    {"EnableGraphics", "DEFAULTLOADGRAPHICS", kSwitch},
    {"DefaultNewsServer", "DEFAULTNEWSSERVER", kTextEvenIfEmpty},
    {"PaletteAware", "DEFAULTPALETTEAWARE", kSwitch},
    {"DefaultParameters", "DEFAULTPARAMETERS", kText},
    {"PresentationMode", "DEFAULTPRESENTATIONMODE", kSwitch},
    {"DefaultProxyGateway", "DEFAULTPROXYGATEWAY", kText},
    {"DefaultSocksServer", "DEFAULTSOCKSSERVER", kText},
    {"DefaultWorkingDir", "DEFAULTWORKINGDIR", kText},
};

// Appends defaults from the user profile, not from the block, so they are the same for all objects
// that are read with one profile. A key that the profile lacks is skipped.
void GetWPUrlDefaultOptions(KeyWriter& keys) {
    for (const auto& [key, keyword, kind] : kUrlDefaults) {
        std::string value;
        if (!GetProfileData("WPURLDEFAULTSETTINGS", key, UserProfile(), &value)) continue;
        // Only the first character decides a switch: "1" is on, while "0" or an empty value is
        // off. Texts go through c_str(), so they end at the first zero byte, and a value that
        // consists of one zero byte counts as empty.
        if (kind == kSwitch)
            keys.Switch(keyword, value.starts_with('1'));
        else if (kind == kTextEvenIfEmpty || *value.c_str())
            keys.Key(keyword, value.c_str());
    }
}

} // namespace

void GetWPRPrinterOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr uint16_t kNetIdTag = 1;
    KeyWriter keys(setup, block);
    keys.KeyIfPresent("NETID", keys.Text(kNetIdTag));
}

// Appends the settings of a host for file transfer, except the password.
void GetWPHostOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    // The tags count up from 1 but leave out 3, so kUser is 2, kAccount is 4 and kInclude is 8.
    enum { kHost = 1, kUser, kAccount = 4, kRemoteFolder, kLocalFolder, kTransferType, kInclude };
    constexpr Word kTransferTypes[] = {{1, "ASCII"}, {3, "BINARY"}};
    KeyWriter keys(setup, block);
    keys.KeyIfPresent("HOSTNAME", keys.Text(kHost));
    keys.KeyIfPresent("USERNAME", keys.Text(kUser));
    keys.KeyIfNotEmpty("ACCOUNT", keys.Text(kAccount));
    keys.KeyIfNotEmpty("REMOTEDIR", keys.Text(kRemoteFolder));
    keys.KeyIfNotEmpty("LOCALDIR", keys.Text(kLocalFolder));
    // A missing type is read as 0, which is not in the table, so the word is the empty fallback.
    keys.KeyIfNotEmpty("FILETRANSFERTYPE", WordFor(keys.Long(kTransferType).value_or(0), kTransferTypes, ""));
    keys.KeyIfNotEmpty("INCLUDE", keys.Text(kInclude));
}

// The title comes from the file that the object stands for, and the other settings of the object
// from the block.
void GetWPUrlOptions(HOBJECT object, std::string* setup, const SavedClassBlock& block) {
    enum { kProxyTag = 16, kSocksTag = 17, kSwitchesTag = 25, kSwitchesSetTag = 26 };
    KeyWriter keys(setup, block);
    keys.Title(GetFileSystemTitle(object));
    for (const auto& [tag, keyword] : kUrlTexts) keys.KeyIfPresent(keyword, keys.Text(tag));
    // A bit in `values` counts only if it is also in `set`. With set 0x22 and values 0x20,
    // INTEGRATEDBROWSER is on, ENABLEPROXY is off, and the other switches get no key. Without the
    // tag for `set`, no switch is written.
    const uint32_t set = keys.Long(kSwitchesSetTag).value_or(0), values = keys.Long(kSwitchesTag).value_or(0);
    for (const auto& [bit, keyword] : kUrlSwitches)
        if (set & bit) keys.Switch(keyword, values & bit);
    keys.KeyIfPresent("PROXYGATEWAY", keys.Text(kProxyTag));
    if (set & kSocksSwitch) keys.Switch("ENABLESOCKS", values & kSocksSwitch);
    keys.KeyIfPresent("SOCKSSERVER", keys.Text(kSocksTag));
    GetWPUrlDefaultOptions(keys);
}

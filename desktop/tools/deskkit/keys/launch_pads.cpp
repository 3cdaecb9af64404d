// Creates setup strings from the settings of launch pads and of the tray bar. These setup strings name the
// objects that the buttons open.
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/traybar/docks/dock_file.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"

#include <algorithm>

using namespace deskkit;
using namespace platform;

HOBJECT _rgLaunchPadObjects[kMaxLaunchPadObjects];

namespace {

std::vector<HOBJECT> buttons;

void ForgetButtons() {
    buttons.clear();
    std::ranges::fill(_rgLaunchPadObjects, 0);
}

void AddTargets(std::vector<std::string>* names, const std::vector<HOBJECT>& shadows) {
    for (HOBJECT shadow : shadows) {
        const std::string name = GetShadowTargetName(shadow);
        if (name.empty()) continue;
        names->push_back(name);
        if (buttons.size() < kMaxLaunchPadObjects) _rgLaunchPadObjects[buttons.size()] = shadow;
        buttons.push_back(shadow);
    }
}

// Appends the objects in a drawer of a launch pad. Each drawer has two tags: the number of its objects, and
// their handles. Drawer 0 is the launch pad itself.
void WriteDrawer(KeyWriter& keys, uint16_t drawer) {
    constexpr size_t kMaxListSize = 400;
    const std::optional<uint32_t> count = keys.Long(2 * drawer);
    const FixedRecord list = keys.Record(2 * drawer + 1, kMaxListSize);
    if (!count || !list) return;
    std::vector<std::string> values;
    if (drawer) values.push_back(std::to_string(drawer));
    AddTargets(&values, Numbers(list.From(0).substr(0, size_t(*count) * sizeof(HOBJECT))));
    keys.Raw(drawer ? "DRAWEROBJECTS" : "FPOBJECTS", Joined(values));
}

} // namespace

const std::vector<HOBJECT>& deskkit::LaunchPadObjects() { return buttons; }

void GetWPLaunchPadOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr uint16_t kFirstSwitchTag = 501, kActionStyleTag = 508, kDrawers = 50;
    constexpr Word kActionStyles[] = {{0, "TEXT"}, {1, "OFF"}, {2, "MINI"}};
    ForgetButtons();
    KeyWriter keys(setup, block);
    uint16_t tag = kFirstSwitchTag;
    for (const char* keyword :
         {"LPCLOSEDRAWER", "LPVERTICAL", "LPTEXT", "LPSMALLICONS", "LPHIDECTLS", "LPFLOAT", "LPDRAWERTEXT"})
        keys.Switch(keyword, keys.Long(tag++));
    if (const auto style = keys.Long(kActionStyleTag))
        keys.Key("LPACTIONSTYLE", WordFor(*style, kActionStyles, "NORMAL"));
    for (uint16_t drawer = 0; drawer < kDrawers; drawer++) WriteDrawer(keys, drawer);
}

bool deskkit::AppendTray(std::string* setup, std::string_view file) {
    traybar::DockWidgetConfig tray;
    if (!traybar::DecodeDockFile(file, &tray)) return false;
    if (!tray.IsInUse()) return true;
    std::vector<std::string> values = {tray.name};
    AddTargets(&values, tray.shadows);
    *setup += "ADDTRAY=" + Joined(values) + ';';
    return true;
}

// Appends the contents of all trays. Each tray is stored in a file of its own, not in the object's record.
void GetTrayDockOptions(HOBJECT, std::string* setup, const SavedClassBlock&) {
    constexpr unsigned kTrays = 16;
    constexpr size_t kMaxFile = 1 << 20;
    for (unsigned tray = 0; tray < kTrays; tray++) {
        const std::string path = desktools::Format("%c:\\OS2\\DLL\\DOCK%u.CFG", platform::BootDrive(), tray);
        std::string file;
        if (platform::PeekStoredFile(path, kMaxFile, traybar::IsWholeDockFile, &file) == 0 &&
            !AppendTray(setup, file))
            MessageBox("DESKKIT", "TrayBar: cannot read from %s", path.c_str());
    }
}

/*
 * Turns setup keywords and user commands into changes of the trays. ApplyTrayKeywords runs the
 * keywords through the table kKeywords, whose functions resolve object names to handles;
 * TrayKeywordsOf extracts the same keywords as text, to be applied later. Except for SETTRAY,
 * objects go to the current tray, so a tray is selected or created before it is filled. The
 * functions for the user ask their questions before they change the bar.
 */
#include "desktop/traybar/class/tray_commands.h"

#include "desktop/traybar/api/bar_api.h"
#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/buttons/object_menu.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/desktop/pmwp/classes/metaclass.h"
#include "platform/desktop/pmwp/classes/object.h"
#include "platform/desktop/pmwp/workplace/targets.h"

#include <algorithm>

namespace traybar {

namespace {

using Values = std::vector<std::string>;

const Values& DefaultObjects() {
    static const Values identifiers = {"<VELLIXA_PERUSA>",  "<WP_DRIVES>", "<WP_PRINTERSFOLDER>",
                                       "<PEER_LOCALLOGON>", "<SPCH_WW>",   "<MMPM2_MMVOLUME>",
                                       "<WP_CONFIG>",       "<WP_PROMPTS>"};
    return identifiers;
}

// Skips names that are empty or lead to no object, so the result can be shorter than the list.
std::vector<HOBJECT> HandlesOf(std::span<const std::string> names) {
    std::vector<HOBJECT> handles;
    for (const std::string& name : names)
        if (const HOBJECT handle = name.empty() ? 0 : WinQueryObject(name.c_str())) handles.push_back(handle);
    return handles;
}

// Returns the handles of the objects in the values of a setup keyword. The first value is a tray, and all
// others are objects.
std::vector<HOBJECT> TargetsIn(const Values& values) {
    std::vector<HOBJECT> handles;
    for (const std::string& name : std::span(values).subspan(1))
        if (WPObject* target = name.empty() ? nullptr : TargetNamed(name))
            handles.push_back(target->wpQueryHandle());
    return handles;
}

long NumberOf(const std::string& text) { return strtol(text.c_str(), nullptr, 10); }

void AddObjectKeyword(StatusBar* bar, const Values& values) {
    const HOBJECT handle = HOBJECT(NumberOf(values[0]));
    if (handle && TargetWithHandle(handle)) AddObjectsToCurrentTray(bar, {&handle, 1});
}

void AddTrayKeyword(StatusBar* bar, const Values& values) {
    // After a failed AddTray, the objects are dropped, because they would otherwise land in the
    // tray that was current before.
    if (AddTray(bar, values[0].c_str()) >= 0) AddObjectsToCurrentTray(bar, TargetsIn(values));
}

void AddToTrayKeyword(StatusBar* bar, const Values& values) {
    // Clamping before the conversion to int keeps a huge number from wrapping round to a valid
    // tray. Numbers out of range become -1 or kTrayCount, just outside the indices 0 to kTrayCount
    // - 1.
    const int tray = int(std::clamp<long>(NumberOf(values[0]), -1, kTrayCount));
    if (!IsTrayEnabled(bar, tray)) return;
    SetCurrentTray(bar, tray);
    AddObjectsToCurrentTray(bar, TargetsIn(values));
}

// If several trays in use have the same name, the one with the lowest index is returned.
int TrayNamed(StatusBar* bar, const std::string& name) {
    for (int tray = 0; tray < kTrayCount; tray++) {
        char text[33] = "";
        if (IsTrayEnabled(bar, tray) && (QueryTrayText(bar, tray, text), name == text)) return tray;
    }
    return -1;
}

void SetTrayKeyword(StatusBar* bar, const Values& values) {
    // The current tray is noted before AddTray can change it, and is selected again at the end.
    const int current = CurrentTray(bar), named = TrayNamed(bar, values[0]);
    if (named < 0 && values[0].empty()) return; // AddTray would return 0, the first tray
    const int tray = named >= 0 ? named : AddTray(bar, values[0].c_str());
    if (tray < 0) return;
    SetTrayObjects(bar, tray, TargetsIn(values));
    SetCurrentTray(bar, current);
    SaveNow(bar);
}

// The rows are in the order of execution, whatever the setup string says:
// ADDTOTRAY=1,x;ADDTRAY=Work adds the tray Work first and then turns to tray 1.
constexpr struct {
    const char* name;
    void (*apply)(StatusBar*, const Values&); // called with at least one value
} kKeywords[] = {
    {"SAVENOW", [](StatusBar* bar, const Values&) { SaveNow(bar); }},
    {"ADDOBJECT", AddObjectKeyword},
    {"SETTRAY", SetTrayKeyword},
    {"ADDTRAY", AddTrayKeyword},
    {"ADDTOTRAY", AddToTrayKeyword},
};

int TraysInUse() { return TheBar ? TheBar->TrayCount() : 0; }

} // namespace

void ApplyTrayKeywords(StatusBar* bar, const SetupString& setup) {
    // The bar is compared with TheBar before each keyword, so the rest are skipped once TheBar is
    // no longer this bar.
    for (const auto& keyword : kKeywords)
        for (const SetupString::Entry& entry : setup.Entries())
            if (entry.Is(keyword.name) && bar == TheBar) keyword.apply(bar, entry.List());
}

// The semicolon after each entry lets TrayDock append the results of several setup strings.
// Entries keep their written order here; ApplyTrayKeywords sorts them by keyword.
std::string TrayKeywordsOf(const SetupString& setup) {
    std::string text;
    for (const SetupString::Entry& entry : setup.Entries())
        if (std::ranges::any_of(kKeywords, [&](const auto& keyword) { return entry.Is(keyword.name); }))
            text += entry.keyword + '=' + entry.written + ';';
    return text;
}

void DefaultTrayObjects(StatusBar* bar) {
    // The shadow objects of all buttons belong in this hidden folder, so nothing is added without
    // it.
    if (!WinQueryObject(kNowhereId)) return;
    PruneTrays(bar);
    AddNewObjectsToCurrentTray(bar, HandlesOf(DefaultObjects()));
    if (const HOBJECT network = WinQueryObject("<LS_FOLDER>")) {
        const int tray = IsTrayEnabled(bar, 1) ? 1 : AddTray(bar, LoadText(kTextSecondTray).c_str());
        if (tray >= 0) SetCurrentTray(bar, tray), AddNewObjectsToCurrentTray(bar, {&network, 1});
    }
    SetCurrentTray(bar, 0);
    SaveNow(bar);
}

// The bar may be deleted while the next three functions ask the user something, so they use TheBar again
// afterwards.

bool AddTrayForUser(HWND owner) {
    if (TraysInUse() == kTrayCount) return ConfigMessage(kTextTooManyTrays), false;
    const std::string name = TrayNameDialog(owner, "", false);
    return !name.empty() && AddTray(TheBar, name.c_str()) >= 0;
}

bool RenameTrayForUser(HWND owner, int tray) {
    const std::string name =
        IsTrayEnabled(TheBar, tray) ? TrayNameDialog(owner, TheBar->TrayName(tray), true) : "";
    if (name.empty()) return false;
    SetTrayText(TheBar, tray, name.c_str());
    Save(TheBar);
    return true;
}

// Does not choose a new current tray. DeleteCurrentTray does so afterwards, with the lowest tray
// in use.
bool DeleteTrayForUser(int tray) {
    if (!IsTrayEnabled(TheBar, tray)) return false;
    if (TraysInUse() == 1) return ConfigMessage(kTextOnlyTray), false;
    if (!ConfirmBox(kTextConfirmDeleteTray, TheBar->TrayName(tray))) return false;
    DeleteTray(TheBar, tray);
    Save(TheBar);
    return true;
}

} // namespace traybar

#include "platform/desktop/pmwp/classes/launch_pad.h"

#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/dialogs/lockup.h"
#include "platform/windows/queue.h"

using namespace platform;
using namespace platform::desktop;

namespace {

constexpr char kBlock[] = "WPLaunchPad";
constexpr size_t kMaxInDrawer = 100;

// These functions return the tags under which the data of a drawer is stored. CountTag is for the number of
// its objects, and ListTag for the list of their handles.
uint16_t CountTag(uint32_t drawer) { return uint16_t(2 * drawer); }
uint16_t ListTag(uint32_t drawer) { return uint16_t(2 * drawer + 1); }

template <class Names, class Find> std::vector<WPObject*> Found(const Names& names, Find find) {
    std::vector<WPObject*> objects;
    for (const auto& name : names)
        if (WPObject* object = find(name)) objects.push_back(object);
    return objects;
}

} // namespace

uint32_t WPLaunchPad::Option(Tag tag) const { return wpRestoreLong(kBlock, tag).value_or(0); }

bool WPLaunchPad::SetOption(Tag tag, uint32_t value) {
    wpSaveLong(kBlock, tag, value);
    wpRefresh();
    return wpSaveDeferred();
}

std::vector<ACTIONBUTTON> WPLaunchPad::wpQueryActionButtons() {
    return {{Text(kTextWindowList), WPMENUID_WINDOWLIST, ShellIcon(kIconWindows)},
            {Text(LockupNeedsPassword() ? kTextLockUp : kTextBlank), WPMENUID_LOCKUP, ShellIcon(kIconLock)},
            {Text(kTextShutDown), WPMENUID_SHUTDOWN, ShellIcon(kIconPower)}};
}

std::vector<HOBJECT> WPLaunchPad::wpQueryObjectList(uint32_t drawer) {
    if (drawer >= kDrawers) return {};
    std::vector<HOBJECT> shadows = Numbers(wpRestoreData(kBlock, ListTag(drawer)).value_or(""));
    shadows.resize(std::min(shadows.size(), kMaxInDrawer));
    return shadows;
}

WPObject* WPLaunchPad::HeldObject(HOBJECT shadow) {
    WPObject* object = wpclsQueryObject(shadow);
    return object && object->wpQueryFolder() == FolderNamed(kNowhereId) ? object : nullptr;
}

void WPLaunchPad::StoreList(uint32_t drawer, const std::vector<HOBJECT>& shadows) {
    wpSaveLong(kBlock, CountTag(drawer), shadows.size());
    wpSaveData(kBlock, ListTag(drawer), Bytes(shadows));
}

// Adds objects to a drawer, and removes those that were deleted or dragged away.
//
// Drawer 0 is the row of buttons. Each button in this row has a drawer of its own, which is found by the
// position of the button. So the other buttons must not move when an object in the row is missing. A missing
// object is removed only from the end of the row, and only if its drawer is empty.
bool WPLaunchPad::wpSetObjectListFromObjects(uint32_t drawer, const std::vector<WPObject*>& objects) {
    std::vector<HOBJECT> shadows = wpQueryObjectList(drawer);
    if (drawer) std::erase_if(shadows, [](HOBJECT shadow) { return !HeldObject(shadow); });
    while (!shadows.empty() && !HeldObject(shadows.back()) && wpQueryObjectList(shadows.size()).empty())
        shadows.pop_back();
    if (drawer >= kDrawers || shadows.size() + objects.size() > kMaxInDrawer) return false;
    for (WPObject* object : objects)
        if (WPObject* shadow = object->wpCreateShadowObject(FolderNamed(kNowhereId)))
            shadows.push_back(shadow->wpQueryHandle());
    StoreList(drawer, shadows);
    wpRefreshDrawer(drawer);
    return wpSaveDeferred();
}

bool WPLaunchPad::wpSetObjectListFromHObjects(uint32_t drawer, const std::vector<HOBJECT>& handles) {
    return wpSetObjectListFromObjects(drawer, Found(handles, wpclsQueryObject));
}

bool WPLaunchPad::wpSetObjectListFromStrings(uint32_t drawer, const std::vector<std::string>& names) {
    const auto find = [](const std::string& name) { return name.empty() ? nullptr : TargetNamed(name); };
    return wpSetObjectListFromObjects(drawer, Found(names, find));
}

HWND WPLaunchPad::wpQueryDrawerHWND(uint32_t drawer) {
    return windows_.contains(drawer) ? windows_[drawer] : 0;
}
void WPLaunchPad::wpSetDrawerHWND(uint32_t drawer, HWND window) { windows_[drawer] = window; }

void WPLaunchPad::wpRefreshDrawer(uint32_t drawer) {
    if (const HWND window = wpQueryDrawerHWND(drawer)) WinPostMsg(window, kMessageRefresh, 0, 0);
}

bool WPLaunchPad::wpSetup(const SetupString& setup) {
    bool accepted = true;
    for (const SetupString::Entry& entry : setup.Entries()) {
        const std::vector<std::string> names = entry.List();
        if (entry.Is("FPOBJECTS")) accepted &= wpSetObjectListFromStrings(0, names);
        if (entry.Is("DRAWEROBJECTS"))
            accepted &= wpSetObjectListFromStrings(ValueOfWord("", names[0]).value_or(kDrawers),
                                                   {names.begin() + 1, names.end()});
    }
    return WPAbstract::wpSetup(setup) && accepted;
}

bool WPLaunchPad::wpFree() {
    for (WPObject* shadow : WPLaunchPad::wpQueryContent()) shadow->wpFree();
    return WPAbstract::wpFree();
}

// The copy gets its own shadows, because a launch pad deletes its shadows together with itself. The
// place of a missing object is left empty, so that each drawer stays with its button.
WPObject* WPLaunchPad::wpCopyObject(WPFolder* folder) {
    auto* copy = dynamic_cast<WPLaunchPad*>(WPAbstract::wpCopyObject(folder));
    for (uint32_t drawer = 0; copy && drawer < kDrawers; drawer++) {
        std::vector<HOBJECT> shadows = wpQueryObjectList(drawer);
        if (shadows.empty()) continue;
        for (HOBJECT& shadow : shadows) {
            WPObject* held = HeldObject(shadow);
            WPObject* own = held ? held->wpCreateShadowObject(FolderNamed(kNowhereId)) : nullptr;
            shadow = own ? own->wpQueryHandle() : 0;
        }
        copy->StoreList(drawer, shadows);
    }
    if (copy) copy->wpSaveDeferred();
    return copy;
}

std::vector<WPObject*> WPLaunchPad::wpQueryContent() {
    std::vector<WPObject*> content;
    for (uint32_t drawer = 0; drawer < kDrawers; drawer++)
        for (HOBJECT handle : wpQueryObjectList(drawer))
            if (auto* shadow = dynamic_cast<WPShadow*>(HeldObject(handle))) content.push_back(shadow);
    return content;
}

bool WPLaunchPad::wpDragOver(WPObject* dragged, uint16_t) {
    return dragged != this && !(dragged->wpQueryStyle() & OBJSTYLE_NOLINK);
}
bool WPLaunchPad::wpDrop(WPObject* dragged, uint16_t) { return wpSetObjectListFromObjects(0, {dragged}); }

/*
 * Lets shadows and drives stand in for another object. Each saves a number, an object handle or a
 * drive number, and looks the object up from it on every call. Opening, dragging and dropping are
 * passed to that object, while the settings view stays with the shadow or drive itself. A shadow
 * also borrows its target's title and icon unless it has its own.
 */
#include "platform/desktop/pmwp/classes/references.h"

#include "platform/control/files/volumes.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

using namespace platform::desktop;

namespace {

constexpr char kShadowBlock[] = "WPShadow";
constexpr uint16_t kLinkTag = 104, kOwnTitleTag = 105;

} // namespace

HOBJECT WPShadow::LinkHandle() const { return wpRestoreLong(kShadowBlock, kLinkTag).value_or(0); }

// Returns the object to which the shadow leads. Returns null if that is another shadow, because shadows in a
// damaged record might lead to each other without end.
WPObject* WPShadow::wpQueryShadowedObject() {
    WPObject* object = wpclsQueryObject(LinkHandle());
    return dynamic_cast<WPShadow*>(object) ? nullptr : object;
}

// Only a handle other than 0 is saved, so a null object or one without a known target leaves the
// saved link as it was and gives false.
bool WPShadow::wpSetLinkToObject(WPObject* object) {
    WPObject* target = object ? TheWorkplace().KnownTarget(object) : nullptr;
    const HOBJECT handle = target ? target->wpQueryHandle() : 0;
    if (handle) wpSaveLong(kShadowBlock, kLinkTag, handle);
    TheWorkplace().NoteLink(handle, this);
    Changed();
    return handle;
}

// If both keywords are given, SHADOWHANDLE is applied last and wins, provided that its target is
// found.
void WPShadow::SetLink(const SetupString& setup) {
    if (const auto name = setup.Value("SHADOWID")) wpSetLinkToObject(TargetNamed(*name));
    if (const auto handle = setup.Value("SHADOWHANDLE"))
        wpSetLinkToObject(TargetWithHandle(ValueOfWord("", *handle).value_or(0)));
}

bool WPShadow::wpSetup(const SetupString& setup) {
    SetLink(setup);
    // Marks the title as the shadow's own. wpQueryTitle tests for the presence of this tag, not
    // its value.
    if (setup.Find("TITLE")) wpSaveLong(kShadowBlock, kOwnTitleTag, true);
    return WPAbstract::wpSetup(setup);
}

// Carries out the setup string of a new shadow. Returns false if the string names a target that cannot be
// found. Then no shadow is created.
bool WPShadow::wpSetupOnce(const SetupString& setup) {
    SetLink(setup);
    const bool wantsTarget = setup.Find("SHADOWID") || setup.Find("SHADOWHANDLE");
    return (LinkHandle() || !wantsTarget) && WPAbstract::wpSetupOnce(setup);
}

// Returns the name of the target if it is a file. The shadow shows this name while the file is missing.
std::string WPShadow::TargetFileName() const {
    const bool isFile = IsOfKind(LinkHandle(), Kind::FileSystem);
    return isFile ? SplitPath(TheWorkplace().handles.PathOf(NumberOf(LinkHandle()))).second : "";
}

// The shadow's own title comes first, then the target's, then the name of the missing file. The
// saved title is the last resort.
std::string WPShadow::wpQueryTitle() {
    if (wpRestoreLong(kShadowBlock, kOwnTitleTag)) return WPAbstract::wpQueryTitle();
    if (WPObject* target = Target()) return target->wpQueryTitle();
    return TargetFileName().empty() ? WPAbstract::wpQueryTitle() : TargetFileName();
}

HPOINTER WPShadow::wpQueryIcon() {
    if (OwnIcon()) return OwnIcon();
    if (WPObject* target = Target()) return target->wpQueryIcon();
    // A link to a missing file still gets the general file icon.
    return TargetFileName().empty() ? WPAbstract::wpQueryIcon() : ShellIcon(kIconFile);
}

HWND WPShadow::wpViewObject(uint32_t view) {
    if (view == OPEN_SETTINGS) return WPAbstract::wpViewObject(view);
    return Target() ? Target()->wpViewObject(view) : 0;
}

bool WPShadow::wpDragOver(WPObject* dragged, uint16_t operation) {
    // A shadow cannot be dropped on itself. For other objects, the target decides.
    return dragged != this && Target() && Target()->wpDragOver(dragged, operation);
}
bool WPShadow::wpDrop(WPObject* dragged, uint16_t operation) {
    return Target() && Target()->wpDrop(dragged, operation);
}

bool WPShadow::wpIsPrintable() { return Target() && Target()->wpFilterPopupMenu(WPMENUID_PRINT); }
bool WPShadow::wpPrintObject(const std::string& queue) { return Target() && Target()->wpPrintObject(queue); }

uint32_t WPDisk::wpQueryLogicalDrive() const {
    return wpRestoreLong(kDriveNumber.layout->block, kDriveNumber.tag).value_or(0);
}

WPFolder* WPDisk::wpQueryRootFolder() {
    // Drive 3 gives index 2 and "C:". A missing number reads as 0, so the subtraction wraps to
    // 0xFFFFFFFF, which the range check below rejects.
    const uint32_t index = wpQueryLogicalDrive() - 1;
    FSQBUFFER attached;
    const std::string name = {char('A' + index), ':'};
    if (index > 'Z' - 'A') return nullptr;
    // A local drive must first answer DosQueryFSAttach, which returns 0 on success. A remote drive
    // skips this query.
    return !IsOnRemoteDrive(name) && DosQueryFSAttach(name.c_str(), &attached) ? nullptr : FolderNamed(name);
}

HWND WPDisk::wpViewObject(uint32_t view) {
    if (view == OPEN_SETTINGS) return WPAbstract::wpViewObject(view);
    return wpQueryRootFolder() ? wpQueryRootFolder()->wpViewObject(view) : 0;
}

bool WPDisk::wpDragOver(WPObject* dragged, uint16_t operation) {
    return dragged != this && wpQueryRootFolder() && wpQueryRootFolder()->wpDragOver(dragged, operation);
}
bool WPDisk::wpDrop(WPObject* dragged, uint16_t operation) {
    return wpQueryRootFolder() && wpQueryRootFolder()->wpDrop(dragged, operation);
}

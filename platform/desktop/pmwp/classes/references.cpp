// Shadows, drives, the launch pad and palettes.
#include "platform/desktop/pmwp/classes/references.h"

#include "platform/desktop/bytes.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/workplace.h"

using namespace platform::desktop;

namespace {

constexpr char kShadowBlock[] = "WPShadow", kPadBlock[] = "WPLaunchPad", kPaletteBlock[] = "WPPalette";
constexpr uint16_t kLinkTag = 104, kOwnTitleTag = 105, kFirstCellTag = 1050;
constexpr uint32_t kDrawers = 50;
constexpr size_t kMaxInDrawer = 100, kMaxCells = 256;

std::vector<WPObject*> ObjectsNamed(const std::vector<std::string>& names) {
    std::vector<WPObject*> objects;
    for (const std::string& name : names)
        if (WPObject* object = wpclsQueryObjectFromName(name)) objects.push_back(object);
    return objects;
}

} // namespace

HOBJECT WPShadow::LinkHandle() const { return wpRestoreLong(kShadowBlock, kLinkTag).value_or(0); }

// Only a damaged record leads to another shadow, and that might go round.
WPObject* WPShadow::wpQueryShadowedObject() {
    WPObject* object = wpclsQueryObject(LinkHandle());
    return dynamic_cast<WPShadow*>(object) ? nullptr : object;
}

bool WPShadow::wpSetLinkToObject(WPObject* object) {
    const HOBJECT handle = object && object->Target() ? object->Target()->wpQueryHandle() : 0;
    if (handle) wpSaveLong(kShadowBlock, kLinkTag, handle);
    Changed();
    return handle;
}

bool WPShadow::wpSetup(const SetupString& setup) {
    if (const auto name = setup.Value("SHADOWID");
        name && !wpSetLinkToObject(wpclsQueryObjectFromName(*name)))
        return false;
    if (const auto handle = setup.Value("SHADOWHANDLE"))
        if (!wpSetLinkToObject(wpclsQueryObject(ValueOfWord("", *handle).value_or(0)))) return false;
    if (setup.Find("TITLE")) wpSaveLong(kShadowBlock, kOwnTitleTag, true);
    return WPAbstract::wpSetup(setup);
}

std::string WPShadow::wpQueryTitle() {
    WPObject* target = wpRestoreLong(kShadowBlock, kOwnTitleTag) ? nullptr : Target();
    return target ? target->wpQueryTitle() : WPAbstract::wpQueryTitle();
}

HPOINTER WPShadow::wpQueryIcon() {
    return !OwnIcon() && Target() ? Target()->wpQueryIcon() : WPAbstract::wpQueryIcon();
}

HWND WPShadow::wpViewObject(uint32_t view) {
    if (view == OPEN_SETTINGS) return WPAbstract::wpViewObject(view);
    return Target() ? Target()->wpViewObject(view) : 0;
}

bool WPShadow::wpDragOver(WPObject* dragged, uint16_t operation) {
    return dragged != this && Target() && Target()->wpDragOver(dragged, operation);
}
bool WPShadow::wpDrop(WPObject* dragged, uint16_t operation) {
    return Target() && Target()->wpDrop(dragged, operation);
}

uint32_t WPDisk::wpQueryLogicalDrive() const {
    return wpRestoreLong(kDriveNumber.layout->block, kDriveNumber.tag).value_or(0);
}

WPFolder* WPDisk::wpQueryRootFolder() {
    const uint32_t index = wpQueryLogicalDrive() - 1;
    return index > 'Z' - 'A' ? nullptr : FolderNamed({char('A' + index), ':'});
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

// A drawer has two tags: the count, and the handles.
std::vector<HOBJECT> WPLaunchPad::wpQueryObjectList(uint32_t drawer) {
    return drawer < kDrawers ? Numbers(wpRestoreData(kPadBlock, 2 * drawer + 1).value_or(""))
                             : std::vector<HOBJECT>();
}

bool WPLaunchPad::wpSetObjectListFromObjects(uint32_t drawer, const std::vector<WPObject*>& objects) {
    std::vector<HOBJECT> shadows = wpQueryObjectList(drawer);
    std::erase_if(shadows, [](HOBJECT shadow) { return !wpclsQueryObject(shadow); });
    if (drawer >= kDrawers || shadows.size() + objects.size() > kMaxInDrawer) return false;
    for (WPObject* object : objects)
        if (WPObject* shadow = object->wpCreateShadowObject(FolderNamed(kNowhereId)))
            shadows.push_back(shadow->wpQueryHandle());
    wpSaveLong(kPadBlock, 2 * drawer, shadows.size());
    wpSaveData(kPadBlock, 2 * drawer + 1, Bytes(shadows));
    return true;
}

bool WPLaunchPad::wpSetup(const SetupString& setup) {
    bool accepted = true;
    for (const SetupString::Entry& entry : setup.Entries()) {
        const std::vector<std::string> names = entry.List();
        if (entry.Is("FPOBJECTS")) accepted &= wpSetObjectListFromObjects(0, ObjectsNamed(names));
        if (entry.Is("DRAWEROBJECTS"))
            accepted &= wpSetObjectListFromObjects(ValueOfWord("", names[0]).value_or(kDrawers),
                                                   ObjectsNamed({names.begin() + 1, names.end()}));
    }
    return WPAbstract::wpSetup(setup) && accepted;
}

bool WPLaunchPad::wpFree() {
    for (WPObject* shadow : WPLaunchPad::wpQueryContent()) shadow->wpFree();
    return WPAbstract::wpFree();
}

std::vector<WPObject*> WPLaunchPad::wpQueryContent() {
    std::vector<WPObject*> content;
    for (uint32_t drawer = 0; drawer < kDrawers; drawer++)
        for (HOBJECT handle : wpQueryObjectList(drawer))
            if (auto* shadow = dynamic_cast<WPShadow*>(wpclsQueryObject(handle))) content.push_back(shadow);
    return content;
}

bool WPLaunchPad::wpDragOver(WPObject* dragged, uint16_t) {
    return dragged != this && !(dragged->wpQueryStyle() & OBJSTYLE_NOLINK);
}
bool WPLaunchPad::wpDrop(WPObject* dragged, uint16_t) {
    return wpSetObjectListFromObjects(0, {dragged}) && wpSaveDeferred();
}

// A cell begins with its length. A colour follows at once, the name of a font further on.
bool WPPalette::wpSetup(const SetupString& setup) {
    constexpr size_t kColorCell = 8, kFontCell = 144, kFontName = 60;
    const bool ofFonts = somIsA("WPFontPalette");
    const std::vector<std::string> values = setup.List(ofFonts ? "FONTS" : "COLORS");
    if (values.size() > kMaxCells) return false;
    for (size_t i = 0; i < values.size(); i++) {
        std::string cell = Bytes(ofFonts ? kFontCell : kColorCell, 4);
        if (ofFonts) {
            cell.resize(kFontName);
            cell += values[i].substr(0, kFontCell - kFontName - 1);
            cell.resize(kFontCell);
        } else {
            cell += Bytes(ValueOfWord("", values[i]).value_or(0), 4);
        }
        wpSaveData(kPaletteBlock, kFirstCellTag + i, cell);
    }
    return WPAbstract::wpSetup(setup);
}

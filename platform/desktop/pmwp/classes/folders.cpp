// Folders: their contents, the positions of their icons, and dropping objects on them.
#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/pointer_file.h"

#include <algorithm>

using namespace platform;
using namespace platform::desktop;

namespace {

// Returns the icon for an open folder from a setup string. The values have the form "1,file" or
// "1,identifier,module". The number 1 stands for the icon of an open folder. Values with other numbers are
// ignored.
std::string OpenIconOf(const SetupString& setup) {
    const auto withoutNumber = [](const std::string& value) {
        return value.starts_with("1,") ? std::optional(value.substr(2)) : std::nullopt;
    };
    const std::optional<std::string> file = withoutNumber(setup.Value("ICONNFILE").value_or(""));
    const std::vector<std::string> resource = setup.List("ICONNRESOURCE");
    const bool isFirst = resource.size() == 3 && resource[0] == "1";
    return IconOfSetup(file,
                       {resource.begin() + (isFirst ? 1 : 0), isFirst ? resource.end() : resource.begin()});
}

// Returns the size of the header of a stored list of icon positions. In a system with the minor version 0,
// these lists have no header. After the header, the list has x, y and the name of each icon.
size_t PositionsHeaderSize() { return QuerySystemVersion().minor ? 21 : 0; }

std::string PositionName(WPObject* object) {
    const std::string start = object->Record().className + ':';
    auto* file = dynamic_cast<WPFileSystem*>(object);
    if (!file) return start + 'A' + HexKey(NumberOf(object->wpQueryHandle()));
    return start + (file->somIsA("WPFolder") ? 'D' : 'F') + SplitPath(file->wpQueryRealName()).second;
}

// Whether the desktop still knows an object from a list of icon positions. `positionName` is the name of the
// object in this list. A file is known if it has a handle, even if it is missing now. It may come back later,
// and then needs its icon position again. Any other object is known if its record is in the user profile.
bool IsKnown(const std::string& positionName, const std::string& folder) {
    const size_t kind = positionName.find(':') + 1;
    const std::string name = positionName.substr(std::min(kind + 1, positionName.size()));
    const Workplace& workplace = TheWorkplace();
    return positionName[kind] == 'A' ? !workplace.user.Read(kAbstractObjects, name).empty()
                                     : workplace.handles.Find(folder + '\\' + name) != 0;
}

// Returns the operation of a drop without a modifier key. Such a drop never moves a file to another drive.
uint16_t UsualOperation(WPObject* dragged, WPFolder* folder) {
    const uint32_t style = dragged->wpQueryStyle();
    if (style & OBJSTYLE_TEMPLATE) return DO_COPY;
    auto* file = dynamic_cast<WPFileSystem*>(dragged);
    const bool leavesDrive = file && file->wpQueryRealName()[0] != folder->wpQueryRealName()[0];
    return leavesDrive || style & OBJSTYLE_NOMOVE ? DO_LINK : DO_MOVE;
}

constexpr char kLockup[] = "PM_Lockup", kOptions[] = "LockupOptions";
constexpr size_t kOnStartupOffset = 26;

void SetLockupOptions(const SetupString& setup) {
    constexpr size_t kSize = 46, kBackgroundOffset = 32;
    constexpr std::pair<const char*, size_t> kKeys[] = {{"LOCKUPFULLSCREEN", 0},
                                                        {"AUTOLOCKUP", 2},
                                                        {"LOCKUPTIMEOUT", 4},
                                                        {"LOCKUPAUTODIM", 8},
                                                        {"LOCKUPONSTARTUP", kOnStartupOffset}};
    Profile& user = TheWorkplace().user;
    const auto set = [&](size_t offset, const std::string& bytes) {
        std::string options = user.Read(kLockup, kOptions);
        options.resize(std::max(kSize, options.size()));
        user.Write(kLockup, kOptions, options.replace(offset, bytes.size(), bytes));
    };
    for (const auto& [keyword, offset] : kKeys)
        if (const auto value = ValueOfWord("YES=1 NO=0", setup.Value(keyword).value_or("")))
            set(offset, Bytes(*value, 2));
    if (const std::vector<std::string> values = setup.List("LOCKUPBACKGROUND"); !values.empty()) {
        set(kBackgroundOffset, BackgroundRecord(values));
        if (const std::string picture = PictureIn(values); AcceptsPath(picture))
            user.Write(kLockup, "LockupBitmap", picture.empty() ? "" : Terminated(picture));
    }
}

} // namespace

bool platform::desktop::LocksUpAtStart() {
    const std::string options = TheWorkplace().user.Read(kLockup, kOptions);
    ByteReader reader(options);
    reader.Take(kOnStartupOffset);
    return reader.Number(2);
}

std::map<std::string, POINTL>& WPFolder::Positions() {
    if (positions_) return *positions_;
    positions_.emplace();
    const std::string& path = wpQueryRealName();
    const std::string bytes = IsOnRemoteDrive(path) ? Attribute(kPositionsAttribute)
                                                    : AttributeData(FilePath(path), kPositionsAttribute);
    ByteReader reader(bytes);
    for (reader.Take(PositionsHeaderSize()); reader.HasMore();) {
        const POINTL at = {int16_t(reader.Number(4)), int16_t(reader.Number(4))};
        if (const std::string name = reader.Text(); reader) (*positions_)[name] = at;
    }
    return *positions_;
}

std::optional<POINTL> WPFolder::IconPosition(WPObject* object) {
    if (Positions().empty()) return std::nullopt;
    const auto found = Positions().find(PositionName(object));
    return found == Positions().end() ? std::nullopt : std::optional(found->second);
}

bool WPFolder::SetIconPositions(const std::vector<std::pair<WPObject*, POINTL>>& places) {
    std::map<std::string, POINTL> kept;
    for (const auto& [object, at] : places) kept[PositionName(object)] = at;
    for (WPObject* other : wpQueryContent())
        if (const std::optional<POINTL> place = IconPosition(other))
            kept.emplace(PositionName(other), *place);
    for (const auto& [object, at] : places) object->wpQueryHandle(); // so that IsKnown finds it
    for (const auto& [name, place] : Positions())
        if (IsKnown(name, wpQueryRealName())) kept.emplace(name, place);
    Positions() = kept;
    const bool isStored = StorePositions();
    TheWorkplace().onChange(true);
    return isStored;
}

void WPFolder::PlaceIcon(WPObject* object, POINTL corner) {
    const POINTL screen = PointOfPercents("100", "100");
    const auto isInColumn = [&](POINTL at) { return at.x * 100 / screen.x == corner.x * 100 / screen.x; };
    const auto isInRow = [&](POINTL at) { return at.y * 100 / screen.y == corner.y * 100 / screen.y; };
    const std::optional<POINTL> own = IconPosition(object);
    if (own && isInColumn(*own) && isInRow(*own)) return;
    POINTL place = corner;
    for (const auto& [name, at] : Positions()) {
        if (isInColumn(at)) place.x = at.x;
        if (isInRow(at)) place.y = at.y;
        if (isInColumn(at) && isInRow(at)) break; // an object that is being replaced
    }
    SetIconPositions({{object, place}});
}

bool WPFolder::StorePositions() {
    std::string bytes(PositionsHeaderSize(), '\0');
    for (const auto& [name, place] : Positions())
        bytes += Bytes(place.x, 4) + Bytes(place.y, 4) + Terminated(name);
    return SetAttribute(kPositionsAttribute, EAT_BINARY, bytes);
}

void WPFolder::RaiseIcons(int32_t by) {
    if (Positions().empty()) return;
    for (auto& [name, place] : Positions()) place.y += by;
    StorePositions();
}

void WPFolder::ForgetIconPositions() {
    Positions().clear();
    SetAttribute(kPositionsAttribute, EAT_BINARY, "");
    TheWorkplace().onChange(true);
}

bool WPFolder::wpSetup(const SetupString& setup) {
    SetFolderLooks(&Record(), setup);
    if (const std::vector<std::string> place = setup.List("ICONVIEWPOS"); place.size() == 4)
        StoreViewPlace(this, PointOfPercents(place[0], place[1]), PointOfPercents(place[2], place[3]));
    if (const std::string icon = OpenIconOf(setup);
        !icon.empty() && SetIconAttribute(kOpenIconAttribute, icon))
        openIcon_.reset();
    return WPFileSystem::wpSetup(setup);
}

HPOINTER WPFolder::wpQueryIcon() {
    if (std::ranges::none_of(Views(), IsFolderView, &VIEWITEM::view)) return WPFileSystem::wpQueryIcon();
    if (!openIcon_) {
        const std::string png = Attribute(kOpenIconAttribute);
        openIcon_ = png.empty() ? 0 : IconFrom(png);
    }
    if (*openIcon_) return *openIcon_;
    const bool isPlain = !OwnIcon() && somGetClass()->wpclsQueryIconData().resource == kIconFolder;
    return isPlain ? ShellIcon(kIconOpenFolder) : WPFileSystem::wpQueryIcon();
}

bool WPFolder::wpSaveState() {
    AddBlock(&Record(), kFolderBlock);
    return WPFileSystem::wpSaveState();
}

std::vector<WPObject*> WPFolder::wpQueryContent() { return TheWorkplace().Content(this); }

bool WPFolder::wpDragOver(WPObject* dragged, uint16_t operation) {
    if (operation == DO_DEFAULT) operation = UsualOperation(dragged, this);
    const uint32_t style = dragged->wpQueryStyle();
    if (dragged == this || wpQueryStyle() & (OBJSTYLE_NODROP | OBJSTYLE_NODROPON)) return false;
    if (operation == DO_LINK) return !(style & OBJSTYLE_NOLINK);
    auto* file = dynamic_cast<WPFileSystem*>(dragged);
    if (file && wpQueryRealName().starts_with(file->wpQueryRealName() + '\\')) return false;
    return !(style & (operation == DO_COPY ? OBJSTYLE_NOCOPY : OBJSTYLE_NOMOVE));
}

bool WPFolder::wpDrop(WPObject* dragged, uint16_t operation) {
    const bool fromTemplate = operation == DO_DEFAULT && dragged->wpQueryStyle() & OBJSTYLE_TEMPLATE;
    if (operation == DO_DEFAULT) operation = UsualOperation(dragged, this);
    if (operation == DO_MOVE) return dragged->wpMoveObject(this);
    if (operation == DO_LINK) return dragged->wpCreateShadowObject(this);
    WPObject* copy = dragged->wpCopyObject(this);
    return copy && (!fromTemplate || ApplySetup(copy, SetupString("TEMPLATE=NO")));
}

void WPStartup::EnterInList() {
    TheWorkplace().user.Write(kStartupFolders, HexKey(NumberOf(wpQueryHandle())), Terminated("Y"));
}

bool WPStartup::wpSetupOnce(const SetupString& setup) {
    EnterInList();
    return WPFolder::wpSetupOnce(setup);
}

// Returns the objects in the folder, and creates one for each drive that has none. The object of a missing
// drive is kept for its shadows, but not shown.
std::vector<WPObject*> WPDrives::wpQueryContent() {
    std::vector<WPObject*> content = WPFolder::wpQueryContent();
    for (char letter = 'A'; letter <= 'Z'; letter++) {
        const uint32_t number = letter - 'A' + 1;
        const auto isIts = [&](WPObject* object) {
            auto* disk = dynamic_cast<WPDisk*>(object);
            return disk && disk->wpQueryLogicalDrive() == number;
        };
        if (!FindDrive(letter)) {
            std::erase_if(content, isIts);
        } else if (std::ranges::none_of(content, isIts)) {
            const SetupString setup("DRIVENUM=" + std::to_string(number) + ";OBJECTID=<WP_DRIVE_" + letter +
                                    '>');
            WPObject* disk = somFindClass("WPDisk")->wpclsNew(Text(kTextDrive, {letter}), setup, this);
            // If the new object cannot be stored, Commit removes it and returns false.
            if (disk && TheWorkplace().Commit()) content.push_back(disk);
        }
    }
    return content;
}

bool WPDesktop::wpSetup(const SetupString& setup) {
    SetLockupOptions(setup);
    return WPFolder::wpSetup(setup);
}

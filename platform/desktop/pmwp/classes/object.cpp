// The functions of objects that need no windows. The others are in views/object_views.cpp.
#include "platform/desktop/pmwp/classes/object.h"

#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/pointer_file.h"

using namespace platform;
using namespace platform::desktop;

namespace {

// Both values are part of the saved records. With another block name or tag, wpQueryTitle would
// return an empty title for objects that are already stored.
constexpr char kAbstractBlock[] = "WPAbstract";
constexpr uint16_t kTitleTag = 1;

} // namespace

// A file name that is not empty wins over a resource. `resource` must have exactly two values:
// first the number of the icon, then the module that contains it. An empty result means either
// that the setup asks for no icon or that the icon could not be read; only the second case is
// reported through NoteMissingTarget.
std::string platform::desktop::IconOfSetup(const std::optional<std::string>& file,
                                           const std::vector<std::string>& resource) {
    constexpr size_t kMaxFile = 16 << 20;
    constexpr int kIconResource = 1;
    std::string icon;
    if (file && !file->empty())
        icon = FittingIconFile(ReadWholeFile(*file, kMaxFile), kMaxIcon);
    else if (resource.size() == 2)
        icon = ReadResource(resource[1], kIconResource, atoi(resource[0].c_str()), kMaxIcon);
    else
        return "";
    if (!icon.empty()) return icon;
    return NoteMissingTarget(file.value_or(resource.empty() ? "" : resource.back())), "";
}

bool ShellHasWindows() { return TheWorkplace().hasWindows; }

// Applies each key on its own: `accepted` collects the results with &=, so a refused title or
// identifier does not stop the keys after it. A result of false therefore does not mean that the
// object is unchanged.
bool WPObject::wpSetup(const SetupString& setup) {
    bool accepted = SetFields(&record_, setup, *class_);
    if (const SetupString::Entry* title = setup.Find("TITLE"))
        accepted &= wpSetTitle(std::string(CutAsShown(title->Value('\n'), kMaxText)));
    if (const auto identifier = setup.Value("OBJECTID")) accepted &= wpSetObjectID(*identifier);

    const std::string icon = IconOfSetup(setup.Value("ICONFILE"), setup.List("ICONRESOURCE"));
    if (!icon.empty()) accepted &= wpSetIconData(icon);

    // A position needs both values and an object that is in a folder. Otherwise it is skipped, and
    // the result stays as it is.
    if (const std::vector<std::string> place = setup.List("ICONPOS"); place.size() == 2)
        if (WPFolder* folder = wpQueryFolder()) folder->PlaceIcon(this, PointOfPercents(place[0], place[1]));
    if (!setup.Entries().empty()) TheWorkplace().onChange(true);
    return accepted;
}

bool WPObject::wpFree() {
    if (freed_) return true;
    // KnownHandle gives 0 for an object that has never needed a handle, so deleting it does not
    // have to create one. The handle is read before Erase, while the object's stored data still
    // exists.
    const HOBJECT handle = KnownHandle();
    if (!Erase()) return false;
    // A new file may already have the name of the deleted one, and so the same handle. This handle must stay
    // valid.
    const HandleTable& handles = TheWorkplace().handles;
    // Only file system handles can be taken over through a name. For other kinds the number is 0,
    // so `isTaken` is false and Forget gets the real handle.
    const uint16_t number = IsOfKind(handle, Kind::FileSystem) ? NumberOf(handle) : 0;
    const bool isTaken = number && handles.Find(handles.PathOf(number)) == number;
    TheWorkplace().Forget(this, isTaken ? 0 : handle);
    return true;
}

bool WPObject::wpSaveState() {
    AddBlock(&record_, kObjectBlock);
    return true;
}

// wpSaveState comes first, so that a class can put its current settings in the record before it is
// encoded. A freed object is refused, because Store would write back the record that Erase has
// emptied. If the encoded record is longer than kMaxRecord, nothing is stored and the result is
// false.
bool WPObject::wpSaveDeferred() {
    if (freed_ || !wpSaveState()) return false;
    const std::optional<std::string> bytes = record_.Encode();
    constexpr size_t kMaxRecord = 65000;
    return bytes && bytes->size() <= kMaxRecord && Store(*bytes);
}

void WPObject::wpSaveLong(std::string_view className, uint16_t key, uint32_t value) {
    record_.Set(className, key, SavedData::kNumber, Bytes(value, 4));
}
void WPObject::wpSaveString(std::string_view className, uint16_t key, std::string_view value) {
    record_.Set(className, key, SavedData::kText, Terminated(value));
}
void WPObject::wpSaveData(std::string_view className, uint16_t key, std::string value) {
    record_.Set(className, key, SavedData::kBytes, std::move(value));
}

// An absent key gives nullopt, so the caller can tell it from a stored 0. The four bytes match
// those that wpSaveLong writes.
std::optional<uint32_t> WPObject::wpRestoreLong(std::string_view className, uint16_t key) const {
    const std::string* value = record_.Find(className, key);
    return value ? std::optional(ByteReader(*value).Number(4)) : std::nullopt;
}
std::optional<std::string> WPObject::wpRestoreString(std::string_view className, uint16_t key) const {
    const std::string* value = record_.Find(className, key);
    // Building the string from c_str() drops the terminator that wpSaveString adds. Bytes after a
    // first zero are lost too, so binary values need wpRestoreData.
    return value ? std::optional<std::string>(value->c_str()) : std::nullopt;
}
std::optional<std::string> WPObject::wpRestoreData(std::string_view className, uint16_t key) const {
    const std::string* value = record_.Find(className, key);
    return value ? std::optional(*value) : std::nullopt;
}

std::string WPObject::wpQueryObjectID() { return GetText(record_, kObjectId); }

// An empty identifier only removes the present one. Any other must have the right form, and the
// object must have a handle, because the profile maps the identifier to the four bytes of that
// handle.
bool WPObject::wpSetObjectID(const std::string& identifier) {
    if (!identifier.empty() && (!IsIdentifier(identifier) || !wpQueryHandle())) return false;
    Profile& user = TheWorkplace().user;
    // The old entry is cleared only if it still leads to this object. Otherwise the entry of
    // another object with that identifier would be lost.
    if (const std::string old = wpQueryObjectID(); !old.empty() && wpclsQueryObjectFromName(old) == this)
        user.Write(kIdentifiers, old, "");
    if (!identifier.empty()) {
        // The previous owner must drop the identifier from its own record and store it, or two
        // records would claim the same one. Its profile entry needs no removal, as the Write below
        // replaces it.
        if (WPObject* other = wpclsQueryObjectFromName(identifier); other && other != this) {
            SetText(&other->record_, kObjectId, "");
            other->wpSaveDeferred();
        }
        user.Write(kIdentifiers, identifier, Bytes(wpQueryHandle(), 4));
        TheWorkplace().NoteIdentifier(wpQueryHandle(), identifier);
    }
    return SetText(&record_, kObjectId, identifier);
}

// The two styles are joined with OR, so an object can add bits to the style of its class but
// cannot clear any.
uint32_t WPObject::wpQueryStyle() { return GetNumber(record_, kStyle) | class_->wpclsQueryStyle(); }

// Returns the icon for a picture. Objects with the same picture share one icon. It is never destroyed,
// because open windows may use it.
HPOINTER platform::desktop::IconFrom(const std::string& png) {
    static auto* known = new std::map<std::string, HPOINTER>;
    // A new key starts with 0. If PointerFromIcon returns 0, the entry stays 0 and the next call
    // tries again.
    HPOINTER& icon = (*known)[png];
    return icon ? icon : icon = PointerFromIcon({png.data(), png.size()});
}

// `icon_` has three states: unset means not looked up yet, 0 means looked up and none found, and
// any other value is the icon. The 0 is kept, so an object without an icon is not searched again
// at each drawing. A stored icon wins over the one from wpQueryIconData.
HPOINTER WPObject::OwnIcon() {
    if (!icon_) {
        const std::string png = StoredIcon();
        const ICONINFO data = wpQueryIconData();
        icon_ = !png.empty() ? IconFrom(png) : data.module ? WinLoadPointer(data.module, data.resource) : 0;
    }
    return *icon_;
}

HPOINTER WPObject::wpQueryIcon() { return OwnIcon() ? OwnIcon() : class_->wpclsQueryIcon(); }

bool WPObject::wpSetIconData(const std::string& png) {
    // An empty picture is accepted. OwnIcon then finds no stored icon and goes on to
    // wpQueryIconData, and wpQueryIcon to the class.
    if (png.size() > kMaxIcon || !StoreIcon(png)) return false;
    // Without this reset, OwnIcon would keep returning the icon it found before.
    icon_.reset();
    Changed();
    return true;
}

bool WPObject::wpRefresh() { return TheWorkplace().onChange(true), true; }

void WPObject::Changed() { TheWorkplace().onChange(false); }

// The shadow gets the handle of the final target, so shadows do not form chains. For an object
// that is its own target, neither title nor icon is passed on. If this is a shadow, its title is
// passed only where it differs from the target's, and its stored icon is copied.
WPObject* WPObject::CreateShadow(std::string_view className, const std::string& name, WPFolder* folder) {
    M_WPObject* shadowClass = somFindClass(className);
    WPObject* target = TheWorkplace().KnownTarget(this);
    if (!shadowClass || !target) return nullptr;
    std::string setup = SetupString::Key("SHADOWHANDLE", std::to_string(target->wpQueryHandle()));
    if (wpQueryTitle() != target->wpQueryTitle()) setup += SetupString::Key("TITLE", wpQueryTitle());
    WPObject* shadow = shadowClass->wpclsNew(name, SetupString(setup), folder);
    if (shadow && target != this) shadow->wpSetIconData(StoredIcon());
    return shadow;
}

WPFolder* WPAbstract::wpQueryFolder() {
    const uint16_t folder = TheWorkplace().FolderOf(this);
    return AsFolder(wpclsQueryObject(MakeHandle(Kind::FileSystem, folder)));
}

std::string WPAbstract::wpQueryTitle() { return wpRestoreString(kAbstractBlock, kTitleTag).value_or(""); }

bool WPAbstract::wpSetTitle(const std::string& title) {
    wpSaveString(kAbstractBlock, kTitleTag, CutAsShown(title, kMaxText));
    TheWorkplace().onChange(true);
    return true;
}

// wpSaveState brings the record up to date before it is copied. The identifier is cleared in the
// copy, since it may belong to one object only. The icon is stored outside the record, so it has
// to be copied separately.
WPObject* WPAbstract::wpCopyObject(WPFolder* folder) {
    if (!wpSaveState()) return nullptr;
    SavedData record = Record();
    SetText(&record, kObjectId, "");
    WPObject* copy = TheWorkplace().Create(somGetClass(), wpQueryTitle(), {}, folder, &record);
    if (copy) copy->wpSetIconData(StoredIcon());
    return copy;
}

// `folder` must not be null. A move to the folder that already holds the object succeeds without
// PutInto.
bool WPAbstract::wpMoveObject(WPFolder* folder) {
    const uint16_t number = NumberOf(folder->wpQueryHandle());
    if (!number || IsFreed()) return false;
    if (TheWorkplace().FolderOf(this) != number) TheWorkplace().PutInto(this, number);
    TheWorkplace().onChange(true);
    return true;
}

bool WPAbstract::Store(const std::string& record) {
    TheWorkplace().user.Write(kAbstractObjects, HexKey(NumberOf(handle_)), record);
    return true;
}

bool WPAbstract::Erase() {
    // FolderOf stores the number of the folder in this object. The next commit needs this number to remove
    // the object from the list of that folder.
    TheWorkplace().FolderOf(this);
    // Both calls are virtual. For a WPTransient they reach its own versions, which write nothing
    // to the profile.
    return Store("") && StoreIcon("");
}

// Icons have their own section of the profile, under the same key as the record, so their size
// does not count towards kMaxRecord.
std::string WPAbstract::StoredIcon() {
    return TheWorkplace().user.Read(kAbstractIcons, HexKey(NumberOf(handle_)));
}

bool WPAbstract::StoreIcon(const std::string& png) {
    TheWorkplace().user.Write(kAbstractIcons, HexKey(NumberOf(handle_)), png);
    return true;
}

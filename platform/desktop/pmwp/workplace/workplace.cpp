// Loads stored objects, creates new ones, and updates all references when objects are moved or deleted.
#include "platform/desktop/pmwp/workplace/workplace.h"

#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/last_error.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/workplace/profile_pair.h"
#include "platform/desktop/pmwp/workplace/targets.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Key under which NewNumber keeps the last number it assigned, as 4 bytes.
constexpr char kLastNumber[] = "LastNumber";
// NewNumber assigns 1 to 0xFFFE. Zero is kept free because it means "no number" or "no folder"
// elsewhere in this class.
constexpr uint32_t kHighestNumber = 0xFFFE;
// A folder's list takes 4 bytes per object, so 0xFFFF / 4 = 16383 objects fill 65532 bytes, and
// the list stays below 64 KB.
constexpr size_t kMaxInFolder = 0xFFFF / 4;

// Returns `nullptr` itself, so that functions with different pointer types can set the error and
// return in one statement.
std::nullptr_t Fail(uint32_t error) { return SetLastError(error), nullptr; }

// Returns the class that `record` names if it can be loaded and descends from `base`, otherwise null.
M_WPObject* StoredClass(const SavedData& record, const char* base) {
    M_WPObject* named = record.className.empty() ? nullptr : somFindClass(record.className);
    return named && named->somDescendedFrom(base) ? named : nullptr;
}

// Inverse of HexKey for the keys that the profile lists.
uint16_t NumberOfKey(const std::string& key) { return uint16_t(strtoul(key.c_str(), nullptr, 16)); }

// Also true for a setup string without entries. ApplySetup then has nothing to save.
bool HasOnlyOpen(const SetupString& setup) {
    return std::ranges::all_of(setup.Entries(), [](auto& entry) { return entry.Is("OPEN"); });
}

// Without the keyword OPEN there is nothing to do, which counts as success. A word that is not in
// `kViewWords` counts as failure.
bool OpenAsAsked(WPObject* object, const SetupString& setup) {
    const std::optional<std::string> word = setup.Value("OPEN");
    if (!word) return true;
    const std::optional<uint32_t> view = ValueOfWord(kViewWords, *word);
    return view && object->wpViewObject(*view);
}

} // namespace

std::map<std::string, std::string> DrivesIn(const std::string& path) {
    std::map<std::string, std::string> drives;
    // If the folder has no host path, `host` stays empty and matches no drive, because the part
    // compared with it below has at least one character.
    const std::string host = HostPath(FilePath(path)).value_or("");
    for (char letter = 'A'; letter <= 'Z'; letter++) {
        const Drive drive = FindDrive(letter).value_or(Drive());
        // A remote drive and an unused letter both get an empty `top`, which the size check below
        // rejects.
        const std::string top = drive.remote ? "" : drive.folder;
        // Compares the parent of the drive's folder with `host`. For "/home/u/data", `slash` is 7,
        // so the parent is "/home/u" and the name is "data". For "/data", `slash` is 0, and the
        // maximum with 1 keeps "/" as the parent instead of an empty string. If two drives give
        // the same name, `emplace` keeps the one with the lower letter.
        if (const size_t slash = top.rfind('/');
            top.size() > 1 && top.substr(0, std::max<size_t>(slash, 1)) == host)
            drives.emplace(DriveName(top.substr(slash + 1)), std::string{letter, ':'});
    }
    return drives;
}

std::string RecordAtTop(const std::string& path) {
    // Two characters mean a bare drive such as "C:". `kRootFile` begins with a backslash, so it
    // can be appended directly.
    return path.size() == 2 ? ReadWholeFile(path + kRootFile, kLongestAttribute) : "";
}

// The workplace is never destroyed, because threads that serve clients may still use it while the process
// ends.
Workplace& TheWorkplace() {
    static Workplace* workplace = new Workplace;
    return *workplace;
}

// First step for every object that this class keeps: makes it, gives it its class and its record,
// and registers it if it is a shadow. The caller then sets the handle or path and calls wpInitData
// where that is needed. `all_` owns the objects and is never shrunk, so the plain pointers in the
// other maps stay valid even after Forget.
template <class Base> Base* Workplace::Awaken(M_WPObject* objectClass, SavedData record) {
    WPObject* object = all_.emplace_back(objectClass->somNew()).get();
    object->class_ = objectClass;
    object->record_ = std::move(record);
    // A class name that is already in the record is kept, even if the object is made with another
    // class. See ByNumber.
    if (object->record_.className.empty()) object->record_.className = objectClass->somGetName();
    // FindReferences relies on this: it finds the shadows simply by loading the abstract objects.
    if (auto* shadow = dynamic_cast<WPShadow*>(object)) NoteLink(shadow->LinkHandle(), shadow);
    return static_cast<Base*>(object);
}

// Returns the one object in memory for this number, and loads it from the user profile on first
// use. Returns null if no valid record is stored.
WPAbstract* Workplace::ByNumber(uint16_t number) {
    if (const auto known = abstract_.find(number); known != abstract_.end()) return known->second;
    const std::optional<SavedData> record = SavedData::Decode(user.Read(kAbstractObjects, HexKey(number)));
    if (!record) return nullptr;
    M_WPObject* objectClass = StoredClass(*record, "WPAbstract");
    // If the stored class cannot be loaded, the object becomes a plain WPAbstract, so it still
    // appears in its folder. Its record keeps the original class name, so the object can get its
    // class back when it is loaded later.
    WPAbstract* object = Awaken<WPAbstract>(objectClass ? objectClass : somFindClass("WPAbstract"), *record);
    object->handle_ = MakeHandle(Kind::Abstract, number);
    // Entered before the object is initialized, so that a lookup of this number during
    // wpRestoreState finds this object instead of loading a second one.
    abstract_[number] = object;
    object->wpInitData();
    object->wpRestoreState();
    return object;
}

// Returns the one object for `path`, making it if necessary. The stored record decides the class
// and the settings. `read` fetches attributes and is used only during this call. `seen` is given
// for files on remote drives, whose data was collected beforehand.
WPFileSystem* Workplace::File(const std::string& path, FileKind kind, const AttributeReader& read,
                              const SeenFile* seen) {
    const bool isFolder = kind == FileKind::Folder, hasAttributes = bool(read);
    // A reference to the map entry, which is null for a new path. It stays valid while other
    // entries are added, so the new object can be assigned through it below.
    WPFileSystem*& known = files_[path];
    // If a file has been replaced by a folder of the same name, or the other way round, the object
    // in memory has the wrong kind. It is then not reused, and a new object takes its place in the
    // map.
    if (known && known->somIsA("WPFolder") == isFolder) {
        known->hasAttributes_ |= hasAttributes;
        known->SetSeen(seen);
        return known;
    }
    const std::string name = SplitPath(path).second;
    const char* base = isFolder ? "WPFolder" : "WPDataFile";
    // For the root of a local drive the record comes from a file, otherwise from the attribute.
    std::string bytes = seen ? "" : RecordAtTop(path);
    if (bytes.empty() && hasAttributes) bytes = read(kRecordAttribute);
    // The record follows a prefix of 4 bytes. Without a usable record the object starts with an
    // empty one, so its class is chosen by the rules below.
    const SavedData record = SavedData::Decode(bytes.erase(0, 4)).value_or(SavedData());
    // The class is chosen in this order: the class in the record, if it fits the kind of file; for
    // data files, a class that claims the name or type; then the standard class for the kind. A
    // record that names a folder class is thus ignored for a data file.
    M_WPObject* objectClass = StoredClass(record, base);
    if (!objectClass && kind == FileKind::Data)
        objectClass = ClassOfFile(name, hasAttributes ? read(kTypeAttribute) : "");
    if (!objectClass) objectClass = somFindClass(kind == FileKind::Program ? "WPProgramFile" : base);

    WPFileSystem* object = known = Awaken<WPFileSystem>(objectClass, record);
    object->path_ = path;
    object->hasAttributes_ = hasAttributes;
    object->SetSeen(seen);
    if (hasAttributes) object->title_ = read(kTitleAttribute);
    // CreateFile stores no title that equals the file name, so this default restores it.
    if (object->title_.empty()) object->title_ = name;
    object->wpInitData();
    object->wpRestoreState();
    return object;
}

WPFileSystem* Workplace::File(const SeenFile& seen) {
    const AttributeReader read = [&](const char* name) {
        const auto data = seen.attributes.find(name);
        return data == seen.attributes.end() ? "" : data->second;
    };
    // Without attributes an empty reader is passed, so that the object is marked as having none.
    return File(seen.path, seen.kind, seen.attributes.empty() ? nullptr : read, &seen);
}

WPFileSystem* Workplace::ByPath(const std::string& anyPath) {
    if (IsOnRemoteDrive(anyPath)) {
        const std::shared_ptr<const SeenFile> seen = LookAtFile(anyPath);
        // The two kinds of missing results differ. If LookAtFile returns null, an object that is
        // already in memory is still returned. If it returns an entry with an empty path, the
        // result is null.
        return !seen ? InMemory(anyPath) : seen->path.empty() ? nullptr : File(*seen);
    }
    const std::string path = ObjectPath(anyPath);
    // A reader is passed here without checking whether the file has attributes. Content does
    // check, because it handles many files at once.
    const auto read = [&](const char* name) { return AttributeData(FilePath(path), name); };
    return path.empty() ? nullptr : File(path, KindOfFile(FilePath(path)), read);
}

WPFileSystem* Workplace::InMemory(const std::string& path) const {
    const auto found = files_.find(path);
    return found == files_.end() ? nullptr : found->second;
}

// The kind in the handle decides where to look: the handle table for files, the user profile for
// abstract objects. Transient objects exist only in memory, so their list is searched.
WPObject* Workplace::ByHandle(HOBJECT handle) {
    if (IsOfKind(handle, Kind::FileSystem)) return ByPath(handles.PathOf(NumberOf(handle)));
    if (IsOfKind(handle, Kind::Abstract)) return ByNumber(NumberOf(handle));
    const auto found = std::ranges::find(transient_, handle, &WPAbstract::handle_);
    return found == transient_.end() ? nullptr : *found;
}

WPObject* Workplace::Known(HOBJECT handle) {
    if (WPObject* object = ByHandle(handle)) return object;
    // Only files can be missing for a while and still have an entry in the handle table. For other
    // objects the result stays null.
    const std::string path = IsOfKind(handle, Kind::FileSystem) ? handles.PathOf(NumberOf(handle)) : "";
    return path.empty() ? nullptr : Away(path);
}

WPObject* Workplace::KnownTarget(WPObject* object) {
    if (WPObject* target = object->Target()) return target;
    auto* shadow = dynamic_cast<WPShadow*>(object);
    WPObject* target = shadow ? Known(shadow->LinkHandle()) : nullptr;
    // A shadow is not accepted as the target of another shadow.
    return dynamic_cast<WPShadow*>(target) ? nullptr : target;
}

WPFileSystem* Workplace::Away(const std::string& path) {
    WPFileSystem*& standIn = away_[path];
    if (standIn) return standIn;
    standIn = Awaken<WPFileSystem>(somFindClass("WPFolder"), SavedData());
    standIn->path_ = path;
    standIn->title_ = SplitPath(path).second;
    standIn->hasAttributes_ = false;
    return standIn;
}

// Returns the objects whose numbers are in the folder's stored list, followed by the transient
// ones. `folder` is the number in the folder's handle, and 0 gives an empty result.
std::vector<WPAbstract*> Workplace::AbstractContent(uint16_t folder) {
    std::vector<WPAbstract*> content;
    if (!folder) return content;
    for (uint32_t number : Numbers(user.Read(kFolderContents, HexKey(folder))))
        if (WPAbstract* object = ByNumber(uint16_t(number))) {
            // Loading an object does not tell which folder it is in, so this is noted here.
            // PutInto and Forget use it to find the list that has to change.
            object->folder_ = folder;
            content.push_back(object);
        }
    // Transient objects are not in the stored list. Their `folder_` is the only trace of where
    // they are.
    for (WPAbstract* object : transient_)
        if (object->folder_ == folder) content.push_back(object);
    return content;
}

std::vector<WPAbstract*> Workplace::AbstractObjects() {
    std::vector<WPAbstract*> objects;
    for (const std::string& key : user.Keys(kAbstractObjects))
        if (WPAbstract* object = ByNumber(NumberOfKey(key))) objects.push_back(object);
    return objects;
}

// Abstract objects come first, then the files. Local and remote folders are read in different
// ways, but both leave out the root file and show a drive as the object of its root.
std::vector<WPObject*> Workplace::Content(WPFolder* folder) {
    const std::string path = folder->wpQueryRealName();
    const std::vector<WPAbstract*> abstract = AbstractContent(handles.Find(path));
    std::vector<WPObject*> content(abstract.begin(), abstract.end());
    if (IsOnRemoteDrive(path)) {
        const std::shared_ptr<const SeenFolder> seen = LookAtFolder(path);
        // If the folder could not be looked at, only its abstract objects are returned. A path of
        // two characters is a drive. `kRootFile + 1` skips the leading backslash, because the file
        // name is compared without its folder.
        for (const SeenFile& file : seen ? seen->files : std::vector<SeenFile>())
            if (WPObject* object = file.path.size() == 2                          ? ByPath(file.path)
                                   : SplitPath(file.path).second == kRootFile + 1 ? nullptr
                                                                                  : File(file))
                content.push_back(object);
        return content;
    }
    const std::set<std::string> withAttributes = NamesWithAttributes(FilePath(path));
    const std::map<std::string, std::string> drives = DrivesIn(path);
    // The attributes of the files, by the name of the attribute. An attribute is read for all files of the
    // folder at once, when the first of them needs it.
    std::map<std::string, std::map<std::string, std::string>> attributes;
    for (const FolderEntry& entry : FolderEntries(FilePath(path), false)) {
        const AttributeReader read = [&](const char* name) {
            const auto [all, isNew] = attributes.try_emplace(name);
            if (isNew) all->second = AttributeDataInFolder(FilePath(path), name);
            // For a file without this attribute, the lookup adds an empty string, which is what
            // the reader must return.
            return all->second[entry.name];
        };
        // Checked first, so that the root folder of a drive is not also added as an ordinary
        // folder.
        if (const auto drive = drives.find(entry.name); drive != drives.end()) {
            if (WPObject* top = ByPath(drive->second)) content.push_back(top);
        } else if (entry.isOnRemoteDrive) {
            const std::string file = path + '\\' + entry.name;
            // Without an answer from the remote drive, the object is made from the path and kind
            // in the folder entry alone. An answer with an empty path leaves the entry out.
            const std::shared_ptr<const SeenFile> seen = LookAtFile(file);
            if (!seen || !seen->path.empty())
                content.push_back(File(seen ? *seen : SeenFile{file, entry.kind}));
        } else if ('\\' + entry.name != kRootFile) {
            content.push_back(File(path + '\\' + entry.name, entry.kind,
                                   withAttributes.contains(entry.name) ? read : nullptr));
        }
    }
    return content;
}

// Numbers are assigned in a cycle, so that the handle of a deleted object is not reused soon.
uint16_t Workplace::NewNumber() {
    uint32_t number = ByteReader(user.Read(kBaseClasses, kLastNumber)).Number(4);
    for (uint32_t tries = 0; tries < kHighestNumber; tries++) {
        // Goes from 5 to 6, and from 0xFFFE back to 1, so the result is never 0.
        number = number % kHighestNumber + 1;
        if (!user.Read(kAbstractObjects, HexKey(number)).empty()) continue;
        // Noted at once, before the new object has a stored record. Otherwise the next call could
        // return the same number.
        user.Write(kBaseClasses, kLastNumber, Bytes(number, 4));
        return uint16_t(number);
    }
    // Every number is in use. CreateAbstract treats 0 as a failure.
    return 0;
}

WPObject* Workplace::CreateAbstract(M_WPObject* objectClass, const std::string& title, WPFolder* folder,
                                    SavedData record) {
    // The new object is listed under the number of the folder's handle, so a folder without a
    // handle cannot take it.
    const uint16_t place = NumberOf(folder->wpQueryHandle()), number = NewNumber();
    if (!place || !number || user.Read(kFolderContents, HexKey(place)).size() / 4 >= kMaxInFolder)
        return Fail(WPERR_INI_FILE_WRITE);
    WPAbstract* object = Awaken<WPAbstract>(objectClass, std::move(record));
    // Transient objects draw from the same numbers, but get another kind of handle and are kept
    // out of the stored lists.
    const bool lasts = !objectClass->somDescendedFrom("WPTransient");
    object->handle_ = MakeHandle(lasts ? Kind::Abstract : Kind::Transient, number);
    if (lasts)
        unconfirmed_.push_back(abstract_[number] = object);
    else
        transient_.push_back(object);
    // Needs the handle set above, because PutInto takes the number and the kind from it.
    PutInto(object, place);
    object->wpInitData();
    // The qualified name calls the method of WPAbstract directly, so an override in the object's
    // class does not run for the first title.
    object->WPAbstract::wpSetTitle(title);
    return object;
}

// Makes the file or folder on the disk first, then its object. The object is made here and not by
// File, because the new file has no record yet that names its class.
WPObject* Workplace::CreateFile(M_WPObject* objectClass, const std::string& title, WPFolder* folder) {
    const std::string name = FileNameFor(title), wanted = folder->wpQueryRealName() + '\\' + name;
    if (FileExists(wanted)) return Fail(WPERR_ALREADY_EXISTS);
    // Appending nothing creates an empty file.
    if (!(objectClass->somDescendedFrom("WPFolder") ? DosCreateDir(wanted.c_str()) == NO_ERROR
                                                    : AppendToFile(wanted, "") == 0))
        return Fail(WPERR_INVALID_FOLDER);
    const std::string path = ObjectPath(wanted);
    // An object of an earlier file at this path may still be in memory. It is dropped before the
    // new one takes its entry.
    Reread(path);
    WPFileSystem* object = files_[path] = Awaken<WPFileSystem>(objectClass, SavedData());
    object->path_ = path;
    object->title_ = title;
    if (IsOnRemoteDrive(path)) object->SetSeen(LookAtFile(path).get());
    // The title is stored only if it differs from the file name.
    object->SetAttribute(kTitleAttribute, EAT_ASCII, title == name ? "" : title);
    object->wpInitData();
    return object;
}

WPObject* Workplace::Create(M_WPObject* objectClass, const std::string& wantedTitle, const SetupString& setup,
                            WPFolder* folder, const SavedData* record) {
    if (!folder) return Fail(WPERR_INVALID_FOLDER);
    // Tries to make an instance before anything is stored, because Awaken uses the result of
    // somNew without checking it.
    if (!objectClass || !objectClass->somNew()) return Fail(WPERR_INVALID_CLASS);
    const std::string title(
        CutAsShown(wantedTitle.empty() ? objectClass->wpclsQueryTitle() : wantedTitle, kMaxText));
    WPObject* object = objectClass->somDescendedFrom("WPFileSystem")
                           ? CreateFile(objectClass, title, folder)
                           : CreateAbstract(objectClass, title, folder, record ? *record : SavedData());
    if (!object) return nullptr;
    if (record) object->wpRestoreState();
    const CreationMark isNew;
    // A copy gets its settings from `record`, so the setup string is not applied to it. Only its
    // keyword OPEN takes effect below.
    const bool isSetUp = record || object->wpSetupOnce(setup);
    // Without a saved state and a handle, nothing could refer to the object later, so it is freed
    // again. `isSetUp` tells which error to report.
    if (!isSetUp || !object->wpSaveDeferred() || !object->wpQueryHandle()) {
        object->wpFree();
        return Fail(isSetUp ? WPERR_INI_FILE_WRITE : WPERR_INVALID_OBJECT);
    }
    onChange(true);
    // The result is ignored: the object exists and is saved, even if its view does not open.
    OpenAsAsked(object, setup);
    return object;
}

// To find the folder of one object, the lists of all folders have to be read. So this function also stores
// the folder of every other object that is in memory.
uint16_t Workplace::FolderOf(WPAbstract* object) {
    // A freed object must not be searched for. Its number may still be in a stored list until
    // DropReferences rewrites that list.
    if (object->folder_ || object->IsFreed()) return object->folder_;
    for (const std::string& key : user.Keys(kFolderContents))
        for (uint32_t number : Numbers(user.Read(kFolderContents, key)))
            if (const auto known = abstract_.find(uint16_t(number));
                known != abstract_.end() && !known->second->folder_)
                known->second->folder_ = NumberOfKey(key);
    return object->folder_;
}

// The object is removed only from the list of the folder in `folder_`. So before moving a loaded
// object, make sure that its folder is known, for example with FolderOf.
void Workplace::PutInto(WPAbstract* object, uint16_t folder) {
    const uint16_t number = NumberOf(object->handle_);
    if (IsOfKind(object->handle_, Kind::Abstract)) {
        if (object->folder_) {
            // Removed first and appended afterwards, so that a number is not listed twice if both
            // folders are the same. Putting 7 again into the folder with 3, 7, 9 gives 3, 9, 7.
            std::vector<uint32_t> others = Numbers(user.Read(kFolderContents, HexKey(object->folder_)));
            std::erase(others, number);
            user.Write(kFolderContents, HexKey(object->folder_), Bytes(others));
        }
        if (folder)
            user.Write(kFolderContents, HexKey(folder),
                       user.Read(kFolderContents, HexKey(folder)) + Bytes(number, 4));
    }
    object->folder_ = folder;
}

void Workplace::Renamed(const std::string& from, const std::string& to) {
    if (from == to || to.empty()) return; // `to` is empty if the file is already gone
    // Must come before the objects of `from` are entered under their new paths, otherwise it would
    // free them too.
    Reread(to);
    renames++;
    // If a folder was moved to another drive, the user may have put objects into the copy before the original
    // was deleted. These objects are stored under the handle number of the copy. Now the copy gets the handle
    // number of the original, so the objects are stored under that number instead.
    const std::vector<uint16_t> former = handles.Subtree(handles.Find(to));
    // `former` has to be collected before this step, because the paths under `to` then belong to
    // the numbers of the original.
    handles.Move(handles.Find(from), to);
    for (uint16_t number : former)
        for (WPAbstract* object : AbstractContent(number))
            if (const uint16_t folder = handles.Enter(handles.PathOf(number)); folder && folder != number)
                PutInto(object, folder);
    // The objects stay in memory and only change their paths. If "C:\A" becomes "D:\B", the object
    // of "C:\A\x" moves to "D:\B\x". They are taken out of the map first, because the path is also
    // the key.
    for (WPFileSystem* file : TakeFiles(from)) files_[file->path_.replace(0, from.size(), to)] = file;
    PrintsDocument::Renamed(from, to);
    onChange(true);
}

void Workplace::Removed(const std::string& path) {
    const uint16_t top = handles.Find(path);
    // The handle table must still have these numbers here, so `top` is removed from it only after
    // the loop.
    for (uint16_t number : handles.Subtree(top)) {
        for (WPAbstract* object : AbstractContent(number)) object->wpFree();
        // Only the handle is given, so that references to it are dropped at the next commit.
        // Reread below frees the objects of the files.
        Forget(nullptr, MakeHandle(Kind::FileSystem, number));
    }
    handles.Remove(top);
    Reread(path);
}

std::vector<WPAbstract*> Workplace::AbstractObjectsIn(const std::string& path) {
    std::vector<WPAbstract*> objects;
    // Abstract objects are listed under the handle number of their folder, so going through the
    // handles finds them without reading the folders themselves.
    for (uint16_t number : handles.Subtree(handles.Find(path)))
        std::ranges::copy(AbstractContent(number), std::back_inserter(objects));
    return objects;
}

WPObject* Workplace::FindProtectedIn(WPObject* object, const std::function<bool(WPObject*)>& mayGo) {
    auto* folder = dynamic_cast<WPFolder*>(object);
    if (!folder) return nullptr;
    const std::string& path = folder->wpQueryRealName();
    // Of the files, only those with a stored record are passed to `mayGo`. This avoids making an
    // object for each file in a large folder.
    for (const std::string& file : FilesWithAttribute(FilePath(path), kRecordAttribute))
        if (WPObject* inner = ByPath(file); inner && !mayGo(inner)) return inner;
    for (uint16_t number : handles.Subtree(handles.Find(path)))
        for (WPAbstract* inner : AbstractContent(number))
            if (!mayGo(inner)) return inner;
    return nullptr;
}

bool Workplace::HasShadowsElsewhere(WPObject* object) {
    // `shadows_` is complete only after this call.
    FindReferences();
    std::vector<uint16_t> inside;
    std::vector<HOBJECT> leaving;
    if (auto* file = dynamic_cast<WPFileSystem*>(object)) {
        // A shadow inside the folder goes away with it, so it does not count. For an abstract
        // object `inside` stays empty, and a shadow in any folder counts.
        inside = handles.Subtree(handles.Find(file->wpQueryRealName()));
        for (uint16_t number : inside) leaving.push_back(MakeHandle(Kind::FileSystem, number));
    } else {
        leaving = {object->wpQueryHandle()};
    }
    return std::ranges::any_of(leaving, [&](HOBJECT handle) {
        // An entry in `shadows_` can be outdated, so the shadow is asked where it leads now.
        return std::ranges::any_of(std::set(shadows_[handle]), [&](WPShadow* shadow) {
            return !shadow->IsFreed() && shadow->LinkHandle() == handle &&
                   std::ranges::find(inside, FolderOf(shadow)) == inside.end();
        });
    });
}

std::vector<WPFileSystem*> Workplace::TakeFiles(const std::string& path) {
    std::vector<WPFileSystem*> taken;
    const auto takeFrom = [&](const std::string& start, const std::string& end) {
        const auto first = files_.lower_bound(start), last = files_.lower_bound(end);
        for (auto at = first; at != last; ++at) taken.push_back(at->second);
        files_.erase(first, last);
    };
    // Takes just `path` itself, because no string sorts between it and the same string with a zero
    // character added.
    takeFrom(path, path + '\0');
    // Takes what is inside the folder. The end of the range is the character after the backslash,
    // so "C:\A" includes "C:\A\x" but not "C:\AB" or "C:\A B".
    takeFrom(path + '\\', path + char('\\' + 1));
    return taken;
}

void Workplace::Reread(const std::string& path) {
    LookAgain();
    FollowMovedFiles();
    // The handle 0 keeps identifiers, associations and shadows, because the files themselves still
    // exist.
    for (WPFileSystem* file : TakeFiles(path)) Forget(file, 0);
}

// Stores the new class name in the file's record, then drops the object so that ByPath makes a new
// one from that record. `file` is freed afterwards, so callers must go on with the returned
// object.
WPFileSystem* Workplace::ChangeClass(WPFileSystem* file, M_WPObject* objectClass) {
    const std::string path = file->wpQueryRealName();
    file->Record().className = objectClass->somGetName();
    file->Store(file->Record().Encode().value_or(""));
    Reread(path);
    return ByPath(path);
}

void Workplace::Succeed(WPObject* old, WPObject* successor) {
    FindReferences();
    // Works on a copy of the set, because linking a shadow to another object can change
    // `shadows_`.
    for (WPShadow* shadow : std::set(shadows_[old->wpQueryHandle()]))
        if (shadow->LinkHandle() == old->wpQueryHandle() && shadow->wpSetLinkToObject(successor))
            shadow->wpSaveDeferred();
    for (const char* application : {kTypeAssociations, kFilterAssociations})
        PassOnAssociations(application, old->wpQueryHandle(), successor->wpQueryHandle());
}

void Workplace::Forget(WPObject* object, HOBJECT handle) {
    // An object is closed only once. If it is already freed, a given `handle` is still noted
    // below.
    if (object && !std::exchange(object->freed_, true)) {
        object->wpClose();
        object->wpUnInitData();
        if (auto* abstract = dynamic_cast<WPAbstract*>(object)) {
            // The stored list still has the number of the object. DropReferences removes it there,
            // together with those of other deleted objects.
            foldersOfDeleted_.insert(std::exchange(abstract->folder_, 0));
            // An object that was in the transient list is not in `abstract_`, so only the others
            // are erased there.
            if (!std::erase(transient_, abstract)) abstract_.erase(NumberOf(abstract->handle_));
        }
        onChange(true);
    }
    if (handle) deleted_.insert(handle);
}

void Workplace::NoteIdentifier(HOBJECT object, const std::string& identifier) {
    identifiers_[object].insert(identifier);
}
void Workplace::NoteLink(HOBJECT object, WPShadow* shadow) {
    if (object) shadows_[object].insert(shadow);
}

// Finds the identifiers and the shadows of all objects. This takes long, so it is repeated only if another
// program has changed the user profile.
void Workplace::FindReferences() {
    const uint64_t changes = PrfQueryForeignChanges(HINI_USERPROFILE);
    // Stores the new count and compares the old one in a single step.
    if (std::exchange(foreignChanges_, changes) == changes) return;
    // `shadows_` is not cleared, so it can keep outdated entries. Its users check LinkHandle for
    // this reason.
    identifiers_.clear();
    for (const std::string& identifier : user.Keys(kIdentifiers))
        NoteIdentifier(ByteReader(user.Read(kIdentifiers, identifier)).Number(4), identifier);
    AbstractObjects(); // loading a shadow adds it to `shadows_`
}

// Removes all references to deleted objects. This also deletes their shadows, so the loop is repeated until
// nothing new is deleted.
void Workplace::DropReferences() {
    while (!deleted_.empty()) {
        FindReferences();
        // Takes the handles out of the member, so that objects freed during this round are
        // collected for the next one.
        const std::set<HOBJECT> deleted = std::exchange(deleted_, {});
        const auto isDeleted = [&](HOBJECT handle) { return deleted.contains(handle); };
        std::set<uint32_t> numbers; // of the deleted abstract objects
        for (HOBJECT handle : deleted)
            if (IsOfKind(handle, Kind::Abstract)) numbers.insert(NumberOf(handle));
        // Each affected folder list is rewritten once, however many of its objects were deleted.
        for (uint16_t folder : std::exchange(foldersOfDeleted_, {})) {
            std::vector<uint32_t> content = Numbers(user.Read(kFolderContents, HexKey(folder)));
            std::erase_if(content, [&](uint32_t number) { return numbers.contains(uint16_t(number)); });
            user.Write(kFolderContents, HexKey(folder), Bytes(content));
        }
        for (const char* application : {kTypeAssociations, kFilterAssociations})
            EndAssociations(application, isDeleted);
        for (HOBJECT handle : deleted) {
            user.Write(kFolderPlaces, std::to_string(handle) + "@10", "");
            if (IsOfKind(handle, Kind::FileSystem)) user.Write(kStartupFolders, HexKey(NumberOf(handle)), "");
            // The identifier may belong to another object by now. It is cleared only if it still
            // leads to the deleted one.
            for (const std::string& identifier : identifiers_[handle])
                if (ByteReader(user.Read(kIdentifiers, identifier)).Number(4) == handle)
                    user.Write(kIdentifiers, identifier, "");
            // Works on a copy, since freeing a shadow may change the set. A shadow that has been
            // linked to something else survives.
            for (WPShadow* shadow : std::set(shadows_[handle]))
                if (shadow->LinkHandle() == handle) shadow->wpFree();
            identifiers_.erase(handle);
            shadows_.erase(handle);
        }
    }
}

bool Workplace::Commit() {
    // Comes first, because it changes the profile data that is written below.
    DropReferences();
    NoteLastHandle();
    const bool handlesSaved = handles.Save(&system) && system.Commit();
    // The pending changes may refer to handles that were not saved, so they are dropped and not
    // left for the next commit.
    if (!handlesSaved) user.Discard();
    const bool saved = handlesSaved && user.Commit();
    // The list is emptied in either case. If saving failed, the new objects have no stored record,
    // so they must not stay in memory as if they existed.
    for (WPAbstract* object : std::exchange(unconfirmed_, {}))
        if (!saved) Forget(object, 0);
    return saved;
}

bool Workplace::CommitLosesNothing() {
    // Must be determined before Commit, which empties these lists. If only new file handles are
    // waiting and the commit fails, `hasMore` is false and the result is true.
    const bool hasMore =
        user.HasChanges() || !unconfirmed_.empty() ||
        std::ranges::any_of(deleted_, [](HOBJECT handle) { return IsOfKind(handle, Kind::Abstract); });
    return Commit() || !hasMore;
}

// Accepts null, and returns null for anything that does not lead to a folder or a drive.
WPFolder* AsFolder(WPObject* object) {
    if (object) object = object->Target();
    if (auto* disk = dynamic_cast<WPDisk*>(object)) return disk->wpQueryRootFolder();
    return dynamic_cast<WPFolder*>(object);
}

// Unlike AsFolder, this needs an object that is not null.
bool LeadsToFolder(WPObject* object) {
    WPObject* target = object->Target();
    return dynamic_cast<WPFolder*>(target) || dynamic_cast<WPDisk*>(target);
}

WPFolder* FolderNamed(const std::string& name) { return AsFolder(wpclsQueryObjectFromName(name)); }

bool ApplySetup(WPObject* object, const SetupString& setup) {
    // Must exist before the setup string is carried out. It is asked last, after the object has
    // been opened.
    const TargetWatch targets;
    const bool accepted = object->wpSetup(setup);
    // Saves even if wpSetup returned false. Opening a view alone changes no settings, so it needs
    // no saving.
    const bool saved = HasOnlyOpen(setup) || object->wpSaveDeferred();
    // The object is opened only if its settings were accepted and saved.
    return accepted && saved && OpenAsAsked(object, setup) && targets.HasFoundAll();
}

} // namespace platform::desktop

using namespace platform;
using namespace platform::desktop;

WPObject* wpclsQueryObject(HOBJECT handle) { return TheWorkplace().ByHandle(handle); }

WPObject* wpclsQueryObjectFromName(const std::string& name) {
    // A name that does not begin with "<" is taken as a path. Otherwise it is an identifier, for
    // which the user profile has the handle as 4 bytes.
    if (!name.starts_with('<')) return TheWorkplace().ByPath(name);
    return wpclsQueryObject(ByteReader(TheWorkplace().user.Read(kIdentifiers, name)).Number(4));
}

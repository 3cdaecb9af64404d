// Files as objects: names and titles, copying, moving, and finding the program that opens them.
#include "platform/desktop/pmwp/classes/files.h"

#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/last_error.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/foreign_objects.h"
#include "platform/desktop/pmwp/classes/programs.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/file_tasks.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/profile/current_pair.h"

#include <algorithm>
#include <climits>
#include <fcntl.h>
#include <filesystem>
#include <ranges>
#include <sys/stat.h>

using namespace platform;
using namespace platform::desktop;

namespace {

// Returns the files in which the desktop itself is stored, and the folders around them, as host paths. They
// do not change while the shell runs.
const std::set<std::filesystem::path>& OwnPlaces() {
    static const std::set<std::filesystem::path> places = [] {
        PRFPROFILE profiles;
        PrfQueryProfile(&profiles);
        std::vector<std::string> files = AttributeFiles();
        files.insert(files.end(), {profiles.userName, profiles.systemName, ForeignObjectsFile()});
        std::set<std::filesystem::path> found;
        for (const std::string& file : files)
            for (std::filesystem::path at = HostPath(file).value_or(""); at.has_relative_path();
                 at = at.parent_path())
                found.insert(at);
        return found;
    }();
    return places;
}

// Whether the desktop is stored in the file or folder `path`. If the user moved or deleted it, the shell
// would continue with new, empty files.
bool HoldsTheDesktop(const std::string& path) {
    struct stat own, other;
    return stat(HostPath(FilePath(path)).value_or("").c_str(), &own) == 0 &&
           std::ranges::any_of(OwnPlaces(), [&](const std::filesystem::path& place) {
               return stat(place.c_str(), &other) == 0 && other.st_dev == own.st_dev &&
                      other.st_ino == own.st_ino;
           });
}

std::string CutUtf8(const std::string& text, size_t bytes) {
    while (bytes < text.size() && (uint8_t(text[bytes]) & 0xC0) == 0x80) bytes--;
    return text.substr(0, bytes);
}

// A move of a file or folder that is under way. A move to another drive first copies all files, and then
// deletes the originals. If the user moves the copies in the meantime, `to` changes, so that handles and
// shadows lead to their new place.
struct Move {
    void Finish() {
        if (std::exchange(isFinished, true)) return;
        // `spelled` is empty if the drive has just been taken away.
        const std::string spelled = ObjectPath(ListedPath(from, to));
        TheWorkplace().Renamed(from, spelled.empty() ? to : spelled);
    }

    // Makes the stored data about the files, such as their handles, belong to the original again. This is
    // necessary if the move has failed after a call of Finish. Data about files that exist only in the copy
    // stays with the copy.
    void Return() const {
        Workplace& workplace = TheWorkplace();
        workplace.Renamed(to, from);
        for (uint16_t number : workplace.handles.Subtree(workplace.handles.Find(from))) {
            const std::string path = workplace.handles.PathOf(number);
            if (!IsIn(path, from) || FileExists(path)) continue;
            const std::string inCopy = to + path.substr(from.size());
            if (FileExists(inCopy)) workplace.Renamed(path, inCopy);
        }
    }

    const std::string from;
    std::string to;
    const std::vector<int64_t> original = IdentityOfFile(from);
    bool isFinished = false;
};
std::vector<Move*> moves;

// Whether two files have the same inode number on the same device. The date of creation is not compared: in a
// live system or a container, it can change when something is saved in a folder.
bool HasNumberOf(const std::vector<int64_t>& original, const std::vector<int64_t>& now) {
    return std::ranges::equal(original | std::views::take(3), now | std::views::take(3));
}

WPObject* FirstProgram(const char* application, const std::string& key) {
    for (HOBJECT handle : AssociatedHandles(application, key))
        if (WPObject* object = wpclsQueryObject(handle); dynamic_cast<Startable*>(object)) return object;
    return nullptr;
}

} // namespace

std::string platform::desktop::FileNameFor(const std::string& title) {
    std::string name;
    for (std::string_view rest = title; !rest.empty(); rest.remove_prefix(CharLength(rest))) {
        const bool isTaken = std::string_view("\\/:*?\"<>|").find(rest[0]) != rest.npos;
        name += uint8_t(rest[0]) < ' ' ? " " : isTaken ? "!" : rest.substr(0, CharLength(rest));
    }
    return NameTypedAs(name.empty() || name[0] == '.' ? '!' + name : name);
}

std::string platform::desktop::FreePath(WPFolder* folder, const std::string& name) {
    const std::string inside = folder->wpQueryRealName() + '\\';
    std::string path = inside + name;
    // If the path is taken, a number is added to the file's real name on the host. It cannot be added to
    // `name`, which may be an alias for the real name. With a number at its end, an alias would no longer
    // stand for anything.
    const std::filesystem::path host = HostPath(path).value_or("");
    for (int number = 2; FileExists(path); number++) {
        const std::string ending = ' ' + std::to_string(number) + host.extension().string();
        const std::string numbered =
            CutUtf8(host.stem(), NAME_MAX - std::min<size_t>(NAME_MAX, ending.size())) + ending;
        path = inside + SplitPath(DrivePath((host.parent_path() / numbered).string())).second;
    }
    return path;
}

bool platform::desktop::Matches(const std::string& pattern, const std::string& name) {
    return !pattern.empty() && MatchesPattern(name, pattern);
}

bool platform::desktop::MatchesAny(const std::string& patterns, const std::string& name) {
    if (patterns.find_first_of(",^") == patterns.npos) return Matches(patterns, name);
    for (const std::string& pattern : SetupString::Entry{"", patterns}.List())
        if (Matches(pattern, name)) return true;
    return false;
}

std::vector<int64_t> platform::desktop::IdentityOfFile(const std::string& path) {
    const std::optional<std::string> host = HostPath(FilePath(path));
    struct statx now;
    if (!host || statx(AT_FDCWD, host->c_str(), AT_SYMLINK_NOFOLLOW, STATX_INO | STATX_BTIME, &now) != 0)
        return {};
    return {now.stx_dev_major, now.stx_dev_minor, int64_t(now.stx_ino), now.stx_btime.tv_sec,
            now.stx_btime.tv_nsec};
}

void platform::desktop::FollowMovedFiles() {
    for (Move* move : std::vector(moves)) {
        const auto target = LookAtIdentity(move->to), source = LookAtIdentity(move->from);
        // If only the case of the name changes, both names can lead to the same file. That does not mean that
        // the move is complete.
        if (target && !target->empty() && source && *source != move->original && *target != *source)
            move->Finish();
    }
}

std::string WPFileSystem::Attribute(const char* name) const {
    if (!seen_) return hasAttributes_ ? AttributeData(FilePath(path_), name) : "";
    const auto data = seen_->attributes.find(name);
    return data == seen_->attributes.end() ? "" : data->second;
}

bool WPFileSystem::SetAttribute(const char* name, uint16_t type, const std::string& data) {
    hasAttributes_ = true;
    if (SetAttributeData(FilePath(path_), name, type, data) != NO_ERROR) return false;
    if (seen_) seen_->attributes[name] = data;
    return true;
}

bool WPFileSystem::SetIconAttribute(const char* name, const std::string& png) {
    return png.size() <= kMaxIcon && SetAttribute(name, EAT_ICON, png);
}

// Sets what is known about this file on a remote drive. If the drive has reported other icons than last time,
// the object creates its icons again. For example, after a new icon was stored, a slow drive can first report
// the old icon, and the new one only later.
void WPFileSystem::SetSeen(const SeenFile* seen) {
    const auto icons = [&] { return std::pair(StoredIcon(), Attribute(kOpenIconAttribute)); };
    const auto before = seen_ ? std::optional(icons()) : std::nullopt;
    seen_ = seen ? std::make_shared<SeenFile>(*seen) : nullptr;
    if (before && seen_ && *before != icons()) ForgetIcon();
    if (seen_) remotePath_ = path_;
}

// Whether files may be stored in this folder. When a remote drive is disconnected, an empty folder can remain
// in its place. Files in it would be hidden as soon as the drive is back.
bool WPFileSystem::MayGetFiles() const {
    if (path_ != remotePath_ || IsOnRemoteDrive(path_)) return true;
    const std::string folder = HostPath(FilePath(path_)).value_or("");
    struct statx status;
    const bool isMounted =
        statx(AT_FDCWD, folder.c_str(), 0, 0, &status) == 0 && status.stx_attributes & STATX_ATTR_MOUNT_ROOT;
    std::error_code error;
    if (isMounted || (!std::filesystem::is_empty(folder, error) && !error)) return true;
    return SetLastError(ERROR_NOT_READY), false;
}

std::string WPFileSystem::wpQueryType() {
    const std::string own = Attribute(kTypeAttribute);
    return own.empty() ? SetupString::Entry{"", somGetClass()->wpclsQueryInstanceType()}.List()[0] : own;
}

bool WPFileSystem::wpSetType(const std::string& type) {
    return SetAttribute(kTypeAttribute, EAT_ASCII, type);
}

bool WPFileSystem::wpSetup(const SetupString& setup) {
    const std::optional<std::string> type = setup.Value("TYPE");
    return WPObject::wpSetup(setup) && (!type || wpSetType(*type));
}

HOBJECT WPFileSystem::wpQueryHandle() {
    if (!IsFreed()) TheWorkplace().handles.Enter(path_);
    return KnownHandle();
}

HOBJECT WPFileSystem::KnownHandle() {
    const uint16_t number = IsFreed() ? 0 : TheWorkplace().handles.Find(path_);
    return number ? MakeHandle(Kind::FileSystem, number) : 0;
}

WPFolder* WPFileSystem::wpQueryFolder() { return FolderNamed(SplitPath(path_).first); }

bool WPFileSystem::Rename(const std::string& path) {
    if (path == path_) return true;
    const std::string old = path_;
    if (HoldsTheDesktop(old)) return false;
    TaskNote note(Task::Move, old, path);
    Move own = {old, path};
    const bool isFolder = dynamic_cast<WPFolder*>(this);
    // Whether the move has failed and the original is at its old path.
    //
    // FollowMovedFiles may have called `own.Finish` nevertheless. It regards a move as complete if there is a
    // copy, and the original is no longer at its old path. But before a folder is deleted, it gets a hidden
    // name and is compared with its copy. During this time, the move seems complete. If the deletion then
    // fails, the folder gets its old name back, and `own.Return` undoes the call of Finish.
    bool isBack = false;
    // Whether a whole folder has been copied to another file system.
    bool isCopied = false;
    const auto move = [&](FileProgress* progress) {
        if (isFolder) progress->onCopied = [&] { isCopied = true, note.NoteEndOfMove(); };
        const APIRET code = MoveFiles(FilePath(old), path, progress);
        isBack = code && !isCopied && HasNumberOf(own.original, IdentityOfFile(old));
        return code;
    };
    moves.push_back(&own);
    const bool isMoved = WorkOnFiles(kTextMoving, this, path, move);
    std::erase(moves, &own);
    if (own.isFinished && isBack) own.Return();
    // If the original could not be deleted completely, only the copy has all files. So the data that is
    // stored about the folder now belongs to the copy.
    if (!isMoved && isCopied) own.Finish();
    if (!isMoved) return false;
    for (Move* other : moves)
        if (IsIn(other->to, old)) other->to.replace(0, old.size(), own.to);
    own.Finish();
    return true;
}

bool WPFileSystem::wpSetTitle(const std::string& title) {
    if (title == title_) return true;
    const std::string folder = SplitPath(path_).first, name = FileNameFor(title);
    if (title.empty() || folder.empty() || !Rename(folder + '\\' + name)) return false;
    const bool isItsName = ShownUtf8(title) == ShownUtf8(name);
    title_ = isItsName ? name : title;
    return SetAttribute(kTitleAttribute, EAT_ASCII, isItsName ? "" : title);
}

WPObject* WPFileSystem::wpCopyObject(WPFolder* folder) {
    const std::string source = path_, name = SplitPath(source).second, wanted = FreePath(folder, name);
    const auto copyFiles = [&](FileProgress* progress) { return CopyFiles(source, wanted, 0, progress); };
    if (source.size() == 2 || !folder->MayGetFiles()) return nullptr;
    const TaskNote note(Task::Copy, source, wanted);
    return WorkOnFiles(kTextCopying, this, wanted, copyFiles) ? SettleCopy(source, ObjectPath(wanted))
                                                              : nullptr;
}

bool WPFileSystem::wpMoveObject(WPFolder* folder) {
    return folder->MayGetFiles() && Rename(folder->wpQueryRealName() + '\\' + SplitPath(path_).second);
}

// Stores the record as an attribute of the file. The record of a drive's root folder is stored in a file in
// that folder instead. But drive Z: is the host's whole file system, whose root folder must not get such a
// file.
bool WPFileSystem::Store(const std::string& record) {
    const std::string bytes = Bytes(record.size(), 4) + record;
    hasAttributes_ = true;
    if (path_.size() == 2 && path_ != "Z:") return ReplaceWholeFile(path_ + kRootFile, bytes) == 0;
    return SetAttribute(kRecordAttribute, EAT_BINARY, bytes);
}

bool WPFileSystem::Erase() {
    if (HoldsTheDesktop(path_)) return false;
    const std::string path = path_;
    const std::vector<WPAbstract*> objects = TheWorkplace().AbstractObjectsIn(path);
    const auto remove = [&](FileProgress* progress) { return DeleteTree(FilePath(path), progress); };
    const TaskNote note(Task::Delete, path, path);
    if (!WorkOnFiles(kTextDeleting, this, path, remove) && FileExists(FilePath(path))) return false;
    if (!FileExists(FilePath(path))) return TheWorkplace().Removed(path), true;
    // Somebody has already created a new file or folder with the same path. So only the objects that were in
    // the deleted folder are removed.
    for (WPAbstract* object : objects) object->wpFree();
    if (!IsFreed()) TheWorkplace().Reread(path);
    return true;
}

std::string WPFileSystem::StoredIcon() { return Attribute(kIconAttribute); }
bool WPFileSystem::StoreIcon(const std::string& png) { return SetIconAttribute(kIconAttribute, png); }

WPObject* WPDataFile::wpQueryAssociatedProgram(const std::string& defaultType) {
    if (WPObject* program = FirstProgram(kTypeAssociations, wpQueryType())) return program;
    const std::string name = SplitPath(wpQueryRealName()).second;
    for (const std::string& filter : TheWorkplace().user.Keys(kFilterAssociations))
        if (WPObject* program =
                MatchesAny(filter, name) ? FirstProgram(kFilterAssociations, filter) : nullptr)
            return program;
    return FirstProgram(kTypeAssociations, defaultType);
}

bool WPDataFile::wpSaveState() {
    const bool saved = WPFileSystem::wpSaveState();
    Record().AddBlock("WPDataFile"); // always last, so that a file that is made again has the same record
    return saved;
}

// A plain file gets the icon of a document if a program is associated with it.
HPOINTER WPDataFile::wpQueryIcon() {
    if (OwnIcon() || somGetClass()->somGetName() != "WPDataFile" || !wpQueryAssociatedProgram())
        return WPFileSystem::wpQueryIcon();
    return ShellIcon(kIconDocument);
}

HWND WPDataFile::wpOpen(uint32_t view) {
    if (view != OPEN_RUNNING) return WPFileSystem::wpOpen(view);
    auto* program = dynamic_cast<Startable*>(wpQueryAssociatedProgram());
    return program && program->Start(wpQueryRealName()) ? HWND_DESKTOP : 0;
}

/*
 * Asks drives about files and folders, and decides how long the caller waits and what it gets
 * without an answer. LookAtFile, LookAtFolder, LookAtIdentity and VolumeOfDrive go through Look,
 * which hands a question to a LastKnown table and takes the waiting time from awaitedDrives.
 * WhenDriveAnswers and WhenFolderIsListed put answers into the same tables from another thread, so
 * that a later look finds them there. An empty optional from DescribeFile or DescribeFolder means
 * that the drive did not answer, which differs from the answer that nothing is there.
 */
#include "platform/desktop/pmwp/workplace/seen_files.h"

#include "platform/attributes/attributes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <utility>

namespace platform::desktop {

namespace {

using Clock = std::chrono::steady_clock;

Clock::time_point lookedAgainAt;
// An empty set differs from no value: with an empty set, Look waits for some seconds, and with no
// value only briefly. There is no lock, so change this only on the thread that calls Look.
std::optional<std::set<std::string>> awaitedDrives = std::set<std::string>(); // no value if nobody waits

// Whether `error` is a drive's answer that the file is missing or cannot be reached. Other errors come from a
// drive that does not answer.
bool SaysMissing(int error) {
    constexpr int kAnswers[] = {ENOENT, ENOTDIR, EACCES, ELOOP, ENAMETOOLONG};
    return std::ranges::count(kAnswers, error);
}

// Returns the attributes that objects use, for all files in a folder: by the name of the attribute, and then
// by the name of the file.
std::map<std::string, std::map<std::string, std::string>> AttributesIn(const std::string& folder) {
    std::map<std::string, std::map<std::string, std::string>> all;
    // One query for the names spares a query for each attribute if no file in the folder has any.
    if (!NamesWithAttributes(folder).empty())
        for (const char* name : kObjectAttributes) all[name] = AttributeDataInFolder(folder, name);
    return all;
}

std::optional<std::shared_ptr<const SeenFile>> DescribeFile(const std::string& anyPath) {
    const std::string host = HostPath(FilePath(anyPath)).value_or("");
    struct stat status;
    // If the path has no host path, `host` is empty and stat fails with ENOENT, so this counts as
    // a missing file and not as a silent drive.
    if (stat(host.c_str(), &status) != 0 && !SaysMissing(errno)) return std::nullopt;
    auto file = std::make_shared<SeenFile>(SeenFile{ObjectPath(anyPath)});
    if (file->path.empty()) return file;
    const std::string path = FilePath(file->path);
    file->kind = KindOfFile(path);
    DescribeStatus(host, file.get());
    const auto [folder, ownName] = SplitPath(file->path);
    // A path without a parent folder cannot be looked up in a list of names, so its attributes are
    // read directly.
    if (folder.empty() || NamesWithAttributes(FilePath(folder)).contains(ownName))
        for (const char* name : kObjectAttributes)
            if (const std::string data = AttributeData(path, name); !data.empty())
                file->attributes[name] = data;
    if (const std::string record = RecordAtTop(file->path); !record.empty())
        file->attributes[kRecordAttribute] = record;
    return file;
}

std::optional<std::shared_ptr<const SeenFolder>> DescribeFolder(const std::string& path) {
    const std::string host = HostPath(FilePath(path)).value_or("");
    struct stat status;
    auto folder = std::make_shared<SeenFolder>();
    folder->isThere = stat(host.c_str(), &status) == 0;
    // errno must be read before any other call can change it.
    if (!folder->isThere && !SaysMissing(errno)) return std::nullopt;
    folder->isReadable = CanReadFolder(FilePath(path));
    // Only a path of two characters, such as "C:", is the root of a drive.
    const std::optional<Volume> volume = path.size() == 2 ? QueryVolume(path[0]) : std::nullopt;
    if (volume) folder->freeBytes = volume->freeBytes;
    // Read once for the whole folder, so that the loop below only searches in maps and does not
    // ask the drive about the attributes of each file.
    const auto attributes = AttributesIn(FilePath(path));
    const std::map<std::string, std::string> drives = DrivesIn(path);
    for (const FolderEntry& entry : FolderEntries(FilePath(path))) {
        SeenFile& file = folder->files.emplace_back(SeenFile{path + '\\' + entry.name, entry.kind});
        // An entry that stands for a drive gets the path of this drive instead of a path inside
        // the folder.
        if (const auto drive = drives.find(entry.name); drive != drives.end()) file.path = drive->second;
        DescribeStatus(HostPath(file.path + '\\').value_or(""), &file);
        for (const auto& [name, all] : attributes)
            if (const auto data = all.find(entry.name); data != all.end())
                file.attributes[name] = data->second;
    }
    return folder;
}

// Returns what is known about `path`, and asks its drive if necessary. The beginning of seen_files.h says how
// long this function waits.
template <class Value>
Value Look(LastKnown<Value>* known, const std::string& path,
           std::optional<Value> (*ask)(const std::string&)) {
    // Copies `path`, because the question can still be running on another thread after Look has
    // stopped waiting.
    const auto askIt = [=] { return ask(path); };
    const bool isAwaited =
        !ShellHasWindows() || (awaitedDrives && awaitedDrives->contains(RemoteDriveOf(FilePath(path))));
    const Patience patience = awaitedDrives ? Patience::Seconds : Patience::Later;
    // Without windows, the present time makes all earlier answers outdated, so the drive is asked
    // each time.
    const Clock::time_point since = ShellHasWindows() ? lookedAgainAt : Clock::now();
    return (isAwaited ? known->Await(FilePath(path), askIt, since)
                      : known->Get(FilePath(path), askIt, since, patience))
        .value_or(Value());
}

// The table is never destroyed, so a thread that still waits for a drive when the program ends can
// use it.
LastKnown<std::shared_ptr<const SeenFile>>& KnownFiles() {
    static auto& known = *new LastKnown<std::shared_ptr<const SeenFile>>;
    return known;
}
LastKnown<std::shared_ptr<const SeenFolder>>& KnownFolders() {
    static auto& known = *new LastKnown<std::shared_ptr<const SeenFolder>>;
    return known;
}

} // namespace

// If stat fails, the fields keep their values, so a new SeenFile then has neither size nor date.
void DescribeStatus(const std::string& hostPath, SeenFile* file) {
    struct stat status;
    if (stat(hostPath.c_str(), &status) != 0) return;
    if (!S_ISDIR(status.st_mode)) file->size = status.st_size;
    file->changed = status.st_mtime;
}

// Only moves the time limit. The old answers stay, and are used if the drive does not answer in
// time.
void LookAgain() { lookedAgainAt = Clock::now(); }

bool IsOnRemoteDrive(const std::string& path) { return !RemoteDriveOf(FilePath(path)).empty(); }

std::shared_ptr<const SeenFile> LookAtFile(const std::string& path) {
    return Look(&KnownFiles(), path, DescribeFile);
}

std::shared_ptr<const SeenFolder> LookAtFolder(const std::string& path) {
    return Look(&KnownFolders(), path, DescribeFolder);
}

std::optional<FolderState> StateOfFolder(const std::string& path) {
    if (IsOnRemoteDrive(path)) {
        const std::shared_ptr<const SeenFolder> seen = LookAtFolder(path);
        if (!seen) return std::nullopt;
        return FolderState{seen->isThere, seen->isReadable, seen->freeBytes};
    }
    const std::optional<Volume> volume = path.size() == 2 ? QueryVolume(path[0]) : std::nullopt;
    return FolderState{FileExists(FilePath(path)), CanReadFolder(FilePath(path)),
                       volume ? std::optional(volume->freeBytes) : std::nullopt};
}

std::optional<std::vector<int64_t>> LookAtIdentity(const std::string& path) {
    using Identity = std::optional<std::vector<int64_t>>;
    static auto& known = *new LastKnown<Identity>;
    const auto ask = [](const std::string& file) { return std::optional<Identity>(IdentityOfFile(file)); };
    // The outer optional made by `ask` always has a value, so even an empty identity is remembered
    // as an answer. The caller gets nothing both in this case and if there was no answer. The type
    // is given explicitly because it cannot be deduced from a lambda.
    return Look<Identity>(&known, path, ask);
}

std::optional<std::string> LookAtContents(const std::string& path, size_t most) {
    static auto& known = *new LastKnown<std::string>;
    // Does not go through Look, so Awaiting objects have no influence on the waiting time here.
    return known.Get(
        path, [=] { return std::optional(ReadWholeFile(path, most)); }, lookedAgainAt);
}

std::optional<Volume> VolumeOfDrive(char letter) {
    static auto& known = *new LastKnown<std::optional<Volume>>;
    const auto ask = [](const std::string& path) {
        return std::optional<std::optional<Volume>>(QueryVolume(path[0]));
    };
    return Look<std::optional<Volume>>(&known, {letter, ':'}, ask);
}

// Asks the drive for its free space to find out whether it answers, because the host never answers this
// question from its cache. Then asks for the properties of the file, such as its size and date, because the
// caller will need them next.
bool WhenDriveAnswers(const std::string& path, std::function<void()> answered, Patience patience) {
    const std::string drive = RemoteDriveOf(FilePath(path));
    // The time is taken now and not when the thread starts, so an answer that arrives in between
    // is still new enough.
    const auto ask = [=, now = Clock::now()] {
        struct statfs space;
        // The result does not matter, because an error also shows that the call has come back.
        [[maybe_unused]] const int result = statfs(drive.c_str(), &space);
        KnownFiles().Await(
            FilePath(path), [=] { return DescribeFile(path); }, now);
        answered();
    };
    // For a drive of this machine, `&&` skips AskDrive. Otherwise the comma discards its result
    // and returns true, even if the drive has not answered yet.
    return !drive.empty() && (AskDrive(FilePath(path), ask, patience), true);
}

bool WhenFolderIsListed(const std::string& path, std::function<void()> listed) {
    const auto ask = [=, now = Clock::now()] {
        KnownFolders().Await(
            FilePath(path), [=] { return DescribeFolder(path); }, now);
        listed();
    };
    return IsOnRemoteDrive(path) && (AskDrive(FilePath(path), ask, Patience::Later), true);
}

bool AnswersSoon(const std::string& path) {
    // Shared with the other thread, which may set it long after this function has returned. A
    // local variable would be gone by then.
    const auto hasAnswered = std::make_shared<std::atomic<bool>>(false);
    const auto answered = [=] { *hasAnswered = true; };
    return !WhenDriveAnswers(path, answered, Patience::Seconds) || *hasAnswered;
}

// Adds to the drives of earlier objects. If an outer object waits for one drive and this one names
// another, both are awaited until this object ends, and then only the first.
Awaiting::Awaiting(const std::vector<std::string>& paths) : before_(awaitedDrives) {
    if (!awaitedDrives) awaitedDrives.emplace();
    for (const std::string& path : paths) awaitedDrives->insert(RemoteDriveOf(FilePath(path)));
}
Awaiting::Awaiting() : before_(std::exchange(awaitedDrives, std::nullopt)) {}
// Puts back the state from before the constructor, so the objects must end in the reverse order of
// their creation, as local variables do.
Awaiting::~Awaiting() { awaitedDrives = before_; }

} // namespace platform::desktop

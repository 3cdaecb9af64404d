// The functions that programs call to read and write profiles.
#include "platform/profile/profile.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/last_error.h"
#include "platform/profile/change_count.h"
#include "platform/profile/changes.h"
#include "platform/profile/current_pair.h"
#include "platform/profile/damage.h"
#include "platform/profile/profile_file.h"

#include <charconv>
#include <cstring>
#include <map>
#include <memory>

using platform::IniFile;
using platform::ProfileFile;

namespace {

using FilePtr = std::shared_ptr<ProfileFile>;

// Guards `opened`, `lastHandle` and the CurrentPair in FileOf. It is released before a caller
// reads or writes the file that was looked up, so that access does not hold up other handles.
std::mutex tableLock;
std::map<HINI, FilePtr> opened;
HINI lastHandle = 0;

std::string BootDrivePath(const char* name) { return platform::BootDrive() + std::string(":\\OS2\\") + name; }

// The paths of the current user and system profile are stored in a third profile.
constexpr char kPairFile[] = "CURRENT.INI", kPair[] = "Profiles", kUserKey[] = "User",
               kSystemKey[] = "System";

// Counts the switches of the pair for all processes. A ProfileFile counts its changes under its
// host path, but this count has the bare name of the file, so SwitchProfiles must increment it
// itself. If the result is null, Update reads the pair on each call.
std::atomic<uint32_t>* SwitchCount() {
    static std::atomic<uint32_t>* const count = platform::ChangeCount(kPairFile);
    return count;
}

PRFPROFILE StandardPair() { return {BootDrivePath("OS2.INI"), BootDrivePath("OS2SYS.INI")}; }

// Reads the pair from the disk. If one of the two names is missing, or the file cannot be read,
// the standard pair remains, so a stored name is never combined with a standard one.
PRFPROFILE NamedPair() {
    PRFPROFILE pair = StandardPair();
    ProfileFile(BootDrivePath(kPairFile)).Read([&](const IniFile& contents) {
        const std::string *user = contents.Find(kPair, kUserKey), *system = contents.Find(kPair, kSystemKey);
        if (user && system) pair = {*user, *system};
        return 0;
    });
    return pair;
}

// Returns the files that were selected as the user and system profile. If one of them was deleted, returns
// the standard files, because the user would otherwise get an empty desktop.
PRFPROFILE StoredPair() {
    const PRFPROFILE pair = NamedPair(), standard = StandardPair();
    const bool isThere = platform::FileExists(pair.userName) && platform::FileExists(pair.systemName);
    return pair == standard || isThere ? pair : standard;
}

// The files behind the predefined handles. They are replaced only if the names change, because a
// new ProfileFile would have to load its contents again.
struct CurrentPair {
    PRFPROFILE names;
    FilePtr user, system;
    uint32_t seen = 0;

    void Update() {
        if (user && SwitchCount() && *SwitchCount() == seen) return;
        // The count must be read before the pair. If the pair is switched in between, the next
        // call finds a different count and reads again. In the opposite order, the old pair would
        // be kept with the new count.
        if (SwitchCount()) seen = *SwitchCount();
        const PRFPROFILE stored = StoredPair();
        if (stored == names) return;
        names = stored;
        user = std::make_shared<ProfileFile>(names.userName);
        system = std::make_shared<ProfileFile>(names.systemName);
    }
};

// Returns null for an unknown handle. The caller shares ownership, so the file stays valid if
// another thread closes the handle or the pair is switched. For HINI_PROFILE, this is only the
// user profile; Query adds the system profile.
FilePtr FileOf(HINI profile) {
    static CurrentPair& pair = *new CurrentPair; // threads may still read while the process ends
    std::lock_guard lock(tableLock);
    if (profile == HINI_PROFILE || profile == HINI_USERPROFILE || profile == HINI_SYSTEMPROFILE) {
        pair.Update();
        return profile == HINI_SYSTEMPROFILE ? pair.system : pair.user;
    }
    const auto found = opened.find(profile);
    return found == opened.end() ? nullptr : found->second;
}

// Success leaves the last error as it was.
bool Succeeded(uint32_t error) {
    if (error) platform::SetLastError(error);
    return error == 0;
}

// The names "AB" and "C" add 5 bytes. Query adds the zero byte that ends the list.
template <class Items> void AppendNames(const Items& items, std::string* names) {
    for (const auto& item : items) names->append(item.name).push_back('\0');
}

// Names are appended, so that Query can collect them from two profiles, but a single value
// replaces what was there. Without `application`, `key` is ignored.
uint32_t ReadValue(const IniFile& contents, const char* application, const char* key, std::string* value) {
    if (!application) {
        AppendNames(contents.Applications(), value);
        return 0;
    }
    if (key) {
        const std::string* found = contents.Find(application, key);
        if (!found) return PRFERR_NOT_FOUND;
        *value = *found;
        return 0;
    }
    const IniFile::Application* found = contents.Find(application);
    if (!found) return PRFERR_NOT_FOUND;
    AppendNames(found->keys, value);
    return 0;
}

// Reads a value. Without `key` or `application`, the value is a list of zero-terminated names, followed by an
// additional zero byte. HINI_PROFILE stands for both the user profile and the system profile. The value then
// comes from the user profile, or else from the system profile. But a list of applications includes those of
// both profiles.
uint32_t Query(HINI profile, const char* application, const char* key, std::string* value) {
    const FilePtr file = FileOf(profile);
    if (!file) return PRFERR_INVALID_HANDLE;
    auto read = [&](const IniFile& contents) { return ReadValue(contents, application, key, value); };
    uint32_t error = file->Read(read);
    // Any error in the user profile leads to the system profile, not only a missing key. A list of
    // applications is continued in the same `value`, which is why its final zero byte follows only
    // after this line.
    if (profile == HINI_PROFILE && (error || !application)) error = FileOf(HINI_SYSTEMPROFILE)->Read(read);
    if (!error && !key) value->push_back('\0');
    return error;
}

} // namespace

bool PrfQueryProfile(PRFPROFILE* pair) {
    *pair = StoredPair();
    return true;
}

bool platform::SwitchProfiles(const PRFPROFILE& pair) {
    // The comparison is with the stored names, not with StoredPair. If the selected files were
    // deleted, StoredPair returns the standard pair, and a switch to that pair would not be
    // stored.
    if (pair == NamedPair()) return true;
    const uint32_t error = ProfileFile(BootDrivePath(kPairFile)).Write([&](IniFile& contents) {
        contents.Set(kPair, kUserKey, pair.userName);
        contents.Set(kPair, kSystemKey, pair.systemName);
        return true;
    });
    // This must follow the write. Otherwise, another process could see the new count, read the old
    // pair and keep it.
    if (SwitchCount()) ++*SwitchCount();
    return Succeeded(error);
}

HINI PrfOpenProfile(const char* path) {
    if (!path || !*path) return Succeeded(PRFERR_CANNOT_READ), 0;
    // The file is opened before the table is locked, because this can take long.
    auto file = std::make_shared<ProfileFile>(platform::FullPath(path));
    if (!Succeeded(file->Open())) return 0;
    std::lock_guard lock(tableLock);
    // Handles count up from 1, so they differ from 0, which means failure, and from the negative
    // predefined handles.
    opened[++lastHandle] = std::move(file);
    return lastHandle;
}

// The predefined handles are not in the table, so closing them fails.
bool PrfCloseProfile(HINI profile) {
    std::lock_guard lock(tableLock);
    return Succeeded(opened.erase(profile) ? PRFERR_NONE : PRFERR_INVALID_HANDLE);
}

bool PrfQueryProfileSize(HINI profile, const char* application, const char* key, uint32_t* size) {
    std::string value;
    const uint32_t error = Query(profile, application, key, &value);
    *size = error ? 0 : uint32_t(value.size());
    return Succeeded(error);
}

bool PrfQueryProfileData(HINI profile, const char* application, const char* key, void* buffer,
                         uint32_t* size) {
    std::string value;
    uint32_t error = Query(profile, application, key, &value);
    // In this case `size` keeps the size of the buffer. PrfQueryProfileSize tells how much is
    // needed.
    if (!error && value.size() > *size) error = PRFERR_BUFFER_TOO_SMALL;
    if (!error) {
        if (!value.empty()) memcpy(buffer, value.data(), value.size());
        *size = uint32_t(value.size());
    }
    return Succeeded(error);
}

uint32_t PrfQueryProfileString(HINI profile, const char* application, const char* key, const char* missing,
                               char* buffer, uint32_t size) {
    if (size == 0) return 0;
    std::string value;
    if (Query(profile, application, key, &value)) value = missing ? missing : "";
    // A text ends at its first zero byte, which PrfWriteProfileString stores with it: "46" is
    // stored as 3 bytes, is cut to 2 here, and the result is 3. Lists have zero bytes between the
    // names and must not be cut.
    if (key) value.resize(strlen(value.c_str()));
    const size_t length = std::min(value.size(), size_t(size - 1));
    memcpy(buffer, value.data(), length);
    buffer[length] = '\0';
    return uint32_t(length + 1);
}

int32_t PrfQueryProfileInt(HINI profile, const char* application, const char* key, int32_t missing) {
    std::string value;
    if (Query(profile, application, key, &value)) return missing;
    const char* first = value.c_str();
    while (*first == ' ') first++;
    int32_t number = 0;
    // Characters after the number are ignored, so "12 pt" gives 12. Texts such as "abc" or "+5"
    // and numbers beyond 32 bits give `missing`.
    return std::from_chars(first, value.data() + value.size(), number).ec == std::errc() ? number : missing;
}

// Returns the file to which a handle can write. Returns null for the handle 0, which is the value of
// HINI_PROFILE, but also the result of a failed PrfOpenProfile. Otherwise, settings could end up in the wrong
// profile.
static FilePtr WritableFileOf(HINI profile) { return profile ? FileOf(profile) : nullptr; }

bool PrfWriteProfileData(HINI profile, const char* application, const char* key, const void* data,
                         uint32_t size) {
    if (key) {
        // One byte more than the limit is enough for IsTooLong to refuse the value, so no more
        // than that is copied.
        PrfEntry entry = {key};
        if (data)
            entry.value.emplace(static_cast<const char*>(data),
                                std::min<size_t>(size, IniFile::kMaxValue + 1));
        return PrfWriteProfileEntries(profile, application, {&entry, 1});
    }
    const FilePtr file = WritableFileOf(profile);
    if (!file || !application) return Succeeded(PRFERR_INVALID_HANDLE);
    return Succeeded(file->Write([&](IniFile& contents) { return contents.Remove(application); }));
}

bool PrfWriteProfileEntries(HINI profile, const char* application, std::span<const PrfEntry> entries) {
    if (!application) return Succeeded(PRFERR_INVALID_HANDLE);
    std::vector<PrfChange> changes;
    for (const PrfEntry& entry : entries) changes.push_back({application, entry});
    return PrfWriteProfileChanges(profile, changes);
}

static bool IsTooLong(std::string_view application, const PrfEntry& entry) {
    return std::max(application.size(), entry.key.size()) > IniFile::kMaxName ||
           (entry.value && entry.value->size() > IniFile::kMaxValue);
}

// The result decides whether Write stores anything.
static bool Apply(IniFile& contents, std::string_view application, const PrfEntry& entry) {
    return entry.value ? contents.Set(application, entry.key, *entry.value)
                       : contents.Remove(application, entry.key);
}

bool PrfWriteProfileChanges(HINI profile, std::span<const PrfChange> changes, PrfSync sync) {
    const FilePtr file = WritableFileOf(profile);
    if (!file) return Succeeded(PRFERR_INVALID_HANDLE);
    // All changes are checked before the first is applied, so one that is too long prevents all of
    // them.
    for (const auto& [application, entry] : changes)
        if (IsTooLong(application, entry)) return Succeeded(PRFERR_TOO_LONG);
    return Succeeded(file->Write(
        [&](IniFile& contents) {
            bool changed = false;
            // The operator |= has no short circuit, so the changes after the first effective one
            // are applied, too.
            for (const auto& [application, entry] : changes) changed |= Apply(contents, application, entry);
            return changed;
        },
        sync));
}

// An unknown handle gives 0. The numbers are shared by all profiles of the process, so they can
// grow by more than one between two calls.
uint64_t PrfQueryForeignChanges(HINI profile) {
    const FilePtr file = FileOf(profile);
    return file ? file->ForeignChanges() : 0;
}

// `decide` runs while the file is locked and its contents are up to date, so no other process that
// uses these functions can write between reading and writing. Others wait meanwhile, but give up
// after about ten seconds, so `decide` should be quick.
bool PrfUpdateProfile(HINI profile, const char* application,
                      const std::function<std::vector<PrfEntry>(const PrfValues& stored)>& decide) {
    const FilePtr file = WritableFileOf(profile);
    if (!file || !application) return Succeeded(PRFERR_INVALID_HANDLE);
    bool isTooLong = false;
    const uint32_t error = file->Write([&](IniFile& contents) {
        const std::vector<PrfEntry> entries = decide([&](const std::string& key) {
            const std::string* value = contents.Find(application, key);
            return value ? std::optional(*value) : std::nullopt;
        });
        // One entry that is too long prevents all of them. Write then has nothing to store and
        // reports success, so the error is kept in `isTooLong`.
        for (const PrfEntry& entry : entries) isTooLong |= IsTooLong(application, entry);
        bool changed = false;
        for (const PrfEntry& entry : entries) changed |= !isTooLong && Apply(contents, application, entry);
        return changed;
    });
    return Succeeded(isTooLong ? uint32_t(PRFERR_TOO_LONG) : error);
}

bool PrfSyncProfile(HINI profile) {
    const FilePtr file = WritableFileOf(profile);
    return Succeeded(file ? file->Sync() : PRFERR_INVALID_HANDLE);
}

// The zero byte is stored as well, so an empty text takes one byte and differs from null, which
// removes the key.
bool PrfWriteProfileString(HINI profile, const char* application, const char* key, const char* text) {
    return PrfWriteProfileData(profile, application, key, text, text ? uint32_t(strlen(text) + 1) : 0);
}

// The 0 remains if the handle is unknown or the file cannot be read, so an empty result comes only
// from contents that were read.
std::optional<size_t> platform::FirstDamage(HINI profile) {
    std::optional<size_t> damage = 0;
    if (const FilePtr file = FileOf(profile))
        file->Read([&](const IniFile& contents) { return damage = contents.Damage(), 0; });
    return damage;
}

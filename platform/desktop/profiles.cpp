/*
 * Keeps the desktop's entries in the profiles, with pending changes laid over what is stored.
 * Reads look in the pending changes first and then in the profile, and an empty string stands for
 * a missing entry. Commit passes the pending changes on in one call and forgets them. With
 * PRF_SYNC_LATER it leaves the disk to a detached thread, and a flag and a mutex shared by the
 * whole process keep such syncs from piling up. Handles are derived from the stored list of base
 * classes, so their upper half depends on that list and not on the enum alone.
 */
#include "platform/desktop/profiles.h"

#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>

namespace platform::desktop {

namespace {

constexpr char kClassList[] = "ClassList", kScreenSize[] = "ScreenSize";
// Indexed by the value of Kind, so both must have the same order.
constexpr const char* kKindNames[] = {"WPTransient", "WPAbstract", "WPFileSystem"};

// A null key asks for the names of the application's keys instead of a value. Keys relies on this.
std::string ReadValue(HINI profile, const char* application, const char* key) {
    // If another process makes the value longer between the two calls, the second call fails, and both are
    // repeated.
    for (uint32_t size = 0; PrfQueryProfileSize(profile, application, key, &size);) {
        std::string value(size, '\0');
        // The call sets size to what it has really copied, which can be less than announced if the
        // value has become shorter meanwhile.
        if (PrfQueryProfileData(profile, application, key, value.data(), &size)) return value.substr(0, size);
    }
    return "";
}

std::atomic<bool> syncIsDue = false;
std::mutex syncTurn;

void SyncSoon() {
    // Commits made during this second start no thread of their own, because syncIsDue is still
    // set.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    std::lock_guard lock(syncTurn);
    // Cleared before the sync. A commit that comes while the sync is running then starts another
    // thread. If the flag were cleared afterwards, the changes of that commit could stay unsynced.
    syncIsDue = false;
    SyncProfiles();
}

} // namespace

std::string Profile::Read(const std::string& application, const std::string& key) const {
    const auto changed = changes_.find({application, key});
    return changed != changes_.end() ? changed->second
                                     : ReadValue(profile_, application.c_str(), key.c_str());
}

std::vector<std::string> Profile::Keys(const std::string& application) const {
    std::vector<std::string> keys = Texts(ReadValue(profile_, application.c_str(), nullptr));
    // The empty key sorts before all other keys of the application, so this is the first of its
    // pending changes.
    auto change = changes_.lower_bound({application, ""});
    if (change == changes_.end() || change->first.first != application) return keys;
    std::erase_if(keys, [&](const std::string& key) {
        const auto changed = changes_.find({application, key});
        return changed != changes_.end() && changed->second.empty();
    });
    for (; change != changes_.end() && change->first.first == application; ++change) {
        const auto& [place, value] = *change;
        uint32_t size;
        // A pending key that the profile already has is in the list from ReadValue, and adding it
        // here would list it twice.
        if (!value.empty() &&
            !PrfQueryProfileSize(profile_, application.c_str(), place.second.c_str(), &size))
            keys.push_back(place.second);
    }
    return keys;
}

void Profile::Write(const std::string& application, const std::string& key, std::string value) {
    // The comparison is with the pending value, if there is one. If the profile has "a", writing
    // "b" and then "a" leaves a pending "a", and HasChanges stays true.
    if (value != Read(application, key)) changes_[{application, key}] = std::move(value);
}

bool Profile::Commit() {
    std::vector<PrfChange> all;
    for (auto& [place, value] : changes_)
        all.push_back(
            {place.first, {place.second, value.empty() ? std::nullopt : std::optional(std::move(value))}});
    changes_.clear();
    if (all.empty()) return true;
    if (sync_ == PRF_SYNC_NOW) SyncAttributes(); // SyncProfiles explains why this comes first
    const bool written = PrfWriteProfileChanges(profile_, all, sync_);
    // The exchange returns the old value, so only the commit that sets the flag starts a thread.
    if (sync_ == PRF_SYNC_LATER && !syncIsDue.exchange(true)) std::thread(SyncSoon).detach();
    return written;
}

// Syncs the attributes before the profiles. While a folder is being renamed, for example, the profiles
// contain a note by which the next shell can give the folder its attributes back
// (pmwp/workplace/file_tasks.h). The note is deleted after the renaming. If its deletion were on the disk
// before the new attributes, a power failure would lose the attributes.
void SyncProfiles() {
    SyncAttributes();
    for (HINI profile : {HINI_SYSTEMPROFILE, HINI_USERPROFILE}) PrfSyncProfile(profile);
}

void SyncProfilesForGood() {
    // Never unlocked. A sync that is running finishes first, and a thread that wakes up later
    // waits here until the process ends.
    syncTurn.lock();
    SyncProfiles();
}

HOBJECT MakeHandle(Kind kind, uint16_t number) {
    const std::vector<std::string> names = Texts(ReadValue(HINI_USERPROFILE, kBaseClasses, kClassList));
    const auto found =
        std::ranges::find_if(names, [&](auto& name) { return SameWord(name, kKindNames[int(kind)]); });
    // A class that is missing from the list gets its place from the enum. For example, position 2
    // and the number 0x12 give (2 + 1) << 16 | 0x12 = 0x30012.
    const uint32_t place = found == names.end() ? uint32_t(kind) : uint32_t(found - names.begin());
    return (place + 1) << 16 | number;
}

void EnterBaseClasses(Profile* user) {
    if (!user->Read(kBaseClasses, kClassList).empty()) return;
    std::string list;
    for (const char* name : kKindNames) list += Terminated(name);
    user->Write(kBaseClasses, kClassList, Terminated(list));
}

ScreenExtent StoredScreenSize(const Profile& user) {
    const std::string bytes = user.Read(kBaseClasses, kScreenSize);
    ByteReader reader(bytes);
    // The elements of a braced list are evaluated from left to right, so the width is read first,
    // as StoreScreenSize writes it.
    const ScreenExtent size = {int32_t(reader.Number(2)), int32_t(reader.Number(2))};
    return size.width && size.height ? size : ScreenExtent();
}

void StoreScreenSize(Profile* user, ScreenExtent size) {
    user->Write(kBaseClasses, kScreenSize, Bytes(size.width, 2) + Bytes(size.height, 2));
}

std::string HexKey(uint32_t number) {
    // Room for the eight digits of the largest number and the final zero. There are no leading
    // zeros: 0x2A becomes "2A".
    char text[9];
    snprintf(text, sizeof text, "%X", number);
    return text;
}

} // namespace platform::desktop

// All watches of the process share one inotify descriptor and one thread. inotify returns the same number for
// a file or folder each time it is added. It does not report that a parent folder was moved or deleted, so
// all parent folders are watched, too.
#include "platform/control/files/file_watch.h"

#include "platform/control/files/drives.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <linux/magic.h>
#include <map>
#include <mutex>
#include <string_view>
#include <sys/inotify.h>
#include <sys/vfs.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

constexpr uint32_t kGone = IN_DELETE_SELF | IN_MOVE_SELF | IN_UNMOUNT;
constexpr uint32_t kFolderChanges = IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | kGone;
constexpr uint32_t kFileChanges = IN_MODIFY | IN_ATTRIB | IN_CLOSE_WRITE;
constexpr uint32_t kReplaced = IN_CREATE | IN_MOVED_TO | kGone; // events in the folder of a watched file
constexpr std::chrono::milliseconds kGatheringTime(100);

// Whether the host notices all changes in a folder. On file systems that are not in this list, other machines
// may change files unnoticed.
bool IsLocal(const std::filesystem::path& folder) {
    constexpr uint32_t kZfs = 0x2FC12FC1, kNtfs = 0x7366746E;
    constexpr uint32_t kLocal[] = {EXT4_SUPER_MAGIC,  XFS_SUPER_MAGIC,   BTRFS_SUPER_MAGIC,     kZfs,
                                   F2FS_SUPER_MAGIC,  TMPFS_MAGIC,       OVERLAYFS_SUPER_MAGIC, kNtfs,
                                   MSDOS_SUPER_MAGIC, EXFAT_SUPER_MAGIC, ECRYPTFS_SUPER_MAGIC};
    struct statfs fileSystem;
    return statfs(folder.c_str(), &fileSystem) == 0 &&
           std::ranges::find(kLocal, uint32_t(fileSystem.f_type)) != std::end(kLocal);
}

// Whether the path of a file contains symbolic links. inotify does not notice that a link itself changes.
bool HasLinks(const std::filesystem::path& file) {
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::canonical(file.parent_path(), error);
    return error || folder != file.parent_path().lexically_normal() ||
           std::filesystem::is_symlink(file, error);
}

} // namespace

struct FileNotices {
    struct Interest {
        FileWatch* watch;
        uint32_t events;
        std::string name; // the only relevant file in this folder; empty for all files
        int round;
    };

    const int descriptor = inotify_init1(IN_CLOEXEC);
    std::mutex mutex;
    std::map<int, std::vector<Interest>> interests; // by inotify's number of the file or folder
    std::chrono::steady_clock::time_point lastEnd;  // when inotify last stopped watching something

    int NumberOf(const std::filesystem::path& path, uint32_t events) const {
        return inotify_add_watch(descriptor, path.c_str(), events | IN_MASK_ADD);
    }

    // Adds a file or folder to a watch. The caller must hold the mutex.
    bool Add(FileWatch* watch, const std::filesystem::path& path, uint32_t events,
             const std::string& name = "") {
        return Enter(watch, NumberOf(path, events), events, name);
    }
    bool Enter(FileWatch* watch, int number, uint32_t events, const std::string& name = "") {
        if (number < 0) return false;
        std::vector<Interest>& all = interests[number];
        const auto known = std::ranges::find_if(all, [&](const Interest& interest) {
            return interest.watch == watch && interest.events == events && interest.name == name;
        });
        if (known == all.end())
            all.push_back({watch, events, name, watch->round_});
        else
            known->round = watch->round_;
        return true;
    }

    bool AddFoldersAbove(FileWatch* watch, std::filesystem::path path) {
        bool areAdded = true;
        while (path.has_relative_path()) areAdded &= Add(watch, path = path.parent_path(), kGone);
        return areAdded;
    }

    static bool Concerns(const Interest& interest, const inotify_event& event) {
        const std::string_view name = event.len ? event.name : "";
        return event.mask & interest.events &&
               (name.empty() || (interest.name.empty() ? name[0] != '.' : name == interest.name));
    }

    void Tell(const char* events, const char* end) {
        std::map<FileWatch*, FileWatch::Changed> told;
        {
            std::lock_guard lock(mutex);
            for (const inotify_event* event; events < end; events += sizeof *event + event->len) {
                event = reinterpret_cast<const inotify_event*>(events);
                if (event->mask & IN_IGNORED) lastEnd = std::chrono::steady_clock::now();
                for (const auto& [number, all] : interests)
                    for (const Interest& interest : all)
                        if (event->mask & IN_Q_OVERFLOW ||
                            (number == event->wd && Concerns(interest, *event)))
                            told.emplace(interest.watch, interest.watch->changed_);
            }
        }
        for (const auto& [watch, changed] : told) changed();
    }

    void Listen() {
        alignas(inotify_event) char events[0x10000];
        for (ssize_t size; (size = read(descriptor, events, sizeof events)) > 0 || errno == EINTR;) {
            Tell(events, events + std::max<ssize_t>(size, 0));
            std::this_thread::sleep_for(kGatheringTime);
        }
    }
};

// The object that all watches share. It is never destroyed, because its thread runs until the process ends.
static FileNotices& TheNotices() {
    static FileNotices* notices = [] {
        auto* made = new FileNotices;
        std::thread(&FileNotices::Listen, made).detach();
        return made;
    }();
    return *notices;
}

// Watches a folder on a remote drive and all its parent folders, and returns their inotify numbers. This
// blocks until the drive answers.
static std::vector<int> WatchRemoteFolder(const std::string& folder) {
    std::filesystem::path path = HostPath(folder).value_or("");
    std::vector<int> numbers = {TheNotices().NumberOf(path, kFolderChanges)};
    while (path.has_relative_path())
        numbers.push_back(TheNotices().NumberOf(path = path.parent_path(), kGone));
    return numbers;
}

void FileWatch::AddFolder(const std::string& folder) {
    FileNotices& notices = TheNotices();
    if (!RemoteDriveOf(folder).empty()) {
        std::unique_lock lock(notices.mutex);
        const auto since = notices.lastEnd;
        lock.unlock();
        const auto watch = [=] { return WatchRemoteFolder(folder); };
        const std::vector<int> numbers =
            remoteFolders_.Get(folder, watch, since).value_or(std::vector<int>());
        lock.lock();
        for (int number : numbers) notices.Enter(this, number, number == numbers[0] ? kFolderChanges : kGone);
        return;
    }
    const std::filesystem::path path = HostPath(folder).value_or("");
    std::lock_guard lock(notices.mutex);
    notices.Add(this, path, kFolderChanges);
    notices.AddFoldersAbove(this, path);
}

bool FileWatch::AddFile(const std::string& file) {
    if (!RemoteDriveOf(file).empty()) return false;
    const std::filesystem::path path = HostPath(file).value_or("");
    if (HasLinks(path) || !IsLocal(path.parent_path())) return false;
    FileNotices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    const bool isWatched = notices.Add(this, path, kFileChanges) || errno == ENOENT;
    return isWatched && notices.Add(this, path.parent_path(), kReplaced, path.filename()) &&
           notices.AddFoldersAbove(this, path.parent_path());
}

void FileWatch::DropOthers() {
    FileNotices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    for (auto at = notices.interests.begin(); at != notices.interests.end();) {
        auto& [number, all] = *at;
        std::erase_if(all, [&](const FileNotices::Interest& interest) {
            return interest.watch == this && interest.round != round_;
        });
        if (all.empty()) {
            inotify_rm_watch(notices.descriptor, number);
            notices.lastEnd = std::chrono::steady_clock::now();
        }
        at = all.empty() ? notices.interests.erase(at) : std::next(at);
    }
    round_++;
}

} // namespace platform

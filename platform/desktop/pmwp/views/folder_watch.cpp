// One thread waits for the host's notices of all folders. The host gives a folder one number, however many
// windows show it. It does not say when a folder above is moved or deleted, as that of a drive can be, so
// those are watched, too.
#include "platform/desktop/pmwp/views/folder_watch.h"

#include "platform/control/files/drives.h"
#include "platform/windows/queue.h"

#include <filesystem>
#include <mutex>
#include <sys/inotify.h>
#include <thread>
#include <unistd.h>

namespace platform::desktop {

namespace {

constexpr uint32_t kChanges =
    IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_DELETE_SELF | IN_MOVE_SELF;
constexpr uint32_t kGone = IN_DELETE_SELF | IN_MOVE_SELF, kHasGone = kGone | IN_UNMOUNT;
constexpr std::chrono::milliseconds kGatheringTime(100);

struct Notices {
    const int descriptor = inotify_init1(IN_CLOEXEC);
    std::mutex mutex;
    struct Watchers {
        std::set<HWND> shown, above; // windows that show the folder, or one inside it
    };
    std::map<int, Watchers> folders; // by the number of the watch

    void Tell(const char* events, const char* end) {
        std::lock_guard lock(mutex);
        std::set<HWND> told;
        for (const inotify_event* event; events < end; events += sizeof *event + event->len) {
            event = reinterpret_cast<const inotify_event*>(events);
            if (event->len && event->name[0] == '.') continue; // hidden
            for (const auto& [watch, watchers] : folders) {
                if (watch != event->wd && !(event->mask & IN_Q_OVERFLOW)) continue;
                told.insert(watchers.shown.begin(), watchers.shown.end());
                if (event->mask & kHasGone) told.insert(watchers.above.begin(), watchers.above.end());
            }
        }
        for (HWND window : told) WinPostMsg(window, kMessageFilesChanged, 0, 0);
    }

    void Listen() {
        alignas(inotify_event) char events[0x10000];
        for (ssize_t size; (size = read(descriptor, events, sizeof events)) > 0 || errno == EINTR;) {
            Tell(events, events + std::max<ssize_t>(size, 0));
            std::this_thread::sleep_for(kGatheringTime);
        }
    }
};

// Never destroyed, like its thread.
Notices& TheNotices() {
    static Notices* notices = [] {
        auto* made = new Notices;
        std::thread(&Notices::Listen, made).detach();
        return made;
    }();
    return *notices;
}

} // namespace

void FolderWatch::Add(const std::string& folder) {
    Notices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    std::filesystem::path path = HostPath(folder).value_or("");
    const auto watch = [&](uint32_t changes) {
        return inotify_add_watch(notices.descriptor, path.c_str(), changes | IN_MASK_ADD);
    };
    if (const int number = watch(kChanges); number >= 0)
        notices.folders[number].shown.insert(window_), shown_.insert(number);
    while (path.has_relative_path()) {
        path = path.parent_path();
        if (const int number = watch(kGone); number >= 0)
            notices.folders[number].above.insert(window_), above_.insert(number);
    }
}

void FolderWatch::DropOthers() {
    Notices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    for (auto at = notices.folders.begin(); at != notices.folders.end();) {
        auto& [watch, watchers] = *at;
        if (!shown_.contains(watch)) watchers.shown.erase(window_);
        if (!above_.contains(watch)) watchers.above.erase(window_);
        const bool isUnused = watchers.shown.empty() && watchers.above.empty();
        if (isUnused) inotify_rm_watch(notices.descriptor, watch);
        at = isUnused ? notices.folders.erase(at) : std::next(at);
    }
    shown_.clear();
    above_.clear();
}

} // namespace platform::desktop

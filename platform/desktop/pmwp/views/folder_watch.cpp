// One thread waits for the host's notices of all folders. The host gives a folder one number, however many
// windows show it.
#include "platform/desktop/pmwp/views/folder_watch.h"

#include "platform/control/files/drives.h"
#include "platform/windows/queue.h"

#include <mutex>
#include <sys/inotify.h>
#include <thread>
#include <unistd.h>

namespace platform::desktop {

namespace {

constexpr uint32_t kChanges =
    IN_CREATE | IN_DELETE | IN_MOVE | IN_CLOSE_WRITE | IN_DELETE_SELF | IN_MOVE_SELF;
constexpr std::chrono::milliseconds kGatheringTime(100);

struct Notices {
    const int descriptor = inotify_init1(IN_CLOEXEC);
    std::mutex mutex;
    std::map<int, std::set<HWND>> windows; // by the number of the watch

    void Tell(const char* events, const char* end) {
        std::lock_guard lock(mutex);
        std::set<HWND> told;
        for (const inotify_event* event; events < end; events += sizeof *event + event->len) {
            event = reinterpret_cast<const inotify_event*>(events);
            if (event->len && event->name[0] == '.') continue; // hidden
            for (const auto& [watch, itsWindows] : windows)
                if (watch == event->wd || event->mask & IN_Q_OVERFLOW)
                    told.insert(itsWindows.begin(), itsWindows.end());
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
    const int watch = inotify_add_watch(notices.descriptor, HostPath(folder).value_or("").c_str(), kChanges);
    if (watch < 0) return;
    added_.insert(watch);
    notices.windows[watch].insert(window_);
}

void FolderWatch::DropOthers() {
    Notices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    for (auto at = notices.windows.begin(); at != notices.windows.end();) {
        auto& [watch, windows] = *at;
        if (!added_.contains(watch)) windows.erase(window_);
        if (windows.empty()) inotify_rm_watch(notices.descriptor, watch);
        at = windows.empty() ? notices.windows.erase(at) : std::next(at);
    }
    added_.clear();
}

} // namespace platform::desktop

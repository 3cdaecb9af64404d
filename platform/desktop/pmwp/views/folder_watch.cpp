// One thread waits for the host's notices of all folders. The host gives a folder one number, however many
// windows show it.
#include "platform/desktop/pmwp/views/folder_watch.h"

#include "platform/control/drives.h"
#include "platform/windows/queue.h"

#include <mutex>
#include <set>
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
    std::multimap<int, HWND> windows;

    void Tell(const char* events, const char* end) {
        std::lock_guard lock(mutex);
        std::set<HWND> told;
        for (const inotify_event* event; events < end; events += sizeof *event + event->len) {
            event = reinterpret_cast<const inotify_event*>(events);
            if (event->len && event->name[0] == '.') continue; // hidden
            for (const auto& [watch, window] : windows)
                if ((watch == event->wd || event->mask & IN_Q_OVERFLOW) && told.insert(window).second)
                    WinPostMsg(window, kMessageFilesChanged, 0, 0);
        }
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

void FolderWatch::Watch(const std::vector<std::string>& folders) {
    Notices& notices = TheNotices();
    std::lock_guard lock(notices.mutex);
    std::erase_if(notices.windows, [&](const auto& entry) { return entry.second == window_; });
    const std::vector<int> before = std::exchange(watches_, {});
    for (const std::string& folder : folders) {
        const int watch =
            inotify_add_watch(notices.descriptor, HostPath(folder).value_or("").c_str(), kChanges);
        if (watch < 0) continue;
        watches_.push_back(watch);
        notices.windows.emplace(watch, window_);
    }
    for (int watch : before)
        if (!notices.windows.contains(watch)) inotify_rm_watch(notices.descriptor, watch);
}

} // namespace platform::desktop

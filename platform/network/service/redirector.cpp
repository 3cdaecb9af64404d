// The functions that the rest of the platform needs from the LAN service; see
// platform/control/files/redirector.h.
//
// Each file that this process has open on a share has a row in the service's database and a ticket
// (tickets.h). When the file is closed by force, its ticket is deleted, and a thread of this process replaces
// the file's descriptor by an unusable one.
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/network/service/shared.h"
#include "platform/network/service/tickets.h"

#include <fcntl.h>
#include <filesystem>
#include <map>
#include <mutex>
#include <poll.h>
#include <set>
#include <sys/inotify.h>
#include <thread>

namespace platform::network {

namespace {

namespace fs = std::filesystem;

fs::path WithoutLinks(const std::string& host) {
    std::error_code error;
    return fs::weakly_canonical(host, error);
}

bool IsIn(const fs::path& file, const fs::path& folder) {
    return (file / "").string().starts_with((folder / "").string());
}

// Returns the path of a file in a share, as a path on this machine. If this path contains links, also returns
// the path to which they lead. Denies access to the service's own files, which may be inside a share.
std::vector<std::string> PathsOnServer(Store& store, const Use& use, const RemotePath& remote) {
    const std::string folder = Existing(kShares.Find(store, use.share), ERROR_BAD_NET_NAME).path;
    const std::string path = UniquePath(folder + remote.rest);
    std::vector<std::string> paths = {StoredPath(path)};
    const fs::path file = WithoutLinks(HostPath(path).value_or("")),
                   top = WithoutLinks(HostPath(folder).value_or(""));
    Require(!IsIn(file, WithoutLinks(NetworkFolder())), ERROR_ACCESS_DENIED);
    if (file == top || !IsIn(file, top)) return paths; // no link leads out of a share
    std::string real = folder;
    for (const fs::path& name : file.lexically_relative(top))
        real += (real.ends_with('\\') ? "" : "\\") + DriveName(name);
    real = StoredPath(real);
    if (Upper(real) != Upper(paths[0])) paths.push_back(real);
    return paths;
}

void RequirePermission(Store& store, Text resource, uint16_t permissions) {
    Require(Admit(store, resource, permissions), ERROR_ACCESS_DENIED);
    // A folder is copied, moved or deleted as a whole, so the access profiles of the files and folders in it
    // must allow this, too.
    if (!(permissions & (ACCESS_READ | ACCESS_DELETE))) return;
    const std::string folder = resource.substr(0, resource.find_last_not_of('\\') + 1);
    for (Text top : std::set{folder, FormerPath(folder)})
        for (Text inner : store.List("SELECT resource FROM profiles WHERE resource > ? AND resource < ?",
                                     top + '\\', top + char('\\' + 1)))
            Require(Admit(store, inner, permissions), ERROR_ACCESS_DENIED);
}

int HostError(APIRET code) {
    if (code == NO_ERROR) return 0;
    return code == ERROR_ACCESS_DENIED ? EACCES : code == ERROR_DISK_FULL ? ENOSPC : ENOENT;
}

class Requester final : public Redirector {
public:
    // Returns the drive that stands for a share, without connecting the user. Otherwise, a program that often
    // lists the drives would keep idle connections open.
    std::optional<Drive> Find(Text name) override {
        std::optional<Drive> drive;
        Ask("", [&](Store& store) {
            const ShareInfo share = ShareBehind(store, name);
            Require(share.type == STYPE_DISKTREE && !AsRemotePath(share.path), ERROR_BAD_DEV_TYPE);
            if (const std::optional<std::string> folder = HostPath(share.path))
                drive = Drive{*folder, true, "\\\\" + store.machine.name + '\\' + share.name};
        });
        return drive;
    }

    int Permit(const RemotePath& remote, uint16_t permissions) override {
        return Through(remote.use, [&](Store& store, const Use& use) {
            for (Text path : PathsOnServer(store, use, remote))
                RequirePermission(store, Upper(path), permissions);
        });
    }

    bool HasRoom(const RemotePath& remote, uint64_t bytes) override {
        return ENOSPC != Through(remote.use, [&](Store& store, const Use& use) {
                   RequireRoom(store, PathsOnServer(store, use, remote).back(), bytes);
               });
    }

    int Opened(const RemotePath& remote, uint16_t permissions, int descriptor) override {
        File file;
        const int error = Through(remote.use, [&](Store& store, const Use& use) {
            file.id = store.NewNumber();
            file.path = PathsOnServer(store, use, remote).back();
            file.ticket = TakeTicket(file.id);
            kOpenFiles.Insert(store, {{file.id, permissions, 0, file.path, use.user},
                                      use.id,
                                      Now(),
                                      IsAudited(store, Upper(file.path), permissions)});
            store.Count(kServerService, &Statistics::fileOpens);
        });
        if (error) return error;
        std::call_once(isWatching_,
                       [this] { std::thread(&Requester::Watch, this, WatchTickets()).detach(); });
        const std::lock_guard lock(mutex_);
        TakeAwayIfRevoked(descriptor, files_[descriptor] = std::move(file));
        return 0;
    }

    int Growing(int descriptor, int64_t length) override {
        std::string path;
        WithFile(descriptor, [&](File& file) { path = file.path; });
        struct stat status;
        if (path.empty() || fstat(descriptor, &status) != 0 || length <= status.st_size) return 0;
        return HostError(
            Ask("", [&](Store& store) { RequireRoom(store, path, uint64_t(length - status.st_size)); }));
    }

    void Moved(int descriptor, size_t read, size_t written) override {
        WithFile(descriptor, [&](File& file) {
            file.read += read;
            file.written += written;
        });
    }

    void Closing(int descriptor) override {
        std::unique_lock lock(mutex_);
        const auto entry = files_.extract(descriptor);
        lock.unlock();
        if (!entry) return;
        ChangeAsOwner([&file = entry.mapped()](Store& store) {
            if (const std::optional<OpenedFile> row = kOpenFiles.Find(store, file.id)) {
                ForgetFile(store, *row, Ending::Normal);
                store.Run("UPDATE uses SET last_used = ? WHERE id = ?", Now(), row->use);
            }
            store.Count(kServerService, &Statistics::bytesSent, file.read);
            store.Count(kServerService, &Statistics::bytesReceived, file.written);
            store.Count(kRequesterService, &Statistics::bytesSent, file.written);
            store.Count(kRequesterService, &Statistics::bytesReceived, file.read);
        });
    }

    bool HasPassword() override {
        bool has = false;
        Ask("", [&](Store& store) { has = !store.caller.hash.empty(); });
        return has;
    }
    bool IsPassword(Text text) override {
        return Change("", [&](Store& store) { CheckPassword(store, store.caller.name, text); }) == NO_ERROR;
    }

private:
    struct File {
        uint32_t id = 0;
        std::string path;
        Descriptor ticket{-1};
        uint64_t read = 0, written = 0;
    };

    static int Through(Text use, const std::function<void(Store&, const Use&)>& work) {
        return HostError(Change("", [&](Store& store) { work(store, Connect(store, use)); }));
    }

    template <class Action> void WithFile(int descriptor, Action action) {
        const std::lock_guard lock(mutex_);
        if (const auto found = files_.find(descriptor); found != files_.end()) action(found->second);
    }

    static void TakeAwayIfRevoked(int descriptor, File& file) {
        if (!file.ticket || !IsTicketRevoked(file.ticket)) return;
        const Descriptor useless(open("/", O_PATH | O_CLOEXEC));
        dup3(*useless, descriptor, O_CLOEXEC);
        const Descriptor released = std::move(file.ticket);
    }

    // Returns a descriptor that reports deleted tickets, or -1 if the host has no file watches left.
    static int WatchTickets() {
        Descriptor events(inotify_init1(IN_CLOEXEC));
        return events && inotify_add_watch(*events, TicketFolder().c_str(), IN_DELETE) >= 0 ? events.Release()
                                                                                            : -1;
    }

    [[noreturn]] void Watch(int events) {
        constexpr int kWithoutEvents = 100; // milliseconds between two checks
        for (char ignored[4096];;) {
            pollfd wanted = {events, POLLIN};
            if (poll(&wanted, 1, events < 0 ? kWithoutEvents : -1) > 0 &&
                read(events, ignored, sizeof ignored) < 0)
                continue;
            const std::lock_guard lock(mutex_);
            for (auto& [descriptor, file] : files_) TakeAwayIfRevoked(descriptor, file);
        }
    }

    std::once_flag isWatching_;
    std::mutex mutex_;
    std::map<int, File> files_;
};

} // namespace

// The redirector is never destroyed, because its thread runs until the process ends.
Redirector* NetRedirector() {
    static Requester* const requester = new Requester;
    return requester;
}

} // namespace platform::network

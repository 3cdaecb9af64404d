// Each remote drive has a thread that asks it, and that waits as long as the drive keeps it waiting. The
// host's table of mounts tells which drives are remote, without asking them.
#include "platform/control/files/remote_drives.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/host_names.h"

#include <algorithm>
#include <climits>
#include <condition_variable>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <set>
#include <sstream>
#include <thread>
#include <vector>

namespace platform {

namespace {

constexpr std::chrono::milliseconds kPatience(100);

// --- Which drives are remote ---------------------------------------------------------------

// The folder of an automatic mount asks the other machine to mount it.
bool IsRemote(std::string_view fileSystem) {
    constexpr std::string_view kRemote[] = {"9p",     "afs",   "autofs", "beegfs", "ceph",    "cifs",
                                            "coda",   "davfs", "lustre", "ncpfs",  "nfs",     "nfs4",
                                            "prl_fs", "smb3",  "smbfs",  "vboxsf", "virtiofs"};
    constexpr std::string_view kOwn[] = {"fuse.lxcfs", "fuse.portal", "fuse.snapfuse"};
    return std::ranges::count(kRemote, fileSystem) ||
           (fileSystem.starts_with("fuse.") && !std::ranges::count(kOwn, fileSystem));
}

// The table writes a space and some other characters as three octal digits.
std::string Unescaped(const std::string& text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\\' && i + 3 < text.size())
            plain += char(std::stoi(text.substr(i + 1, 3), nullptr, 8)), i += 3;
        else
            plain += text[i];
    }
    return plain;
}

// The folders in which remote drives are mounted.
class MountTable {
public:
    std::shared_ptr<const std::set<std::string>> Remote() {
        const std::lock_guard lock(mutex_);
        pollfd changes = {*table_, POLLPRI, 0};
        if (!remote_ || poll(&changes, 1, 0) > 0) remote_ = Read();
        return remote_;
    }

private:
    // A line has the folder in its fifth place, and the type of the file system behind a dash.
    static std::shared_ptr<const std::set<std::string>> Read() {
        auto remote = std::make_shared<std::set<std::string>>();
        std::ifstream table(kTable);
        for (std::string line; std::getline(table, line);) {
            std::istringstream words(line);
            std::string word, folder, type;
            for (int i = 0; i < 5; i++) words >> folder;
            while (words >> word && word != "-") {
            }
            if (words >> type && IsRemote(type)) remote->insert(Unescaped(folder));
        }
        return remote;
    }

    static constexpr char kTable[] = "/proc/self/mountinfo";
    const Descriptor table_ = Descriptor(open(kTable, O_RDONLY | O_CLOEXEC));
    std::mutex mutex_;
    std::shared_ptr<const std::set<std::string>> remote_;
};

// Goes from folder to folder, and follows links, until it comes to a remote drive.
class Way {
public:
    explicit Way(const std::set<std::string>& remote) : remote_(remote) {}

    const std::string& Here() const { return here_; }
    bool IsAtRemoteDrive() const { return remote_.contains(here_); }

    void Enter(const std::string& name) {
        if (IsAtRemoteDrive() || name.empty() || name == ".") return;
        const std::string folder = here_;
        if (name == "..") return void(here_ = folder.substr(0, std::max<size_t>(folder.rfind('/'), 1)));
        here_ = JoinHostPath(folder, name);
        if (IsAtRemoteDrive()) return;
        char target[PATH_MAX];
        const ssize_t length = links_ < kMostLinks ? readlink(here_.c_str(), target, sizeof target) : 0;
        if (length <= 0) return;
        links_++;
        here_ = target[0] == '/' ? "/" : folder;
        EnterAll(std::string(target, size_t(length)));
    }
    void EnterAll(const std::string& path) {
        std::istringstream names(path);
        for (std::string name; std::getline(names, name, '/');) Enter(name);
    }

private:
    static constexpr int kMostLinks = 40;
    const std::set<std::string>& remote_;
    std::string here_ = "/";
    int links_ = 0;
};

// --- Asking them ---------------------------------------------------------------------------

std::mutex followersMutex;
std::vector<std::function<void()>>& Followers() {
    static auto& followers = *new std::vector<std::function<void()>>;
    return followers;
}

void TellFollowers() {
    std::unique_lock lock(followersMutex);
    const std::vector<std::function<void()>> followers = Followers();
    lock.unlock();
    for (const auto& answered : followers) answered();
}

class Asker {
public:
    Asker() { std::thread(&Asker::Run, this).detach(); }

    bool Do(std::function<void()> work) {
        const auto latest = std::chrono::steady_clock::now() + kPatience;
        std::unique_lock lock(mutex_);
        const auto isInTime = [&](auto isDone) {
            if (changed_.wait_until(lock, latest, isDone)) return true;
            isLate_ = true;
            return false;
        };
        if (isLate_ || !isInTime([&] { return !work_; })) return false;
        work_ = std::move(work);
        const uint64_t number = ++given_;
        changed_.notify_all();
        return isInTime([&] { return done_ >= number; });
    }

private:
    void Run() {
        std::unique_lock lock(mutex_);
        for (;;) {
            changed_.wait(lock, [&] { return !!work_; });
            const std::function<void()> work = work_;
            lock.unlock();
            work();
            lock.lock();
            work_ = nullptr;
            done_ = given_;
            const bool wasLate = std::exchange(isLate_, false);
            changed_.notify_all();
            lock.unlock();
            if (wasLate) TellFollowers();
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    std::function<void()> work_;
    uint64_t given_ = 0, done_ = 0;
    bool isLate_ = false; // somebody did not get an answer
};

// Never destroyed, like its thread.
Asker& AskerOf(const std::string& drive) {
    static std::mutex mutex;
    static auto& askers = *new std::map<std::string, Asker*>;
    const std::lock_guard lock(mutex);
    Asker*& asker = askers[drive];
    if (!asker) asker = new Asker;
    return *asker;
}

} // namespace

std::string RemoteDriveOf(std::string_view path) {
    static auto& mounts = *new MountTable;
    const std::shared_ptr<const std::set<std::string>> remote = mounts.Remote();
    const std::optional<Steps> steps = remote->empty() ? std::nullopt : StepsTo(path);
    if (!steps) return "";
    Way way(*remote);
    way.EnterAll(steps->folder);
    for (const std::string& name : steps->names)
        if (!way.IsAtRemoteDrive()) way.Enter(HostName(way.Here(), name).value_or(""));
    return way.IsAtRemoteDrive() ? way.Here() : "";
}

bool AskDrive(std::string_view path, std::function<void()> work) {
    const std::string drive = RemoteDriveOf(path);
    if (!drive.empty()) return AskerOf(drive).Do(std::move(work));
    work();
    return true;
}

void FollowLateAnswers(std::function<void()> answered) {
    const std::lock_guard lock(followersMutex);
    Followers().push_back(std::move(answered));
}

} // namespace platform

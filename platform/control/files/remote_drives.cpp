// Each remote drive has its own thread for its files, which is blocked while the drive does not answer. The
// host's table of mounts, which can always be read without blocking, tells which drives are remote.
#include "platform/control/files/remote_drives.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <atomic>
#include <climits>
#include <condition_variable>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <poll.h>
#include <queue>
#include <sstream>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

// --- Which drives are remote ---------------------------------------------------------------

// Whether a type of file system is remote. Access to an "autofs" folder makes the host connect to another
// machine.
bool IsRemote(std::string_view fileSystem) {
    constexpr std::string_view kRemote[] = {"9p",     "afs",   "autofs", "beegfs", "ceph",    "cifs",
                                            "coda",   "davfs", "lustre", "ncpfs",  "nfs",     "nfs4",
                                            "prl_fs", "smb3",  "smbfs",  "vboxsf", "virtiofs"};
    constexpr std::string_view kOwn[] = {"fuse.lxcfs", "fuse.portal", "fuse.snapfuse"};
    return std::ranges::count(kRemote, fileSystem) || fileSystem == "fuse" ||
           (fileSystem.starts_with("fuse.") && !std::ranges::count(kOwn, fileSystem));
}

// Decodes a path from the table of mounts, in which some characters are a backslash and three octal digits.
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

std::string NamedDrive() {
    const char* folder = getenv("PM_REMOTE_DRIVE");
    return folder ? folder : "";
}

using Mounts = std::map<std::string, bool>; // mount points, and whether their drives are remote

// Follows a path, including symbolic links, without accessing a remote drive. On a remote drive, further
// names are only compared with the table of mounts, because another drive may be mounted there.
class Way {
public:
    explicit Way(const Mounts& mounts) : mounts_(mounts) {}

    const std::string& Here() const { return here_; }
    std::string Drive() const { return isRemote_ ? drive_ : ""; }

    void Enter(const std::string& name) {
        if (name.empty() || name == ".") return;
        const std::string folder = here_;
        if (name == "..") return Arrive(folder.substr(0, std::max<size_t>(folder.rfind('/'), 1)));
        Arrive(JoinHostPath(folder, name));
        if (isRemote_) return;
        char target[PATH_MAX];
        const ssize_t length = links_ < kMostLinks ? readlink(here_.c_str(), target, sizeof target) : 0;
        if (length <= 0) return;
        links_++;
        Arrive(target[0] == '/' ? "/" : folder);
        EnterAll(std::string(target, size_t(length)));
    }
    void EnterAll(const std::string& path) {
        std::istringstream names(path);
        for (std::string name; std::getline(names, name, '/');) Enter(name);
    }

    // Follows the path to the folder or file `name`. This name comes from a drive path, so its case may
    // differ from that of the real name. If a remote drive is mounted at this folder, searching for the real
    // name could block. So `name` is first compared with the mount points.
    void EnterAsWritten(const std::string& name) {
        const std::string given = NewHostName(name).value_or(name);
        struct stat status;
        if (isRemote_ || mounts_.contains(JoinHostPath(here_, given)) ||
            lstat(JoinHostPath(here_, given).c_str(), &status) == 0)
            return Enter(given);
        for (const auto& [folder, isRemote] : mounts_)
            if (const size_t slash = folder.rfind('/');
                isRemote && folder.substr(0, std::max<size_t>(slash, 1)) == here_ &&
                Upper(DriveName(folder.substr(slash + 1))) == Upper(name))
                return Arrive(folder);
        Enter(HostName(here_, name).value_or(given));
    }

private:
    void Arrive(const std::string& folder) {
        here_ = drive_ = folder;
        auto mount = mounts_.find(drive_);
        while (mount == mounts_.end() && drive_ != "/") {
            drive_.resize(std::max<size_t>(drive_.rfind('/'), 1));
            mount = mounts_.find(drive_);
        }
        isRemote_ = mount != mounts_.end() && mount->second;
    }

    static constexpr int kMostLinks = 40;
    const Mounts& mounts_;
    std::string here_ = "/", drive_ = "/";
    bool isRemote_ = false;
    int links_ = 0;
};

class MountTable {
public:
    // Returns the present mount points of all drives, local and remote. Returns null if none of the drives is
    // remote.
    std::shared_ptr<const Mounts> Now() {
        const std::lock_guard lock(mutex_);
        pollfd changes = {*table_, POLLPRI, 0};
        const bool isRead = named_ == NamedDrive();
        if (!isRead || poll(&changes, 1, 0) > 0) Read();
        return mounts_;
    }

private:
    // Reads the table of mounts. In each line, the fifth word is the folder, and the word after a dash is the
    // type of the file system.
    void Read() {
        auto mounts = std::make_shared<Mounts>();
        std::ifstream table(kTable);
        for (std::string word, folder, type; table; std::getline(table, word)) {
            for (int i = 0; i < 5; i++) table >> folder;
            while (table >> word && word != "-") {
            }
            if (table >> type) (*mounts)[Unescaped(folder)] = IsRemote(type);
        }
        named_ = NamedDrive();
        if (!named_->empty()) (*mounts)[*named_] = true;
        const bool hasRemote = std::ranges::any_of(*mounts, &Mounts::value_type::second);
        mounts_ = hasRemote ? mounts : nullptr;
    }

    static constexpr char kTable[] = "/proc/self/mountinfo";
    const Descriptor table_ = Descriptor(open(kTable, O_RDONLY | O_CLOEXEC));
    std::mutex mutex_;
    std::optional<std::string> named_; // nothing before the table has been read
    std::shared_ptr<const Mounts> mounts_;
};

// The table of mounts is never destroyed, because other threads may still use it while the process ends.
MountTable& TheMounts() {
    static auto& mounts = *new MountTable;
    return mounts;
}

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

std::atomic<int> atWork = 0; // the number of threads that are accessing a remote drive

class Asker {
public:
    explicit Asker(const std::string& drive) : silence_(drive == NamedDrive() ? drive + ".silent" : "") {
        std::thread(&Asker::Run, this).detach();
    }

    bool Await(std::function<void()> work, const std::function<bool()>& isCanceled) {
        std::unique_lock lock(mutex_);
        return DoAtOnce(std::move(work), isCanceled, &lock);
    }

    bool Do(std::function<void()> work, Patience patience) {
        std::unique_lock lock(mutex_);
        if (patience == Patience::Seconds && !isSilent_) {
            const auto isOver = [latest = Clock::now() + kLongPatience] { return Clock::now() >= latest; };
            const bool isDone = DoAtOnce(std::move(work), isOver, &lock);
            isSilent_ |= !isDone;
            return isDone;
        }
        if (isLate_ && patience == Patience::Moment) return false;
        works_.push(std::move(work));
        const uint64_t number = ++given_;
        changed_.notify_all();
        if (isLate_) return false;
        const Clock::time_point start = Clock::now();
        if (start >= secondBegan_ + kSecond) secondBegan_ = start, waited_ = {};
        const bool isDone =
            changed_.wait_for(lock, std::max(kPatience - waited_, {}), [&] { return done_ >= number; });
        waited_ += Clock::now() - start;
        isLate_ |= !isDone;
        return isDone;
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::duration kPatience = std::chrono::milliseconds(100), kStep = kPatience / 10,
                                     kSecond = std::chrono::seconds(1), kLongPatience = 3 * kSecond;

    // Runs `work` on a thread of its own, not in the queue, because a caller is waiting for the result.
    bool DoAtOnce(std::function<void()> work, const std::function<bool()>& isCanceled,
                  std::unique_lock<std::mutex>* lock) {
        struct State {
            bool isDone = false, isLate = false;
        };
        const auto state = std::make_shared<State>();
        std::thread([=, this, work = std::move(work)]() mutable {
            Perform(std::move(work));
            std::unique_lock answering(mutex_);
            state->isDone = true;
            isSilent_ = false;
            changed_.notify_all();
            if (!state->isLate) return;
            answering.unlock();
            TellFollowers();
        }).detach();
        const auto isDone = [&] { return state->isDone; };
        for (auto patience = kPatience; !changed_.wait_for(*lock, patience, isDone); patience = kStep) {
            lock->unlock();
            const bool isOver = isCanceled();
            lock->lock();
            if (isOver) return !(state->isLate = !state->isDone);
        }
        return true;
    }

    void Perform(std::function<void()> work) {
        while (!silence_.empty() && access(silence_.c_str(), F_OK) == 0) std::this_thread::sleep_for(kStep);
        atWork++;
        work();
        work = nullptr; // destroying its data may close a file on the drive
        atWork--;
    }

    void Run() {
        std::unique_lock lock(mutex_);
        for (Clock::time_point told;;) {
            changed_.wait(lock, [&] { return !works_.empty(); });
            std::function<void()> work = std::move(works_.front());
            works_.pop();
            lock.unlock();
            Perform(std::move(work));
            lock.lock();
            done_++;
            isSilent_ = false;
            changed_.notify_all();
            // If a caller did not get its answer in time, call the callbacks of FollowLateAnswers. While more
            // work is waiting, call them at most once a second. When all work is done, they are always called
            // again.
            if (!isLate_ || (!works_.empty() && Clock::now() < told + kSecond)) continue;
            isLate_ = !works_.empty();
            told = Clock::now();
            lock.unlock();
            TellFollowers();
            lock.lock();
        }
    }

    const std::string silence_;
    std::mutex mutex_;
    std::condition_variable changed_;
    std::queue<std::function<void()>> works_;
    uint64_t given_ = 0, done_ = 0;
    bool isLate_ = false;   // somebody did not get an answer in time
    bool isSilent_ = false; // no answer within 3 s, and none since then
    Clock::time_point secondBegan_;
    Clock::duration waited_ = {}; // the time spent waiting since secondBegan_
};

// Returns the object that accesses a remote drive, and creates it if necessary. The object is never
// destroyed, because its thread runs until the process ends.
Asker& AskerOf(const std::string& drive) {
    static std::mutex mutex;
    static auto& askers = *new std::map<std::string, Asker*>;
    const std::lock_guard lock(mutex);
    Asker*& asker = askers[drive];
    if (!asker) asker = new Asker(drive);
    return *asker;
}

// Returns the mount point of the remote drive to which `way` leads. Returns an empty text if `way` leads to a
// drive of this machine, or to the drive that contains the data folder.
std::string DriveAt(const Way& way, const Mounts& mounts) {
    if (way.Drive().empty()) return "";
    Way toData(mounts);
    toData.EnterAll(FindDrive(BootDrive()).value_or(Drive()).folder);
    return way.Drive() == toData.Drive() ? "" : way.Drive();
}

[[gnu::destructor]] void EndWithoutThem() {
    if (atWork) ReleaseFiles();
}

} // namespace

std::string RemoteDriveOf(std::string_view path) {
    const std::shared_ptr<const Mounts> mounts = TheMounts().Now();
    const std::optional<Steps> steps = mounts ? StepsTo(path) : std::nullopt;
    if (!steps) return "";
    Way way(*mounts);
    way.EnterAll(steps->folder);
    for (const std::string& name : steps->names) way.EnterAsWritten(name);
    return DriveAt(way, *mounts);
}

bool LeadsToRemoteDrive(const std::string& hostPath) {
    const std::shared_ptr<const Mounts> mounts = TheMounts().Now();
    char target;
    if (!mounts || (!mounts->contains(hostPath) && readlink(hostPath.c_str(), &target, 1) < 0)) return false;
    Way way(*mounts);
    way.EnterAll(hostPath);
    return !DriveAt(way, *mounts).empty();
}

std::string RealFolder(const std::string& hostFolder) {
    const auto resolve = [=] {
        std::error_code error;
        return std::filesystem::weakly_canonical(hostFolder, error).string();
    };
    const std::shared_ptr<const Mounts> mounts = TheMounts().Now();
    if (!mounts) return resolve();
    Way way(*mounts);
    way.EnterAll(hostFolder);
    if (way.Drive().empty()) return resolve();
    const auto real = std::make_shared<std::string>();
    return AskerOf(way.Drive()).Do([=] { *real = resolve(); }, Patience::Later) ? *real : way.Here();
}

bool AskDrive(std::string_view path, std::function<void()> work, Patience patience) {
    const std::string drive = RemoteDriveOf(path);
    return drive.empty() ? work(), true : AskerOf(drive).Do(std::move(work), patience);
}

bool AwaitDrive(std::string_view path, std::function<void()> work, const std::function<bool()>& isCanceled) {
    const std::string drive = RemoteDriveOf(path);
    return drive.empty() ? work(), true : AskerOf(drive).Await(std::move(work), isCanceled);
}

void FollowLateAnswers(std::function<void()> answered) {
    const std::lock_guard lock(followersMutex);
    Followers().push_back(std::move(answered));
}

// Redirects all descriptors to /dev/null, except those of files on remote drives, because closing such a file
// would access the drive. The descriptors are not closed, because another thread could then open a file with
// the same number, and a third thread could write into it by mistake.
void ReleaseFiles() {
    std::fflush(nullptr);
    const Descriptor nothing(open("/dev/null", O_RDWR | O_CLOEXEC));
    const std::shared_ptr<const Mounts> mounts = TheMounts().Now();
    const Mounts none;
    for (const std::string& number : ListFolder("/proc/self/fd")) {
        char file[PATH_MAX];
        const ssize_t length = readlink(("/proc/self/fd/" + number).c_str(), file, sizeof file);
        if (length <= 0) continue;
        Way way(mounts ? *mounts : none);
        if (file[0] == '/') way.EnterAll(std::string(file, size_t(length)));
        if (way.Drive().empty()) dup2(*nothing, std::stoi(number));
    }
}

} // namespace platform

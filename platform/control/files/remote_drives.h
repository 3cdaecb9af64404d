// Access to remote drives: network drives, and file systems that a program provides. While such a drive does
// not answer, the host blocks every thread that asks for its files, often for minutes.
//
// An operation that the user has just requested may wait for the drive. Whatever a program shows by itself,
// such as a title or an icon, must not wait: use AskDrive or LastKnown, and show the previous value if there
// is no answer. No answer never means that a file is missing.
//
// For tests, the environment variable PM_REMOTE_DRIVE can name a folder that is treated as a remote drive.
// The drive does not answer while a file with the folder's name and ".silent" is beside it.
#pragma once

#include "platform/control/api.h"

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// Returns the host folder in which the remote drive of `path` is mounted, or an empty text if the path is on
// a drive of this machine. This function does not wait for an answer from that remote drive.
//
// A remote drive that contains the data folder counts as a drive of this machine. Programs cannot work
// without this folder, so they have to wait for this drive in any case.
VELX_TYPE std::string RemoteDriveOf(std::string_view path);
// Whether a remote drive is mounted at `hostPath`, or a symbolic link there leads to one. The parent folder
// must be on a drive of this machine, and its path must not contain links.
VELX_TYPE bool LeadsToRemoteDrive(const std::string& hostPath);

// How long AskDrive waits for a remote drive, and whether the work is done later if there is no answer.
enum class Patience {
    // For work whose result is useless later. All callers together wait for a drive for at most 0.1 s in each
    // second. If the drive is already late with its answers, the work is not done at all.
    Moment,
    // Waits for at most 0.1 s, but the work is always done, even if the drive answers much later.
    Later,
    // Waits for up to 3 s, so that a slow drive has time to answer. If there is no answer in this time, each
    // later call waits for at most 0.1 s. After the drive has answered again, calls wait for up to 3 s as
    // before. The work is done in any case, even if the drive answers only after the call has returned.
    Seconds,
};

// Calls `work`, which accesses files on the drive of `path`. For a remote drive, `work` runs on another
// thread. If it is not finished in time, AskDrive returns false, and `work` may run later, so it must own all
// data that it uses. On a drive of this machine, `work` is called directly.
VELX_TYPE bool AskDrive(std::string_view path, std::function<void()> work,
                        Patience patience = Patience::Moment);

// Like AskDrive, but for an operation that the user has requested: waits until `work` is finished. Calls
// `isCanceled` every few milliseconds. If this returns true, AwaitDrive returns false, but `work` continues
// in the background, so it must own all data that it uses.
VELX_TYPE bool AwaitDrive(std::string_view path, std::function<void()> work,
                          const std::function<bool()>& isCanceled);

// Registers a callback for late answers. `answered` is called on another thread when a drive has answered
// after AskDrive or AwaitDrive had returned false. The callback remains registered until the process ends.
VELX_TYPE void FollowLateAnswers(std::function<void()> answered);

// Resolves the symbolic links in the path of a host folder, except for those on a remote drive that does not
// answer soon.
std::string RealFolder(const std::string& hostFolder);

// Closes all files and connections of this process, and so releases its locks. Files on remote drives stay
// open, because closing them would access the drive.
//
// Call this before the process ends with _Exit. If one of its threads is waiting for a remote drive, the host
// cannot end the process until the drive answers. Without this call, other programs would have to wait for
// the locks of this process until then.
//
// When a process ends with `exit`, this function is called automatically if AskDrive or AwaitDrive is still
// accessing a remote drive.
VELX_TYPE void ReleaseFiles();

// The last known values of a property of files, such as their sizes or icons, by the paths of the files.
template <class Value> class LastKnown {
public:
    using Clock = std::chrono::steady_clock;

    // Returns the result of `ask` if the drive of `path` answers soon. Otherwise returns the last known
    // value, or nothing if there is none. `ask` may run on any thread. If it returns nothing, for example
    // after a network error, the last known value is kept.
    //
    // If `since` is set, a remote drive that was already asked for this value after that time is not asked
    // again. This is necessary if a callback of FollowLateAnswers makes the program call Get again for its
    // files. The program must then pass the same `since` in each of these calls. Otherwise, the new questions
    // could lead to new late answers, which call the callback again, without end.
    std::optional<Value> Get(const std::string& path, std::function<std::optional<Value>()> ask,
                             std::optional<Clock::time_point> since = std::nullopt,
                             Patience patience = Patience::Later) {
        if (RemoteDriveOf(path).empty()) return ask();
        const std::shared_ptr<Answer> answer = Find(path);
        std::unique_lock lock(answer->mutex);
        constexpr std::chrono::seconds kLateAnswerAge(2);
        const bool isNew = since ? answer->askedAt >= *since
                                 : answer->cameLate && Clock::now() < answer->time + kLateAnswerAge;
        if (isNew || (answer->isAsked && patience != Patience::Seconds)) return answer->value;
        answer->isAsked = true;
        lock.unlock();
        const auto work = [=, start = Clock::now()] {
            if (!IsAskedSince(answer.get(), since.value_or(start))) Ask(answer.get(), ask);
            const std::lock_guard answering(answer->mutex);
            answer->isAsked = false;
        };
        const bool isInTime = AskDrive(path, work, patience);
        lock.lock();
        answer->cameLate = !isInTime;
        return answer->value;
    }

    // Like Get, but waits until the drive answers.
    std::optional<Value> Await(const std::string& path, const std::function<std::optional<Value>()>& ask,
                               Clock::time_point since) {
        if (RemoteDriveOf(path).empty()) return ask();
        const std::shared_ptr<Answer> answer = Find(path);
        std::unique_lock lock(answer->mutex);
        if (answer->askedAt < since) lock.unlock(), Ask(answer.get(), ask), lock.lock();
        return answer->value;
    }

private:
    struct Answer {
        std::mutex mutex;
        std::optional<Value> value;
        Clock::time_point askedAt = Clock::time_point::min(), time;
        bool isAsked = false, cameLate = false;
    };

    static void Ask(Answer* answer, const std::function<std::optional<Value>()>& ask) {
        const Clock::time_point start = Clock::now();
        std::optional<Value> value = ask();
        const std::lock_guard lock(answer->mutex);
        if (value) answer->value = std::move(value);
        answer->askedAt = start;
        answer->time = Clock::now();
    }

    static bool IsAskedSince(Answer* answer, Clock::time_point since) {
        const std::lock_guard lock(answer->mutex);
        return answer->askedAt >= since;
    }

    std::shared_ptr<Answer> Find(const std::string& path) {
        const std::lock_guard lock(mutex_);
        std::shared_ptr<Answer>& answer = answers_[path];
        if (!answer) answer = std::make_shared<Answer>();
        return answer;
    }

    std::mutex mutex_;
    std::map<std::string, std::shared_ptr<Answer>> answers_;
};

} // namespace platform

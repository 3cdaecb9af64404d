// Drives of other machines, and others that a program provides. While such a drive does not answer, the host
// keeps whoever asks for its files waiting, often for minutes.
//
// What the user has just asked for may wait for it. What a program shows by itself, such as a title, an icon
// or a new version, must not: it asks by AskDrive or a LastKnown, and otherwise shows what it knew before.
// Silence says nothing about a file, and least of all that it is missing.
//
// In tests the folder that PM_REMOTE_DRIVE names is treated as such a drive. It does not answer while there
// is a file beside it with ".silent" after its name.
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

// The folder of the host in which the drive of a path is mounted; empty for the drives of this machine, and
// for the one that has the data folder, because no program works without that. Asks only those.
VELX_TYPE std::string RemoteDriveOf(std::string_view path);
// Whether one is mounted at this path of the host, or a link there leads to one. The folder around it must be
// on this machine and its path without links.
VELX_TYPE bool LeadsToRemoteDrive(const std::string& hostPath);

// How long a caller waits for a remote drive, and what becomes of its work after that.
enum class Patience {
    // All such callers together wait for 0.1 s in a second at most. While the drive keeps others waiting, the
    // work is not done at all.
    Moment,
    // The same, but the work is done as soon as the drive answers.
    Later,
    // Up to 3 s, as long as the drive has answered the last one who waited so long. So a slow drive is heard,
    // and one that does not answer holds up the program once. The work is done in any case.
    Seconds,
};

// Does `work`, which asks for files on the drive of a path, on another thread. Returns false if it is not
// done in time. Then it may be done later, so it must own all that it uses. On a drive of this machine it is
// done here.
VELX_TYPE bool AskDrive(std::string_view path, std::function<void()> work,
                        Patience patience = Patience::Moment);

// The same for what the user has asked for. This waits until the work is done. Every few milliseconds
// `isCanceled` is asked; once it returns true, this no longer waits, and the work is done whenever the drive
// answers.
VELX_TYPE bool AwaitDrive(std::string_view path, std::function<void()> work,
                          const std::function<bool()>& isCanceled);

// `answered` is called on another thread, for as long as the process runs, when a drive has answered after
// one of these had returned false: it is time to ask again.
VELX_TYPE void FollowLateAnswers(std::function<void()> answered);

// A folder of the host with all links resolved, except those on a remote drive that does not answer soon.
std::string RealFolder(const std::string& hostFolder);

// For the end of the process, with _Exit. The host cannot always end a thread that waits for a drive, and
// until the drive answers, the process would keep its windows, its locks and its links to other processes.
// This happens by itself if the thread is one of AskDrive and the process ends with exit.
VELX_TYPE void ReleaseFiles();

// What was last known of files, by their paths.
template <class Value> class LastKnown {
public:
    using Clock = std::chrono::steady_clock;

    // Returns what `ask` returns if the drive answers soon, otherwise what it returned last, or nothing if it
    // has never returned. `ask` runs on any thread. If it returns nothing, such as for an error of the
    // network, what was known remains. With `since`, a remote drive is not asked again if it has been asked
    // after that time. Whoever shows many files, and shows them again after late answers, needs that, or a
    // slow drive would be asked without end.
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

    // The same for a caller who waits until the drive answers.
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

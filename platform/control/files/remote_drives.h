// Drives of other machines, and others that a program provides. While such a drive does not answer, the host
// keeps whoever asks for its files waiting, often for minutes.
//
// What the user has just asked for may wait for it. What a program shows by itself, such as a title, an icon
// or a new version, must not: it asks by AskDrive or a LastKnown, and otherwise shows what it knew before.
// Silence says nothing about a file, and least of all that it is missing.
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

// The folder of the host in which the drive of a path is mounted; empty for the drives of this machine. Asks
// only those.
VELX_TYPE std::string RemoteDriveOf(std::string_view path);

// Does `work`, which asks for files on the drive of a path, on a thread of that drive, and waits for it for
// 0.1 s at most. Returns false if it is not done by then, or if the drive is still busy with earlier work.
// Then it may be done later or never, so it must own all that it uses. On a drive of this machine it is done
// here.
VELX_TYPE bool AskDrive(std::string_view path, std::function<void()> work);

// `answered` is called on another thread, for as long as the process runs, when a drive has answered after
// AskDrive had returned false: it is time to ask again.
VELX_TYPE void FollowLateAnswers(std::function<void()> answered);

// What was last known of files, by their paths.
template <class Value> class LastKnown {
public:
    // Returns what `ask` returns if the drive answers soon, otherwise what it returned last, or nothing if it
    // has never returned. `ask` runs on any thread.
    std::optional<Value> Get(const std::string& path, std::function<Value()> ask) {
        if (RemoteDriveOf(path).empty()) return ask();
        const std::shared_ptr<Answer> answer = Find(path);
        std::unique_lock lock(answer->mutex);
        constexpr std::chrono::seconds kLateAnswerAge(
            2); // otherwise a slow drive would be asked all the time
        if (answer->cameLate && Clock::now() < answer->time + kLateAnswerAge) return answer->value;
        answer->isAwaited = true;
        lock.unlock();
        AskDrive(path, [=] {
            Value value = ask();
            const std::lock_guard answering(answer->mutex);
            answer->value = std::move(value);
            answer->time = Clock::now();
            answer->cameLate = !answer->isAwaited;
        });
        lock.lock();
        answer->isAwaited = false;
        return answer->value;
    }

private:
    using Clock = std::chrono::steady_clock;
    struct Answer {
        std::mutex mutex;
        std::optional<Value> value;
        Clock::time_point time;
        bool isAwaited = false, cameLate = false;
    };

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

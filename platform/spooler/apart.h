// Runs work that can take longer than its caller wants to wait.
// Internal to platform/spooler.
#pragma once

#include <chrono>
#include <future>
#include <thread>

namespace platform::spooler {

// Runs `work` on a thread of its own, and returns true when it is done. Meanwhile, `mayWait` is called
// repeatedly. If `mayWait` returns false, RunApart returns false at once. The work then continues, so it must
// own everything that it uses.
template <class Work, class MayWait> bool RunApart(Work work, MayWait mayWait) {
    constexpr std::chrono::milliseconds kLook(50);
    std::packaged_task<void()> task(std::move(work));
    const std::future<void> done = task.get_future();
    std::thread(std::move(task)).detach();
    while (done.wait_for(kLook) == std::future_status::timeout)
        if (!mayWait()) return false;
    return true;
}

} // namespace platform::spooler

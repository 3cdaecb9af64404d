#include "platform/desktop/reset.h"

#include "platform/control/files/drives.h"
#include "platform/control/last_error.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/requests.h"
#include "platform/profile/profile.h"

#include <unistd.h>

using namespace platform;
using namespace platform::desktop;

namespace {

constexpr int kTries = 3000;
constexpr uint32_t kRetryTime = 10; // milliseconds

bool IsUsable(const std::string& path) {
    const HINI profile = FileExists(path) ? PrfOpenProfile(path.c_str()) : 0;
    return profile && PrfCloseProfile(profile);
}

bool Outcome(uint32_t error) {
    if (error) SetLastError(error);
    return !error;
}

// Asks the running shell to make all processes use the profiles in `pair`, and then to end. Returns the
// shell's answer, or nothing if no shell is running or it has ended without an answer.
std::optional<Message> AskShell(const PRFPROFILE& pair) {
    const HPIPE pipe = OpenShellPipe();
    if (!pipe) return std::nullopt;
    std::optional<Message> answer;
    if (Send(pipe, {uint32_t(Operation::Reset), 0, 0, {pair.userName, pair.systemName}}))
        answer = Receive(pipe);
    DosClose(pipe);
    return answer;
}

void AwaitNewShell() {
    for (int tries = 0; tries < kTries; tries++) {
        if (const HPIPE pipe = OpenShellPipe()) return void(DosClose(pipe));
        usleep(kRetryTime * 1000);
    }
}

} // namespace

bool PrfReset(const PRFPROFILE* wanted) {
    const PRFPROFILE pair = {FullPath(wanted->userName), FullPath(wanted->systemName)};
    PRFPROFILE current;
    PrfQueryProfile(&current);
    // The current profiles are accepted without a check, because a profile that has never been written to has
    // no file.
    const bool isSound = pair == current || (IsUsable(pair.userName) && IsUsable(pair.systemName));
    if (!isSound || SameFile(pair.userName, pair.systemName)) return Outcome(PRFERR_CANNOT_READ);
    if (IsShellProcess()) return Outcome(WPERR_NOT_WORKPLACE);
    for (int tries = 0; tries < kTries; tries++) {
        if (const std::optional<Message> answer = AskShell(pair)) {
            if (answer->first) AwaitNewShell();
            return Outcome(answer->code);
        }
        if (const HMTX mutex = TakeShellMutex(kRetryTime)) {
            const bool switched = SwitchProfiles(pair);
            DosReleaseMutexSem(mutex);
            DosCloseMutexSem(mutex);
            return switched;
        }
    }
    return Outcome(WPERR_NOT_WORKPLACE);
}

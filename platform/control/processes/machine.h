// The "machine" is all processes that share a data folder.
//
// A process on the machine gets a small number when it first uses windows or inter-process communication. It
// holds this number by locking one byte of a file. The host releases the lock when the process ends, even
// after a crash.
#pragma once

#include "platform/control/processes/processes.h"

#include <string>
#include <sys/stat.h>
#include <vector>

namespace platform {

inline constexpr uint32_t kLastProcessNumber = 2047;

// Returns the host folder for run-time files, which only this user can enter, or an empty text if there is no
// such folder.
const std::string& RunFolder();

// Returns the number of this process, which is allocated by the first call. Returns 0 if no number is
// available. The process then cannot communicate with the others.
VELX_TYPE uint32_t ProcessNumber();

struct NumberedProcess {
    uint32_t number;
    PID id;
};
std::vector<NumberedProcess> NumberedProcesses(); // including this process
// Returns the host's identifier of the process whose ProcessNumber is `number`, or 0 if there is none on this
// computer.
PID ProcessWithNumber(uint32_t number);

// Whether there is a process whose ProcessNumber is `number`. It may run on another computer with the same
// data folder, and cannot be reached then.
bool IsNumberTaken(uint32_t number);

// Whether `file` is the lock file that holds the numbers of the processes. A process must not open and close
// this file a second time, for example to copy it, because the host would release the lock.
bool HoldsNumbers(const struct stat& file);

// Makes this process the owner of the desktop's screen. Returns false if another process owns it, or this
// process has no ProcessNumber.
bool ClaimDesktop();
uint32_t DesktopNumber(); // the number of the owner of the screen, or 0

// These functions set and return the number of this process's desktop session. A session is a screen with all
// processes that show windows on it. Its number is the ProcessNumber of the process that owns the screen.
// Programs that this process starts join the same session.
void SetSessionNumber(uint32_t number);
uint32_t SessionNumber();

} // namespace platform

// The machine: all processes that share a data folder. For the inside of the platform.
//
// Each has a small number, which it holds as a lock on one byte of a file. The host releases the
// lock however the process ends, so nothing needs cleaning up after a crash.
#pragma once

#include "platform/control/processes/processes.h"

#include <string>
#include <sys/stat.h>
#include <vector>

namespace platform {

inline constexpr uint32_t kLastProcessNumber = 2047;

// The host folder for run-time files, which only this user can enter. Empty if it can't be obtained.
const std::string& RunFolder();

// This process's number, allocated at the first call. 0 if none is available; the process then works
// without the others.
uint32_t ProcessNumber();

struct NumberedProcess {
    uint32_t number;
    PID id;
};
std::vector<NumberedProcess> NumberedProcesses(); // this one included
PID ProcessWithNumber(uint32_t number);           // 0 if none, or if this computer does not have it

// Also true for a process of another computer that uses the same data folder. It cannot be reached.
bool IsNumberTaken(uint32_t number);

// Whether this is the file whose locks are the numbers. A process that opens and closes it once more, such as
// to copy it, loses its number.
bool HoldsNumbers(const struct stat& file);

// One process at a time has the desktop's screen.
bool ClaimDesktop();
uint32_t DesktopNumber(); // 0 if none

// The number of the process whose screen the programs that we start are to join.
void SetSessionNumber(uint32_t number);
uint32_t SessionNumber();

} // namespace platform

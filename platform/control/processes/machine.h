// The machine: all processes that share a data folder. For the inside of the platform.
//
// Each has a small number, which it holds as a lock on one byte of a file. The host takes the lock
// away when the process ends, however it does, so nothing of a crashed run has to be cleared.
#pragma once

#include "platform/control/processes/processes.h"

#include <string>
#include <vector>

namespace platform {

inline constexpr uint32_t kLastProcessNumber = 2047;

// The host folder for run-time files, which only this user can enter. Empty if it can't be had.
const std::string& RunFolder();

// This process's number, taken at the first call. 0 if there is none to be had: it stays alone then.
uint32_t ProcessNumber();

struct NumberedProcess {
    uint32_t number;
    PID id;
};
std::vector<NumberedProcess> NumberedProcesses(); // this one included
PID ProcessWithNumber(uint32_t number);           // 0: none

// One process at a time has the desktop's screen.
bool ClaimDesktop();
uint32_t DesktopNumber(); // 0: none

// A name in the host's abstract socket space that no other machine uses.
std::string SocketName(const std::string& what);

// The number of the process whose screen the programs that we start are to join.
void SetSessionNumber(uint32_t number);
uint32_t SessionNumber();

} // namespace platform

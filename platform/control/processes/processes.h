// Starts programs, lists and ends processes, and runs functions when this process ends.
//
// Only processes of the suite can be listed or ended: those that use the same data folder and have used
// windows or inter-process communication, and those that this process has started.
#pragma once

#include "platform/control/files/files.h"
#include "platform/control/return_codes.h"

#include <string>
#include <string_view>
#include <vector>

using PID = uint32_t; // the host's identifier of a process; 0 means none
using TID = uint32_t; // the host's identifier of a thread

enum ExecMode {
    EXEC_SYNC,        // returns when the program has ended
    EXEC_ASYNC,       // returns at once
    EXEC_ASYNCRESULT, // returns at once, and DosWaitChild fetches the result
};
enum : uint32_t { TC_EXIT = 0, TC_TRAP = 2, TC_KILLPROCESS = 3 };

struct RESULTCODES {
    uint32_t codeTerminate; // a TC_ value, or the PID if DosExecPgm did not wait for the program
    uint32_t codeResult;    // the program's exit code, or 128 plus the signal that ended it
};

// The standard handles of a new program. 0 means that it uses the handle of this process.
struct StandardHandles {
    platform::FileHandle input = 0, output = 0, error = 0;
};

// Starts a program without a command shell. The program uses the same screen as this process, if there is
// one.
//
// `program` is a drive path, or a name without a folder. Such a name is looked for in the folders of this
// program, of the platform library and of PATH, but not in the current directory, which may contain untrusted
// files. Case does not matter, and "CLIPOS2.EXE" also finds the file clipos2. `arguments` is null or has the
// form "name\0tail\0\0". The tail is split at spaces and tabs, except within double quotes, and \" stands for
// a quote. `environment` has the form "A=1\0B=2\0\0", or is null to pass on the variables of this process.
//
// If the program cannot be started, `failed` (may be null) receives its name.
VELX_API APIRET DosExecPgm(char* failed, int failedSize, ExecMode mode, const char* arguments,
                           const char* environment, RESULTCODES* result, const char* program,
                           const StandardHandles* handles = nullptr);

// Returns the drive path of the file that DosExecPgm starts for `program`, or an empty text if there is none.
namespace platform {
VELX_TYPE std::string FindProgramFile(const std::string& program);
}

// Returns the result of a program that was started with EXEC_ASYNCRESULT, or ERROR_CHILD_NOT_COMPLETE if it
// is still running and `wait` is false.
VELX_API APIRET DosWaitChild(PID child, bool wait, RESULTCODES* result);

// Creates a pipe. What is written to the handle `write` can be read from the handle `read`. Close both like
// files.
VELX_API APIRET DosCreatePipe(platform::FileHandle* read, platform::FileHandle* write);

// Tells a process of the suite to end, and kills it if it is still running after two seconds. Returns
// ERROR_INVALID_PROCID if the process does not belong to the suite.
enum KillScope { DKP_PROCESS = 1 };
VELX_API APIRET DosKillProcess(KillScope scope, PID process);

struct ProcessInfo {
    PID id, parent;
    uint32_t threads;
    std::string program; // full drive path
};
// Lists the running processes of the suite, including this one.
VELX_API APIRET DosQuerySysState(std::vector<ProcessInfo>* processes);

// Adds or removes a routine that runs when this process ends. The routine that was added last runs first. It
// gets a TC_ value as the reason, and must return. If DosKillProcess ends the process, the routines run on a
// separate thread.
enum ExitListOrder { EXLST_ADD = 1, EXLST_REMOVE = 2 };
VELX_API APIRET DosExitList(ExitListOrder order, void (*routine)(uint32_t reason));

// Replaces a module or program by a copy of `replacement`, even if it is in use. Processes that have loaded
// the old file continue to use it. If `backup` is not null, the old file is copied to this path first.
//
// If `replacement` is null, the file is replaced by a copy of itself. This copy can be overwritten or deleted
// without affecting the processes that use the old file.
VELX_API APIRET DosReplaceModule(const char* module, const char* replacement, const char* backup);

namespace platform {

// Sets a function that tells a program with windows to save its data and to quit. The function is called on a
// separate thread when the process receives SIGTERM, SIGHUP or SIGINT. It is not called for a signal that the
// program handles itself, or for an ignored SIGHUP or SIGINT.
//
// If the function returns true, the process has 5 seconds to end by itself. If it returns false, the process
// is ended at once. If the signal was sent by DosKillProcess, the process has only 2 seconds, because
// DosKillProcess then kills it.
void SetQuitProcedure(bool (*quit)());

VELX_TYPE PID CurrentProcess();
VELX_TYPE TID CurrentThread();

// Returns the `arguments` block for DosExecPgm, with the command line `tail` after the program's name.
VELX_TYPE std::string ArgumentBlock(std::string_view program, std::string_view tail);
// Quotes a word for the tail of a command line, so that the program gets it as one argument.
VELX_TYPE std::string QuotedArgument(std::string_view word);

} // namespace platform

// Starting programs, listing and ending our processes, and what runs when this one ends.
//
// A process is ours if it shares our data folder and has used windows or inter-process
// communication, or if this process started it. No other can be listed or ended.
#pragma once

#include "platform/control/files/files.h"
#include "platform/control/return_codes.h"

#include <string>
#include <string_view>
#include <vector>

using PID = uint32_t; // the host's number of a process; 0 is none
using TID = uint32_t; // of a thread

enum ExecMode {
    EXEC_SYNC,        // returns when the program has ended
    EXEC_ASYNC,       // returns at once
    EXEC_ASYNCRESULT, // the same, and DosWaitChild fetches the result
};
enum : uint32_t { TC_EXIT = 0, TC_TRAP = 2, TC_KILLPROCESS = 3 };

struct RESULTCODES {
    uint32_t codeTerminate; // TC_; of a program that was not waited for: its PID
    uint32_t codeResult;    // its exit code
};

// The standard handles of a new program. 0 leaves it ours.
struct StandardHandles {
    platform::FileHandle input = 0, output = 0, error = 0;
};

// Starts a program, never through a command shell. It shares our screen, if we have one.
//
// `program` is a drive path, or a bare name that is looked for beside this program and along PATH, but not
// in the current directory, which may be any folder of documents. Case does not matter, and "CLIPOS2.EXE"
// also finds the file clipos2. `arguments` is null or the block "name\0tail\0\0". The tail is cut at blanks;
// double quotes hold words together, and \" is a quote. `environment` is null for ours, or "A=1\0B=2\0\0".
//
// Returns ERROR_FILE_NOT_FOUND, ERROR_PATH_NOT_FOUND, ERROR_ACCESS_DENIED, ERROR_NOT_ENOUGH_MEMORY,
// ERROR_BAD_ENVIRONMENT or ERROR_BAD_FORMAT; `failed` (may be null) then gets the program's name.
VELX_API APIRET DosExecPgm(char* failed, int failedSize, ExecMode mode, const char* arguments,
                           const char* environment, RESULTCODES* result, const char* program,
                           const StandardHandles* handles = nullptr);

// The drive path of the file that DosExecPgm starts for a name. Empty if there is none.
namespace platform {
VELX_TYPE std::string FindProgramFile(const std::string& program);
}

// For a program started with EXEC_ASYNCRESULT. Without `wait`: ERROR_CHILD_NOT_COMPLETE while it runs.
VELX_API APIRET DosWaitChild(PID child, bool wait, RESULTCODES* result);

// Data written to one end can be read from the other. Both are closed like files.
VELX_API APIRET DosCreatePipe(platform::FileHandle* read, platform::FileHandle* write);

// Ends one of our processes; its exit list gets two seconds. ERROR_INVALID_PROCID for any other number.
enum KillScope { DKP_PROCESS = 1 };
VELX_API APIRET DosKillProcess(KillScope scope, PID process);

struct ProcessInfo {
    PID id, parent;
    uint32_t threads;
    std::string program; // full drive path
};
VELX_API APIRET DosQuerySysState(std::vector<ProcessInfo>* processes); // this one included

// Routines that run once when the process ends, by exit or by DosKillProcess (then on a thread of
// their own), the last one added first. They get a TC_ reason and simply return.
enum ExitListOrder { EXLST_ADD = 1, EXLST_REMOVE = 2 };
VELX_API APIRET DosExitList(ExitListOrder order, void (*routine)(uint32_t reason));

// Replaces a module or program, even one in use, with a copy of `replacement`, and keeps the old one as
// `backup`; processes that have loaded it continue to use the old one. Either may be null.
// Without a replacement the file can be overwritten or deleted afterwards.
VELX_API APIRET DosReplaceModule(const char* module, const char* replacement, const char* backup);

namespace platform {

// For programs with windows: when the host tells the process to end, by SIGTERM, SIGHUP or SIGINT, `quit` is
// called on a thread of its own. If it returns true, the process has some seconds to save and to end by
// itself.
void SetQuitProcedure(bool (*quit)());

VELX_TYPE PID CurrentProcess();
VELX_TYPE TID CurrentThread();

// The block for DosExecPgm, from a tail as it stands.
VELX_TYPE std::string ArgumentBlock(std::string_view program, std::string_view tail);
// Quotes a word for such a tail, so that it arrives as one argument whatever it contains.
VELX_TYPE std::string QuotedArgument(std::string_view word);

} // namespace platform

// The protocol between programs and the desktop shell: one message in each direction through a named
// pipe. The shell greets a client with an empty message once it has counted it, and sends another
// before it begins to work on a request (but for the last three operations).
#pragma once

#include "platform/ipc/pipes.h"
#include "platform/ipc/semaphores.h"

#include <optional>

namespace platform::desktop {

inline constexpr char kShellPipe[] = "\\PIPE\\DESKTOP";
inline constexpr char kNoWindowsSwitch[] = "--no-windows";

enum class Operation : uint32_t {
    Query, // for each of the texts; the handles are in the answer's texts, and the first one in `first`
    QueryPath,
    Create,
    SetData,
    Open,
    Save,
    Destroy,
    Shadow,
    Copy,
    Move,
    Register,
    Deregister,
    ListClasses,
    Leave,  // returns whether the shell ends now
    Retire, // a shell without windows makes room for one with them, and returns whether it is one
    Reset,  // it ends, switches to the profiles in the texts, and returns whether another will follow
};

// In a request `code` is the operation; in an answer it is 0 or the error, and `first` the result. The names
// that aliases in the texts of Create and SetData stand for follow these, as the shell may not have met them.
struct Message {
    uint32_t code = 0, first = 0, second = 0;
    std::vector<std::string> texts;

    std::string Text(size_t index) const { return index < texts.size() ? texts[index] : ""; }
};

VELX_TYPE bool Send(HPIPE pipe, const Message& message);
VELX_TYPE std::optional<Message> Receive(HPIPE pipe); // nothing when the other end is gone, or talks nonsense

// Connects to the shell that runs; 0 when none listens, or none on this computer.
VELX_TYPE HPIPE OpenShellPipe(bool* isElsewhere = nullptr);

// The owner of this mutex is the shell, or prevents one from starting. Returns 0 on a time-out, and
// if there is none and none can be made, as on a full disk.
VELX_TYPE HMTX TakeShellMutex(uint32_t timeout);
VELX_TYPE bool ShellMutexExists();

// In the shell's own process the calls of objects.h go straight to this.
VELX_TYPE void SetLocalShell(Message (*answer)(const Message& request));
bool IsShellProcess();

} // namespace platform::desktop

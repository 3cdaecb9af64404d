// The protocol between programs and the desktop shell. Messages go in both directions through a named pipe.
// The shell sends an empty message when it has accepted a client. For most requests, it sends another empty
// message before it begins to work, and then the answer. For the operations Leave, Retire and Reset, it sends
// only the answer.
#pragma once

#include "platform/ipc/pipes.h"
#include "platform/ipc/semaphores.h"

#include <optional>

namespace platform::desktop {

inline constexpr char kShellPipe[] = "\\PIPE\\DESKTOP";
inline constexpr char kNoWindowsSwitch[] = "--no-windows";

// The operations of a request. After an update, the shell and its clients can be of different versions. So do
// not change the messages of an operation, but add a new operation at the end. An earlier shell answers a new
// operation with an error.
enum class Operation : uint32_t {
    // Returns the handles of objects. Each text of the request is an identifier or path. The texts of the
    // answer are the handles as decimal numbers, and `first` is the first handle.
    Query,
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
    Leave, // disconnects the client; returns whether the shell ends now
    // Ends a shell without windows, because one with windows wants to start. Returns whether the shell ends.
    Retire,
    // Ends the shell, and makes all processes use the profiles that the request names. The texts of the
    // request are the paths of the user profile and the system profile. Returns whether another shell will be
    // started.
    Reset,
};

// A request or an answer. The `code` of a request is its operation. The `code` of an answer is 0 or an error,
// and `first` is the result. An alias replaces a file name that the code page cannot express. If a request of
// Create or SetData contains aliases, the names themselves follow as further texts, because the shell may not
// know these aliases yet.
struct Message {
    uint32_t code = 0, first = 0, second = 0;
    std::vector<std::string> texts;

    std::string Text(size_t index) const { return index < texts.size() ? texts[index] : ""; }
};

VELX_TYPE bool Send(HPIPE pipe, const Message& message);
VELX_TYPE std::optional<Message> Receive(HPIPE pipe); // nothing if this fails

// Connects to the running shell. Returns 0 if no shell can be reached. Then `isElsewhere` tells whether a
// shell on another computer is the reason.
VELX_TYPE HPIPE OpenShellPipe(bool* isElsewhere = nullptr);

// Takes the mutex that the shell owns while it runs. While another process owns it, no shell can start.
// Returns 0 if the mutex does not become free within `timeout` milliseconds, or if it cannot be created.
VELX_TYPE HMTX TakeShellMutex(uint32_t timeout);
VELX_TYPE bool ShellMutexExists();

// Makes the functions of objects.h call `answer` directly instead of using a pipe. Only the shell's own
// process calls this.
VELX_TYPE void SetLocalShell(Message (*answer)(const Message& request));
bool IsShellProcess();

} // namespace platform::desktop

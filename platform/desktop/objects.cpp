// The functions of objects.h, which send requests to the desktop shell.
#include "platform/desktop/objects.h"

#include "platform/control/bytes.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/last_error.h"
#include "platform/control/modules/modules.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/requests.h"

#include <cstring>
#include <mutex>
#include <unistd.h>
#include <utility>

namespace platform::desktop {

namespace {

constexpr size_t kMaxMessage = 65535;
constexpr int kConnectTries = 30'000, kMaxStarts = 4; // one try per millisecond
// The number of tries after which a process no longer waits for another process to start a shell, but starts
// one itself. The other process may hang.
constexpr int kTriesWithoutTurn = 1000;
constexpr char kShellMutex[] = "\\SEM32\\DESKTOP";
// The name of a semaphore that exists while a process has the turn to start a shell. The others must wait.
constexpr char kTurnToStart[] = "\\SEM32\\DESKTOP START";

Message (*localShell)(const Message&) = nullptr;

std::string Encode(const Message& message) {
    std::string bytes = Bytes({message.code, message.first, message.second});
    for (const std::string& text : message.texts) bytes += Terminated(text);
    return bytes;
}

// Returns the process of the running shell, which owns the shell's mutex. Returns 0 if no shell is running.
PID ShellProcess() {
    HMTX mutex = 0;
    PID process = 0;
    TID thread;
    uint32_t count;
    if (DosOpenMutexSem(kShellMutex, &mutex)) return 0;
    DosQueryMutexSem(mutex, &process, &thread, &count);
    DosCloseMutexSem(mutex);
    return process;
}

class Connection {
public:
    ~Connection() { Leave(); }

    Message Ask(const Message& request) {
        if (Encode(request).size() > kMaxMessage) return {WPERR_BUFFER_TOO_SMALL};
        std::lock_guard lock(mutex_);
        // The first Receive gets the message with which the shell accepts the request. If this message does
        // not come, the shell has not begun to work on the request, so the request can be repeated.
        for (int tries = 0; !pipe_ || !Send(pipe_, request) || !Receive(pipe_); tries++) {
            Close();
            if (tries > kMaxStarts || !Connect()) return {WPERR_NOT_WORKPLACE};
        }
        const std::optional<Message> answer = Receive(pipe_);
        if (!answer) Close();
        return answer.value_or(Message{WPERR_NOT_WORKPLACE});
    }

    bool Wake() {
        std::lock_guard lock(mutex_);
        return pipe_ || !TakeTurn() || StartedShellRuns() ||
               DosWaitNPipe(kShellPipe, 1) != ERROR_FILE_NOT_FOUND || Start();
    }

    void Leave() {
        std::lock_guard lock(mutex_);
        // This process may have started a shell, but be connected to one that another program has started.
        // Its own shell may then still be waiting for a first client, so this process must not wait for the
        // end of its own shell.
        const bool hasStartedIt = pipe_ && started_ && started_ == ShellProcess();
        const bool ends =
            pipe_ && Send(pipe_, {uint32_t(Operation::Leave)}) && Receive(pipe_).value_or(Message()).first;
        Close();
        EndTurn();
        RESULTCODES result;
        if (ends && hasStartedIt) DosWaitChild(std::exchange(started_, 0), true, &result);
    }

private:
    bool Connect() {
        int starts = 0;
        bool isElsewhere = false;
        for (int tries = 0; tries < kConnectTries; tries++) {
            const bool mayStart = TakeTurn() || tries > kTriesWithoutTurn;
            if ((pipe_ = OpenShellPipe(&isElsewhere)) || isElsewhere) break;
            if (mayStart && !StartedShellRuns() && (++starts > kMaxStarts || !Start())) break;
            usleep(1000);
        }
        EndTurn();
        return pipe_;
    }

    // Returns whether this process may start a shell. Only one process at a time may do so, until it is
    // connected. Otherwise, programs that start at the same moment would start several shells. A shell that
    // nobody needs ends only after several seconds, and the program that has started it may wait for its end.
    bool TakeTurn() {
        return turn_ || DosCreateEventSem(kTurnToStart, &turn_, DC_SEM_SHARED, false) != ERROR_DUPLICATE_NAME;
    }
    void EndTurn() {
        if (turn_) DosCloseEventSem(std::exchange(turn_, 0));
    }

    bool StartedShellRuns() {
        RESULTCODES result;
        if (started_ && DosWaitChild(started_, false, &result) != ERROR_CHILD_NOT_COMPLETE) started_ = 0;
        return started_;
    }

    // Starts the program "desktop" in the folder of the running program. It is not searched for elsewhere,
    // because the host may have another program of that name.
    bool Start() {
        const std::string program = SplitPath(ModulePath(ProgramModule())).first + "\\desktop";
        RESULTCODES result;
        if (DosExecPgm(nullptr, 0, EXEC_ASYNCRESULT, ArgumentBlock(program, kNoWindowsSwitch).c_str(),
                       nullptr, &result, program.c_str()))
            return false;
        started_ = result.codeTerminate;
        return true;
    }

    void Close() {
        if (pipe_) DosClose(std::exchange(pipe_, 0));
    }

    std::mutex mutex_;
    HPIPE pipe_ = 0;
    HEV turn_ = 0; // 0 unless this process may start a shell
    PID started_ = 0;
};

// Returns the connection of this process. DosWaitNPipe is called first, because it creates static objects
// that the connection's destructor needs. These objects are then destroyed after the connection.
Connection& TheConnection() {
    [[maybe_unused]] static const APIRET looked = DosWaitNPipe(kShellPipe, 1);
    static Connection connection;
    return connection;
}

Message Ask(const Message& request) {
    const Message answer = localShell ? localShell(request) : TheConnection().Ask(request);
    if (answer.code) SetLastError(answer.code);
    return answer;
}

Message Ask(Operation operation, uint32_t first, uint32_t second = 0,
            std::initializer_list<const char*> texts = {}) {
    Message request = {uint32_t(operation), first, second};
    std::set<std::string> names;
    for (const char* text : texts) names.merge(NamesBehind(request.texts.emplace_back(text ? text : "")));
    if (operation == Operation::Create || operation == Operation::SetData)
        request.texts.insert(request.texts.end(), names.begin(), names.end());
    return Ask(request);
}

HOBJECT NotFound() { return SetLastError(WPERR_OBJECT_NOT_FOUND), 0; }

std::string StoredPath(HOBJECT object) {
    if (!IsOfKind(object, Kind::FileSystem)) return "";
    return HandleTable(Profile(HINI_SYSTEMPROFILE)).PathOf(NumberOf(object));
}

HOBJECT StoredHandle(const char* identifier) {
    const Profile user(HINI_USERPROFILE);
    const HOBJECT object = ByteReader(user.Read(kIdentifiers, identifier)).Number(4);
    if (!object) return 0;
    const bool exists = IsOfKind(object, Kind::Abstract)
                            ? !user.Read(kAbstractObjects, HexKey(NumberOf(object))).empty()
                            : !ObjectPath(StoredPath(object)).empty();
    return exists ? object : 0;
}

// If `name` is an identifier, returns it unchanged. Otherwise returns the full path of the file, because the
// shell has its own current directory. Returns an empty string if the file does not exist.
std::string NameForShell(const char* name) { return !name ? "" : *name == '<' ? name : ObjectPath(name); }

} // namespace

bool Send(HPIPE pipe, const Message& message) {
    const std::string bytes = Encode(message);
    uint32_t done = 0;
    return DosWrite(pipe, bytes.data(), uint32_t(bytes.size()), &done) == NO_ERROR;
}

std::optional<Message> Receive(HPIPE pipe) {
    char buffer[kMaxMessage];
    uint32_t size = 0;
    if (DosRead(pipe, buffer, sizeof buffer, &size) != NO_ERROR) return std::nullopt;
    ByteReader reader({buffer, size});
    Message message = {reader.Number(4), reader.Number(4), reader.Number(4)};
    while (reader.HasMore()) message.texts.push_back(reader.Text());
    return reader ? std::optional(message) : std::nullopt;
}

HPIPE OpenShellPipe(bool* isElsewhere) {
    // A shell that ends does not wake the programs that wait for its pipe, so each wait is short.
    constexpr uint32_t kPatience = 5000, kPeriod = 50;
    HPIPE pipe = 0;
    APIRET result;
    for (uint32_t waited = 0; (result = DosOpen(kShellPipe, &pipe)) == ERROR_PIPE_BUSY && waited < kPatience;
         waited += kPeriod)
        DosWaitNPipe(kShellPipe, kPeriod);
    if (isElsewhere) *isElsewhere = result == ERROR_ACCESS_DENIED;
    if (result != NO_ERROR) return 0;
    if (DosSetNPHState(pipe, NP_READMODE_MESSAGE) == NO_ERROR && Receive(pipe)) return pipe;
    DosClose(pipe);
    return 0;
}

HMTX TakeShellMutex(uint32_t timeout) {
    HMTX mutex = 0;
    if (DosCreateMutexSem(kShellMutex, &mutex, DC_SEM_SHARED, false) && DosOpenMutexSem(kShellMutex, &mutex))
        return 0;
    const APIRET result = DosRequestMutexSem(mutex, timeout);
    if (result == NO_ERROR || result == ERROR_SEM_OWNER_DIED) return mutex;
    DosCloseMutexSem(mutex);
    return 0;
}

bool ShellMutexExists() {
    HMTX mutex = 0;
    const APIRET result = DosOpenMutexSem(kShellMutex, &mutex);
    if (result == NO_ERROR) DosCloseMutexSem(mutex);
    return result == NO_ERROR || result == ERROR_ACCESS_DENIED; // denied if another computer owns it
}

std::vector<HOBJECT> QueryFiles(const std::vector<std::string>& paths) {
    constexpr size_t kMostAtOnce = 1000, kMostBytes = kMaxMessage / 2;
    std::vector<HOBJECT> files;
    for (size_t next = 0; next < paths.size();) {
        Message request = {uint32_t(Operation::Query)};
        for (size_t bytes = 0;
             next < paths.size() && request.texts.size() < kMostAtOnce && bytes < kMostBytes; next++) {
            request.texts.push_back(ObjectPath(paths[next]));
            bytes += request.texts.back().size();
        }
        const Message answer = Ask(request);
        for (size_t i = 0; i < request.texts.size(); i++)
            files.push_back(HOBJECT(strtoul(answer.Text(i).c_str(), nullptr, 10)));
    }
    return files;
}

bool IsShellProcess() { return localShell; }
void SetLocalShell(Message (*answer)(const Message&)) { localShell = answer; }

} // namespace platform::desktop

using namespace platform;
using namespace platform::desktop;

bool platform::WakeDesktop() { return localShell || TheConnection().Wake(); }
void platform::LeaveDesktop() { TheConnection().Leave(); }

bool platform::IsObjectAway(const char* identifier) {
    const Profile user(HINI_USERPROFILE);
    const std::string path = StoredPath(ByteReader(user.Read(kIdentifiers, identifier)).Number(4));
    return !path.empty() && ObjectPath(path).empty() && ObjectPath(SplitPath(path).first).empty();
}

HOBJECT WinQueryObject(const char* name) {
    const std::string known = NameForShell(name);
    if (known.empty()) return NotFound();
    if (!localShell && known[0] == '<') {
        if (const HOBJECT object = StoredHandle(name)) return object;
        // The shell creates its own objects, such as <WP_DESKTOP>, at its first start. So it is asked about
        // such identifiers even if they are not stored yet.
        if (!known.starts_with("<WP_")) return NotFound();
    } else if (!localShell) {
        const uint16_t number = HandleTable(Profile(HINI_SYSTEMPROFILE)).Find(known);
        if (number) return MakeHandle(Kind::FileSystem, number);
    }
    return Ask(Operation::Query, 0, 0, {known.c_str()}).first;
}

bool WinQueryObjectPath(HOBJECT object, char* buffer, uint32_t size) {
    if (!object) return NotFound();
    std::string path = FilePath(StoredPath(object));
    if (path.empty()) path = Ask(Operation::QueryPath, object).Text(0);
    if (path.empty()) return false;
    if (path.size() >= size) return platform::SetLastError(WPERR_BUFFER_TOO_SMALL), false;
    strcpy(buffer, path.c_str());
    return true;
}

HOBJECT WinCreateObject(const char* className, const char* title, const char* setup, const char* location,
                        uint32_t ifExists) {
    return Ask(Operation::Create, ifExists, 0, {className, title, setup, NameForShell(location).c_str()})
        .first;
}

bool WinSetObjectData(HOBJECT object, const char* setup) {
    return object ? Ask(Operation::SetData, object, 0, {setup}).first : NotFound();
}

bool WinOpenObject(HOBJECT object, uint32_t view) { return Ask(Operation::Open, object, view).first; }
bool WinSaveObject(HOBJECT object) { return Ask(Operation::Save, object).first; }
bool WinDestroyObject(HOBJECT object) { return object ? Ask(Operation::Destroy, object).first : NotFound(); }
HOBJECT WinCreateShadow(HOBJECT object, HOBJECT folder) {
    return Ask(Operation::Shadow, object, folder).first;
}
HOBJECT WinCopyObject(HOBJECT object, HOBJECT folder) { return Ask(Operation::Copy, object, folder).first; }
HOBJECT WinMoveObject(HOBJECT object, HOBJECT folder) { return Ask(Operation::Move, object, folder).first; }

bool WinRegisterObjectClass(const char* className, const char* moduleName) {
    return Ask(Operation::Register, 0, 0, {className, moduleName}).first;
}

bool WinDeregisterObjectClass(const char* className) {
    return Ask(Operation::Deregister, 0, 0, {className}).first;
}

bool WinEnumObjectClasses(std::vector<OBJCLASS>* classes) {
    const Message answer = Ask(Operation::ListClasses, 0);
    classes->clear();
    for (size_t i = 0; i < answer.texts.size(); i += 2)
        classes->push_back({answer.Text(i), answer.Text(i + 1)});
    return answer.first;
}

// Starts, lists and ends processes.
//
// A child process leaves the list of children just before waitpid fetches its exit status. Until then, the
// host does not reuse its identifier, so the list never contains an unrelated process.
#include "platform/control/processes/processes.h"

#include "platform/control/arguments.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/modules/load_module.h"
#include "platform/control/processes/machine.h"

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <poll.h>
#include <set>
#include <spawn.h>
#include <sstream>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>

using namespace platform;

namespace {

namespace fs = std::filesystem;

constexpr int kTimeToEnd = 2000; // milliseconds

// The children whose exit status has not been fetched yet, each with the mode it was started in.
// The mutex guards `started`. The mode decides whether DosWaitChild may fetch the result.
struct Children {
    std::mutex mutex;
    std::map<PID, ExecMode> started;
};
// The object is never deleted, because the detached threads of DosExecPgm may still lock the mutex
// while the process destroys its static objects.
Children& TheChildren() {
    static auto* children = new Children;
    return *children;
}

bool IsPlainFile(const std::string& hostPath) {
    std::error_code error;
    return fs::is_regular_file(hostPath, error);
}

// Tries the name as given first, then one variant: "tool" also finds "tool.exe", and "SH.EXE" also
// finds "SH". A name with another extension, such as "a.txt", has no variant.
std::optional<std::string> ProgramIn(const std::string& folder, const std::string& name) {
    const size_t dot = name.rfind('.');
    const char* extension = dot == name.npos ? "" : name.c_str() + dot;
    std::vector<std::string> candidates = {name};
    if (!*extension) candidates.push_back(name + ".exe");
    if (!strcasecmp(extension, ".exe") || !strcasecmp(extension, ".com"))
        candidates.push_back(name.substr(0, dot));
    for (const std::string& candidate : candidates)
        if (const auto file = HostName(folder, candidate); file && IsPlainFile(JoinHostPath(folder, *file)))
            return JoinHostPath(folder, *file);
    return std::nullopt;
}

// A program with a colon or slash is looked for only in its own folder. An empty name matches
// nothing and gives ERROR_FILE_NOT_FOUND.
APIRET FindProgram(const std::string& program, std::string* file) {
    std::error_code error;
    std::vector<std::string> folders;
    std::string name = program;
    if (program.find_first_of(":\\/") != program.npos) {
        const std::optional<Place> place = FindPlace(program);
        if (!place || !fs::is_directory(place->folder, error)) return ERROR_PATH_NOT_FOUND;
        folders = {place->folder}, name = place->name;
    } else {
        // The folders of the suite come first, so its programs take precedence over programs of
        // the same name in PATH.
        folders = SuiteFolders();
        std::istringstream path(getenv("PATH") ? getenv("PATH") : "");
        // An empty entry, which a shell takes for the current directory, fails this test too.
        for (std::string folder; std::getline(path, folder, ':');)
            if (folder.starts_with('/')) folders.push_back(folder); // not "." or other relative folders
    }
    for (const std::string& folder : folders)
        if (const auto found = name.empty() ? std::nullopt : ProgramIn(folder, name))
            return *file = *found, NO_ERROR;
    return ERROR_FILE_NOT_FOUND;
}

// Makes the null-terminated array that posix_spawn expects. The pointers lead into `texts`, which
// must stay unchanged for as long as they are used.
std::vector<char*> Pointers(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

APIRET Spawn(const std::string& file, const char* arguments, const char* environment,
             const StandardHandles& handles, pid_t* child) {
    std::vector<std::string> words = {file}, variables = ChildEnvironment(environment);
    // Skips the name at the start of the block, because the new program gets the path of the found
    // file as its first word. For "sh\0-c x\0\0", the words are the path, "-c" and "x".
    if (arguments)
        for (const std::string& word : SplitTail(arguments + std::strlen(arguments) + 1))
            words.push_back(HostText(word));

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    int standard = STDIN_FILENO;
    // A handle is the descriptor plus 1, so output handle 8 becomes dup2(7, 1). The host performs
    // these actions in the order they are added, so the copies must come before the closing of all
    // higher descriptors.
    for (FileHandle handle : {handles.input, handles.output, handles.error}) {
        if (handle) posix_spawn_file_actions_adddup2(&actions, handle - 1, standard);
        standard++;
    }
    // Our own files are closed anyway, but a library may have opened a pipe without O_CLOEXEC. If the new
    // program inherited this pipe, the library would not see the end of the pipe until the program ends.
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // A new program inherits the signal mask of the calling thread. If that thread blocked
    // SIGTERM, the program could not react to DosKillProcess before it is killed.
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
    // posix_spawn returns the error number instead of setting errno.
    const int error = posix_spawn(child, file.c_str(), &actions, &attributes, Pointers(words).data(),
                                  Pointers(variables).data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return ReturnCodeOf(error);
}

// Fetches the result of a child in two steps: waitid with WNOWAIT reads the status but keeps the
// identifier in use, and waitpid releases it after the child has left the list.
APIRET Reap(PID child, bool wait, RESULTCODES* result) {
    siginfo_t end = {};
    int status = 0;
    do status = waitid(P_PID, child, &end, WEXITED | WNOWAIT | (wait ? 0 : WNOHANG));
    while (status != 0 && errno == EINTR);
    // With WNOHANG, waitid also succeeds if the child is still running, and then leaves si_pid at
    // 0.
    if (status == 0 && end.si_pid == 0) return ERROR_CHILD_NOT_COMPLETE;
    std::lock_guard lock(TheChildren().mutex);
    // The child is removed even if waitid failed, for example because its status was already
    // fetched. Otherwise the list would keep an identifier that the host can reuse.
    TheChildren().started.erase(child);
    if (status != 0) return ERROR_WAIT_NO_CHILDREN;
    waitpid(pid_t(child), nullptr, WNOHANG);
    // si_status is the exit code after a normal end, otherwise the signal. Exit code 7 gives
    // TC_EXIT and 7, SIGKILL (9) gives TC_KILLPROCESS and 137, and SIGSEGV (11) gives TC_TRAP and
    // 139.
    const bool killed = end.si_status == SIGTERM || end.si_status == SIGKILL || end.si_status == SIGINT;
    if (end.si_code == CLD_EXITED)
        *result = {TC_EXIT, uint32_t(end.si_status)};
    else
        *result = {killed ? TC_KILLPROCESS : TC_TRAP, 128 + uint32_t(end.si_status)};
    return NO_ERROR;
}

// A child that has its own ProcessNumber is found in both sources, and the set keeps it once.
std::set<PID> OurProcesses() {
    std::set<PID> ids;
    for (const NumberedProcess& process : NumberedProcesses()) ids.insert(process.id);
    std::lock_guard lock(TheChildren().mutex);
    for (const auto& [child, mode] : TheChildren().started) ids.insert(child);
    return ids;
}

std::optional<ProcessInfo> Describe(PID id) {
    const std::string folder = "/proc/" + std::to_string(id);
    std::error_code error;
    const std::string program = fs::read_symlink(folder + "/exe", error);
    if (error) return std::nullopt; // for example, the process has ended
    ProcessInfo info = {id, 0, 0, DrivePath(program)};
    std::ifstream status(folder + "/status");
    for (std::string line; std::getline(status, line);) {
        // A line that does not match leaves the field unchanged, so both can be tried on each
        // line. The space in the format also matches the tab after the colon.
        std::sscanf(line.c_str(), "PPid: %u", &info.parent);
        std::sscanf(line.c_str(), "Threads: %u", &info.threads);
    }
    return info;
}

// Stops ignoring SIGCHLD. A process ignores it from the start if its parent does, and the host would then
// discard the exit codes of all children.
[[gnu::constructor]] void KeepExitCodes() {
    struct sigaction before;
    // Only SIG_IGN is replaced, so a handler that is already set stays.
    if (sigaction(SIGCHLD, nullptr, &before) == 0 && before.sa_handler == SIG_IGN)
        std::signal(SIGCHLD, SIG_DFL);
}

} // namespace

PID platform::CurrentProcess() { return PID(getpid()); }
TID platform::CurrentThread() { return TID(gettid()); }

std::string platform::FindProgramFile(const std::string& program) {
    std::string file;
    return FindProgram(program, &file) ? "" : DrivePath(file);
}

APIRET DosExecPgm(char* failed, int failedSize, ExecMode mode, const char* arguments, const char* environment,
                  RESULTCODES* result, const char* program, const StandardHandles* handles) {
    *result = {};
    std::string file;
    pid_t child = 0;
    APIRET code = FindProgram(program, &file);
    if (!code) code = Spawn(file, arguments, environment, handles ? *handles : StandardHandles(), &child);
    if (failed && failedSize > 0) std::snprintf(failed, size_t(failedSize), "%s", code ? program : "");
    if (code) return code;
    {
        // The child must be in the list before Reap can run. If the thread below removed it first,
        // this line would add it again after its end, and nothing would remove it.
        std::lock_guard lock(TheChildren().mutex);
        TheChildren().started[PID(child)] = mode;
    }
    if (mode == EXEC_SYNC) return Reap(PID(child), true, result);
    result->codeTerminate = PID(child);
    // This thread fetches the status of a child that nobody waits for, so that the child leaves
    // the list and the host can release its identifier. With EXEC_ASYNCRESULT, both remain until
    // DosWaitChild succeeds.
    if (mode == EXEC_ASYNC)
        std::thread([child] {
            RESULTCODES unwanted;
            Reap(PID(child), true, &unwanted);
        }).detach();
    return NO_ERROR;
}

APIRET DosWaitChild(PID child, bool wait, RESULTCODES* result) {
    {
        // The lock ends before Reap, which takes the same mutex and may wait for a long time.
        // After a result was fetched, the child is no longer in the list, so a second call returns
        // ERROR_INVALID_PROCID.
        std::lock_guard lock(TheChildren().mutex);
        const auto found = TheChildren().started.find(child);
        if (found == TheChildren().started.end() || found->second != EXEC_ASYNCRESULT)
            return ERROR_INVALID_PROCID;
    }
    return Reap(child, wait, result);
}

APIRET DosCreatePipe(FileHandle* read, FileHandle* write) {
    int ends[2];
    // O_CLOEXEC keeps both ends out of programs started meanwhile. A program gets an end only
    // through StandardHandles, as dup2 makes a copy without this flag.
    if (pipe2(ends, O_CLOEXEC) != 0) return ReturnCodeOf(errno);
    *read = ends[0] + 1, *write = ends[1] + 1;
    return NO_ERROR;
}

APIRET DosKillProcess(KillScope, PID id) {
    // The descriptor is opened before the check, so the signal cannot reach a new process with the same
    // identifier.
    const Descriptor process(int(syscall(SYS_pidfd_open, id, 0)));
    if (!process || !OurProcesses().contains(id)) return ERROR_INVALID_PROCID;
    auto send = [&](int signal) { return syscall(SYS_pidfd_send_signal, *process, signal, nullptr, 0) == 0; };
    if (!send(SIGTERM)) return ERROR_INVALID_PROCID;
    // The process descriptor becomes readable when the process ends, even if its status has not
    // been fetched. A timeout or a failed poll leads to SIGKILL, and the function does not wait
    // for its effect.
    pollfd ended = {*process, POLLIN, 0};
    if (poll(&ended, 1, kTimeToEnd) <= 0) send(SIGKILL);
    return NO_ERROR;
}

APIRET DosQuerySysState(std::vector<ProcessInfo>* processes) {
    processes->clear();
    // A process may end after it was listed. Describe then finds no program file, and the process
    // is left out.
    for (PID id : OurProcesses())
        if (std::optional<ProcessInfo> info = Describe(id)) processes->push_back(std::move(*info));
    return NO_ERROR;
}

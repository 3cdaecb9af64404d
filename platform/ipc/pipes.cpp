// Named pipes, whose handles begin far above those of files, and the functions for both.
#include "platform/ipc/pipes.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/redirector.h"
#include "platform/ipc/pipe_end.h"

#include <csignal>
#include <fcntl.h>
#include <map>
#include <mutex>
#include <strings.h>

using namespace platform;

namespace {

constexpr char kPrefix[] = "\\PIPE\\";
// Handles of files are descriptors plus 1. The functions for both kinds compare a handle with this
// number to choose the way.
constexpr HPIPE kFirstPipe = 1 << 24;

// The mutex protects the map and `next`, but not the ends themselves. `next` only increases, so
// the handle of a closed pipe is not given to the next one.
struct Ends {
    std::mutex mutex;
    std::map<HPIPE, std::shared_ptr<PipeEnd>> byHandle;
    HPIPE next = kFirstPipe;
};
Ends& TheEnds() {
    // Never deleted, so threads that still run while the process exits can use it. The ends that
    // are open then are not destroyed either, and their numbers stay in the shared record.
    static auto* ends = new Ends;
    return *ends;
}

template <class Start> APIRET AddEnd(const char* name, HPIPE* handle, Start start) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain || plain->empty()) return ERROR_PATH_NOT_FOUND;
    auto end = std::make_shared<PipeEnd>();
    // Runs without the lock, because it may have to connect to another process. If it fails, no
    // handle is created, and `*handle` is not changed.
    if (const APIRET code = start(*end, *plain)) return code;
    std::lock_guard lock(TheEnds().mutex);
    *handle = TheEnds().next++;
    TheEnds().byHandle[*handle] = std::move(end);
    return NO_ERROR;
}

template <class Work> APIRET WithEnd(HPIPE handle, Work work) {
    std::unique_lock lock(TheEnds().mutex);
    const auto found = TheEnds().byHandle.find(handle);
    if (found == TheEnds().byHandle.end()) return ERROR_INVALID_HANDLE;
    // The copy keeps the end alive if another thread closes the handle during `work`. The lock is
    // released first, because `work` may wait for the other process indefinitely, and all other
    // pipes would wait with it.
    const std::shared_ptr<PipeEnd> end = found->second;
    lock.unlock();
    return work(*end);
}

// Writes to a file or pipe, without the signal SIGPIPE, which would end this process if nobody reads the
// pipe.
int WriteWithoutSignal(HFILE file, const void* buffer, size_t size, size_t* done) {
    sigset_t broken, before;
    sigemptyset(&broken);
    sigaddset(&broken, SIGPIPE);
    // Blocks the signal for this thread only. A failed write then leaves it pending instead of
    // ending the process.
    pthread_sigmask(SIG_BLOCK, &broken, &before);
    const int error = WriteFile(file, buffer, size, done);
    const timespec now = {};
    // The pending signal must be taken before the old mask returns, or it would be delivered at
    // that moment. The time-out of zero prevents waiting if there is none, for example because the
    // process ignores SIGPIPE.
    if (error == EPIPE) sigtimedwait(&broken, nullptr, &now);
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return error;
}

} // namespace

// The two sizes have no effect.
APIRET DosCreateNPipe(const char* name, HPIPE* pipe, uint32_t openMode, uint32_t pipeMode, uint32_t, uint32_t,
                      uint32_t defaultTimeout) {
    return AddEnd(name, pipe, [&](PipeEnd& end, const std::string& plain) {
        return end.Create(plain, openMode, pipeMode, defaultTimeout);
    });
}

APIRET DosConnectNPipe(HPIPE pipe) { return WithEnd(pipe, std::mem_fn(&PipeEnd::Connect)); }
APIRET DosDisConnectNPipe(HPIPE pipe) { return WithEnd(pipe, std::mem_fn(&PipeEnd::Disconnect)); }

APIRET DosWaitNPipe(const char* name, uint32_t timeout) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    return plain && !plain->empty() ? PipeEnd::WaitForInstance(*plain, timeout) : ERROR_PATH_NOT_FOUND;
}

APIRET DosPeekNPipe(HPIPE pipe, void* buffer, uint32_t size, uint32_t* done, AVAILDATA* available,
                    uint32_t* state) {
    return WithEnd(pipe, [&](PipeEnd& end) { return end.Peek(buffer, size, done, available, state); });
}

APIRET DosTransactNPipe(HPIPE pipe, const void* request, uint32_t length, void* answer, uint32_t size,
                        uint32_t* done) {
    *done = 0;
    return WithEnd(pipe, [&](PipeEnd& end) -> APIRET {
        // Without this read mode, the read could not tell where the answer ends. If the answer is
        // longer than `size`, the result is ERROR_MORE_DATA, and DosRead returns the rest.
        if (!(end.Mode() & NP_READMODE_MESSAGE)) return ERROR_BAD_FORMAT;
        uint32_t written = 0;
        const APIRET code = end.Write(request, length, &written);
        return code ? code : end.Read(answer, size, done);
    });
}

APIRET DosQueryNPHState(HPIPE pipe, uint32_t* state) {
    return WithEnd(pipe, [&](PipeEnd& end) { return *state = end.Mode(), NO_ERROR; });
}

APIRET DosSetNPHState(HPIPE pipe, uint32_t state) {
    return WithEnd(pipe, [&](PipeEnd& end) { return end.SetMode(state); });
}

APIRET DosOpen(const char* name, HFILE* file) {
    // ObjectName only tests the prefix here; AddEnd calls it again for the name, and refuses an
    // empty one.
    if (ObjectName(name, kPrefix)) return AddEnd(name, file, std::mem_fn(&PipeEnd::Open));
    const std::optional<std::string> host = strcasecmp(name, "NUL") == 0 ? "/dev/null" : HostPath(name);
    if (!host) return ERROR_PATH_NOT_FOUND;
    int descriptor = -1;
    // Without O_CREAT, so a missing file is an error. The handle is the descriptor plus 1:
    // descriptor 0 becomes handle 1, and 0 is never a valid handle.
    if (int error = OpenOnDrive(name, *host, O_RDWR, &descriptor)) return ReturnCodeOf(error);
    *file = descriptor + 1;
    return NO_ERROR;
}

APIRET DosRead(HFILE file, void* buffer, uint32_t size, uint32_t* done) {
    *done = 0;
    // PipeEnd::Read adds to `*done`, and therefore needs the 0 stored above.
    if (file >= kFirstPipe) return WithEnd(file, [&](PipeEnd& end) { return end.Read(buffer, size, done); });
    if (file <= 0) return ERROR_INVALID_HANDLE;
    // Repeats the call if a signal interrupts it before any data is read.
    const ssize_t got = TEMP_FAILURE_RETRY(read(file - 1, buffer, size));
    if (got < 0) return ReturnCodeOf(errno);
    *done = uint32_t(got);
    // The read above goes directly to the descriptor, so a loaded redirector has to be told how
    // many bytes were read.
    if (Redirector* redirector = LoadedRedirector()) redirector->Moved(file - 1, *done, 0);
    return NO_ERROR;
}

APIRET DosWrite(HFILE file, const void* buffer, uint32_t size, uint32_t* done) {
    *done = 0;
    if (file >= kFirstPipe) return WithEnd(file, [&](PipeEnd& end) { return end.Write(buffer, size, done); });
    if (file <= 0) return ERROR_INVALID_HANDLE;
    size_t written = 0;
    // A write can fail after a part of the data, so `*done` is stored even if there is an error.
    const int error = WriteWithoutSignal(file, buffer, size, &written);
    *done = uint32_t(written);
    return ReturnCodeOf(error);
}

APIRET DosResetBuffer(HFILE file) {
    // The empty function still goes through WithEnd, so that a closed handle gives
    // ERROR_INVALID_HANDLE.
    if (file >= kFirstPipe) return WithEnd(file, [](PipeEnd&) { return NO_ERROR; });
    const int error = file > 0 ? FlushFile(file) : EBADF;
    // For a device, the host returns EINVAL. This is no error, because a device has no data on a disk.
    return error == EINVAL ? NO_ERROR : ReturnCodeOf(error);
}

APIRET DosClose(HFILE file) {
    if (file < kFirstPipe) return file > 0 ? ReturnCodeOf(CloseFile(file)) : ERROR_INVALID_HANDLE;
    std::lock_guard lock(TheEnds().mutex);
    // Removes only the map's reference. If another thread is still using the end, its destructor
    // runs when that call returns, and only then is a server's instance free again.
    return TheEnds().byHandle.erase(file) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

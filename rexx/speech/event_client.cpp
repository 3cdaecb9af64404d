#include "rexx/speech/event_client.h"

#include "platform/control/clock.h"
#include "platform/control/processes/faults.h"
#include "platform/ipc/queues.h"
#include "platform/ipc/semaphores.h"
#include "rexx/speech/event_block.h"

#include <cinttypes>
#include <cstdarg>
#include <cstdio>
#include <ctime>

namespace speech {
namespace {

using enum FailurePoint;
using enum EvrSharedBlock::Field;

constexpr uint32_t kStateStopped = 0, kStateAttached = 4;
constexpr int kAttempts = 50;
constexpr uint32_t kAttemptMs = 50;

struct EvrClient {
    bool connected = false;
    EvrSharedBlock block;
    PID serverPid = 0;
    HQUEUE queue = 0;
    HMTX mutex = 0;
    FailurePoint failurePoint = None;
    std::string blockName;
    bool startFailed = false;
} client;

APIRET Outcome(FailurePoint point, APIRET code) {
    client.failurePoint = code ? point : None;
    return code;
}

void EvrSetName(std::string_view program) {
    if (program.starts_with('"')) program.remove_prefix(1);
    program = program.substr(0, program.rfind('"'));
    std::string name(program.substr(program.rfind('\\') + 1));
    for (char& c : name) c = c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
    if (name.ends_with(".EXE")) name.erase(name.rfind('.'));
    client = EvrClient();
    client.blockName = "\\SHAREMEM\\" + name + ".EVR";
}

// Closes the connection, even if it was opened only in part.
void LetGo() {
    if (client.mutex) DosCloseMutexSem(client.mutex);
    if (client.queue) DosCloseQueue(client.queue);
    if (client.block.Start()) DosFreeMem(client.block.Start());
    client.mutex = client.queue = 0;
    client.block = EvrSharedBlock();
    client.connected = false;
}

APIRET OpenAndGreet() {
    void* start = nullptr;
    if (APIRET code = DosGetNamedSharedMem(&start, client.blockName.c_str())) return Outcome(Block, code);
    const EvrSharedBlock& block = client.block = EvrSharedBlock(start);
    if (!block.HasHead()) return Outcome(Block, ERROR_INVALID_ADDRESS);
    if (APIRET code = DosOpenQueue(&client.serverPid, &client.queue, block.QueueName().c_str()))
        return Outcome(Queue, code);

    HMTX mutex = block.Get(kMutexHandle);
    if (APIRET code = DosOpenMutexSem(nullptr, &mutex)) return Outcome(Mutex, code);
    client.mutex = mutex;

    HEV event = block.Get(kEventHandle);
    if (APIRET code = DosOpenEventSem(nullptr, &event)) return Outcome(Event, code);
    DosPostEventSem(event);
    DosCloseEventSem(event);
    return Outcome(None, NO_ERROR);
}

APIRET EvrConnect(uint32_t state) {
    if (APIRET code = OpenAndGreet()) {
        LetGo();
        return code;
    }
    client.block.Set(kClientState, state);
    client.connected = true;
    return NO_ERROR;
}

APIRET EvrDisconnect(uint32_t state) {
    if (!client.connected) return Outcome(NotConnected, ERROR_INVALID_FUNCTION);
    client.block.Set(kClientState, state);
    LetGo();
    return NO_ERROR;
}

// Waits for a free slot in the recorder's shared memory. After success, the caller holds the mutex of this
// memory.
APIRET WaitForSlot() {
    APIRET code = NO_ERROR;
    for (int attempt = 0; attempt < kAttempts; attempt++) {
        code = DosRequestMutexSem(client.mutex, kAttemptMs);
        if (code == ERROR_TIMEOUT) continue;
        // This process now owns the mutex of a writer that died. Keeping it would lock out all others.
        if (code == ERROR_SEM_OWNER_DIED) DosReleaseMutexSem(client.mutex);
        if (code) return Outcome(MutexRequest, code);
        if (int32_t(client.block.Get(kFreeSlots)) > 0) return NO_ERROR;
        DosReleaseMutexSem(client.mutex);
        platform::Wait(kAttemptMs);
        code = ERROR_BUSY;
    }
    return Outcome(NoFreeSlot, code);
}

APIRET FillSlot(std::string_view line) {
    EvrSharedBlock& block = client.block;
    const uint32_t address = block.Get(kNextSlot);
    char* slot = block.SlotAt(address);
    if (!slot) return ERROR_INVALID_ADDRESS;
    slot[line.copy(slot, line.size())] = '\0';
    if (APIRET code = DosWriteQueue(client.queue, 0, uint32_t(line.size()), slot, 0)) return code;
    const uint32_t next = address + EvrSharedBlock::kSlotSize;
    block.Set(kFreeSlots, block.Get(kFreeSlots) - 1);
    block.Set(kNextSlot, next < block.Get(kEndOfSlots) ? next : block.Get(kFirstSlot));
    return NO_ERROR;
}

APIRET Send(std::string_view line) {
    if (APIRET code = WaitForSlot()) return code;
    const APIRET code = FillSlot(line);
    DosReleaseMutexSem(client.mutex);
    return Outcome(QueueWrite, code);
}

// Writes the time and the last three digits of the process id, which distinguish the programs that use the
// recorder.
int WritePrefix(char* line, size_t size) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local = {};
    localtime_r(&now.tv_sec, &local);
    return snprintf(line, size, "%02d/%02d/%02d %02d:%02d:%02d.%02d %3d:  ", local.tm_year + 1900,
                    local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
                    int(now.tv_nsec / 10'000'000), int(platform::CurrentProcess() % 1000));
}

const char* AccessText(uintptr_t access) {
    switch (access) {
    case XCPT_READ_ACCESS: return "read access";
    case XCPT_WRITE_ACCESS: return "write access";
    case XCPT_EXECUTE_ACCESS: return "execute access";
    case XCPT_SPACE_ACCESS: return "space access";
    case XCPT_LIMIT_ACCESS: return "limit access ";
    default: return "unknown access";
    }
}

// Sends a description of the exception to the recorder. Allocates no memory, because the heap may be damaged.
void ReportException(const EXCEPTIONREPORTRECORD& report) {
    if (report.ExceptionNum != XCPT_ACCESS_VIOLATION) {
        EvrWriteEvent("Exception (%08X) occurred that was not an Access Violation", report.ExceptionNum);
        return;
    }
    const auto [access, address] = report.ExceptionInfo;
    char location[48] = "";
    if (address != XCPT_DATA_UNKNOWN)
        snprintf(location, sizeof location, " at memory location 0x%08" PRIXPTR, address);
    EvrWriteEvent("Access Violation (attempted %s%s) in thread %i", AccessText(access), location,
                  int(platform::CurrentThread()));
}

uint32_t EvrExceptionHandler(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD*) {
    switch (report->ExceptionNum) {
    case XCPT_SIGNAL: return XCPT_CONTINUE_EXECUTION;
    case XCPT_UNWIND:
    case XCPT_PROCESS_TERMINATE:
    case XCPT_ASYNC_PROCESS_TERMINATE: return XCPT_CONTINUE_SEARCH;
    }
    DosEnterMustComplete(nullptr);
    ReportException(*report);
    DosExitMustComplete(nullptr);
    return XCPT_CONTINUE_SEARCH;
}

EXCEPTIONREGISTRATIONRECORD registration = {nullptr, EvrExceptionHandler};

} // namespace

FailurePoint EvrFailurePoint() { return client.failurePoint; }

APIRET EvrStart(std::string_view program) {
    if (client.connected) return NO_ERROR;
    EvrSetName(program);
    const time_t now = time(nullptr);
    tm local;
    // localtime_r is called here, because its first call allocates memory for the time zone. The exception
    // handler must not allocate memory.
    localtime_r(&now, &local);
    APIRET code = EvrConnect(kStateAttached);
    if (code) {
        printf("\nUnable to connect to EVR Server - failure point=%i, rc=%i\n", int(client.failurePoint),
               int(code));
    } else if ((code = DosSetExceptionHandler(&registration))) {
        printf("\nUnable to register exception handler - rc=%i\n", int(code));
        EvrDisconnect(kStateAttached);
    } else {
        DosError(FERR_ENABLEHARDERR | FERR_DISABLEEXCEPTION);
    }
    client.startFailed = code != NO_ERROR;
    return code;
}

APIRET EvrStop() {
    if (client.startFailed) return NO_ERROR;
    const APIRET code = DosUnsetExceptionHandler(&registration);
    DosError(FERR_ENABLEHARDERR);
    EvrDisconnect(kStateStopped);
    return code;
}

APIRET EvrWriteEvent(const char* format, ...) {
    if (!client.connected) return Outcome(NotConnected, ERROR_INVALID_FUNCTION);
    char line[EVR_MAX_EVENT_SIZE];
    const size_t prefix = size_t(WritePrefix(line, sizeof line));
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(line + prefix, sizeof line - prefix, format, arguments);
    va_end(arguments);
    return Send(line);
}

} // namespace speech

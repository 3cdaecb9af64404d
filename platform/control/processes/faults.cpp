// Converts the host's signals for faults and breaks to reports for the handlers. Only this file uses
// siglongjmp, which leaves functions without calling destructors.
#include "platform/control/processes/faults.h"

#include <atomic>
#include <cerrno>
#include <csetjmp>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <sys/mman.h>
#include <ucontext.h>
#include <unistd.h>
#include <utility>

namespace {

using Record = EXCEPTIONREGISTRATIONRECORD;

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGTRAP, SIGFPE, SIGINT, SIGQUIT};
struct sigaction actionsBefore[NSIG];
std::atomic<bool> reportFaults{true};

thread_local Record* head = nullptr;
thread_local uint32_t handlersRunning = 0, mustComplete = 0;

struct ResumePoint {
    sigjmp_buf place;
    uint32_t handlersRunning, mustComplete;
};

// The separate stack on which the handlers of a thread run. It replaces the thread's own signal stack, which
// may be too small.
class HandlerStack {
public:
    HandlerStack() {
        own_.ss_size = 512 * 1024;
        own_.ss_sp = mmap(nullptr, own_.ss_size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (own_.ss_sp != MAP_FAILED) set_ = sigaltstack(&own_, &before_) == 0;
    }
    ~HandlerStack() {
        if (set_ && sigaltstack(&before_, nullptr) == 0) munmap(own_.ss_sp, own_.ss_size);
    }

private:
    stack_t own_ = {}, before_ = {};
    bool set_ = false;
};

uint32_t AccessOf([[maybe_unused]] const ucontext_t& context) {
#ifdef __x86_64__
    constexpr greg_t kPageFault = 14, kWrite = 2, kFetch = 16;
    const greg_t error = context.uc_mcontext.gregs[REG_ERR];
    if (context.uc_mcontext.gregs[REG_TRAPNO] == kPageFault)
        return error & kFetch ? XCPT_EXECUTE_ACCESS : error & kWrite ? XCPT_WRITE_ACCESS : XCPT_READ_ACCESS;
#elif defined(__aarch64__)
    // The kernel stores several records behind the registers. One of them contains the reason for the fault.
    // The list ends with a record whose type is 0.
    constexpr uint64_t kFetchFault = 0x20, kDataFault = 0x24, kWrite = 1 << 6;
    esr_context record;
    const unsigned char* at = context.uc_mcontext.__reserved;
    for (; memcpy(&record, at, sizeof record), record.head.magic; at += record.head.size) {
        if (record.head.magic != ESR_MAGIC) continue;
        const uint64_t kind = record.esr >> 26 & 0x3F;
        if (kind == kFetchFault) return XCPT_EXECUTE_ACCESS;
        if (kind == kDataFault) return record.esr & kWrite ? XCPT_WRITE_ACCESS : XCPT_READ_ACCESS;
    }
#endif
    return XCPT_UNKNOWN_ACCESS;
}

uint32_t ArithmeticFault(int code) {
    constexpr std::pair<int, uint32_t> kFaults[] = {
        {FPE_INTDIV, XCPT_INTEGER_DIVIDE_BY_ZERO}, {FPE_INTOVF, XCPT_INTEGER_OVERFLOW},
        {FPE_FLTDIV, XCPT_FLOAT_DIVIDE_BY_ZERO},   {FPE_FLTOVF, XCPT_FLOAT_OVERFLOW},
        {FPE_FLTUND, XCPT_FLOAT_UNDERFLOW},        {FPE_FLTRES, XCPT_FLOAT_INEXACT_RESULT}};
    for (const auto& [host, number] : kFaults)
        if (host == code) return number;
    return XCPT_FLOAT_INVALID_OPERATION;
}

EXCEPTIONREPORTRECORD ReportOf(const siginfo_t& info, const ucontext_t& context) {
    if (info.si_signo == SIGINT || info.si_signo == SIGQUIT) return {XCPT_SIGNAL, 0, 0, {}};
    // For code that must never be reached, compilers emit an illegal instruction on x86, and a breakpoint on
    // ARM.
    if (info.si_signo == SIGILL || info.si_signo == SIGTRAP) return {XCPT_ILLEGAL_INSTRUCTION, 0, 0, {}};
    if (info.si_signo == SIGFPE) return {ArithmeticFault(info.si_code), 0, 0, {}};
    const bool located = info.si_code > 0 && info.si_code != SI_KERNEL;
    return {XCPT_ACCESS_VIOLATION,
            0,
            2,
            {AccessOf(context), located ? uintptr_t(info.si_addr) : XCPT_DATA_UNKNOWN}};
}

// Calls the handlers of this thread, and returns true if one of them wants the thread to continue. If a
// handler causes a fault itself, the handlers are called once more, with the flag EH_NESTED_CALL, but not a
// third time.
bool Offer(EXCEPTIONREPORTRECORD report) {
    if (handlersRunning > 1) return false;
    if (handlersRunning++) report.fHandlerFlags |= EH_NESTED_CALL;
    Record* record = head;
    while (record && record->ExceptionHandler(&report, record) != XCPT_CONTINUE_EXECUTION)
        record = record->prev_structure;
    handlersRunning--;
    return record != nullptr;
}

// Reports the fault without using the heap, which may be locked or damaged.
void SayWhyItEnds(const EXCEPTIONREPORTRECORD& report) {
    char text[64];
    const int length =
        snprintf(text, sizeof text, "The program ended with exception %08X.\n", report.ExceptionNum);
    [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, text, size_t(length));
}

void OnSignal(int signal, siginfo_t* info, void* context) {
    const EXCEPTIONREPORTRECORD report = ReportOf(*info, *static_cast<ucontext_t*>(context));
    const int error = errno; // of the interrupted code
    if (Offer(report)) return void(errno = error);
    const struct sigaction& before = actionsBefore[signal];
    if (before.sa_flags & SA_SIGINFO) return before.sa_sigaction(signal, info, context);
    if (before.sa_handler == SIG_IGN && report.ExceptionNum == XCPT_SIGNAL) return;
    if (before.sa_handler != SIG_DFL && before.sa_handler != SIG_IGN) return before.sa_handler(signal);
    if (report.ExceptionNum != XCPT_SIGNAL && reportFaults) SayWhyItEnds(report);
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

void CatchSignals() {
    struct sigaction action = {};
    action.sa_sigaction = OnSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER | SA_RESTART; // a handler can cause a fault, too
    for (int signal : kSignals) sigaction(signal, &action, &actionsBefore[signal]);
}

bool OnChain(const Record* wanted) {
    const Record* record = head;
    while (record && record != wanted) record = record->prev_structure;
    return record != nullptr;
}

void HoldBreaks(int how) {
    sigset_t breaks;
    sigemptyset(&breaks);
    for (int signal : {SIGINT, SIGQUIT}) sigaddset(&breaks, signal);
    pthread_sigmask(how, &breaks, nullptr);
}

} // namespace

APIRET DosSetExceptionHandler(Record* record) {
    if (!record || !record->ExceptionHandler || OnChain(record)) return ERROR_INVALID_PARAMETER;
    static std::once_flag once;
    std::call_once(once, CatchSignals);
    thread_local HandlerStack stack;
    record->prev_structure = head;
    std::atomic_signal_fence(std::memory_order_seq_cst);
    head = record;
    return NO_ERROR;
}

APIRET DosUnsetExceptionHandler(Record* record) {
    for (Record** link = &head; *link; link = &(*link)->prev_structure)
        if (*link == record) return *link = record->prev_structure, NO_ERROR;
    return ERROR_INVALID_PARAMETER;
}

APIRET DosUnwindException(Record* target) {
    if (target && !OnChain(target)) return ERROR_INVALID_PARAMETER;
    while (head != target) {
        Record* record = std::exchange(head, head->prev_structure);
        EXCEPTIONREPORTRECORD report = {
            XCPT_UNWIND, target ? EH_UNWINDING : EH_UNWINDING | EH_EXIT_UNWIND, 0, {}};
        record->ExceptionHandler(&report, record);
    }
    return NO_ERROR;
}

APIRET DosEnterMustComplete(uint32_t* depth) {
    if (mustComplete++ == 0) HoldBreaks(SIG_BLOCK);
    if (depth) *depth = mustComplete;
    return NO_ERROR;
}

APIRET DosExitMustComplete(uint32_t* depth) {
    if (mustComplete == 0) return ERROR_INVALID_FUNCTION;
    if (--mustComplete == 0) HoldBreaks(SIG_UNBLOCK);
    if (depth) *depth = mustComplete;
    return NO_ERROR;
}

APIRET DosError(uint32_t flags) {
    if (flags & ~uint32_t(FERR_ENABLEHARDERR | FERR_DISABLEEXCEPTION)) return ERROR_INVALID_PARAMETER;
    reportFaults = !(flags & FERR_DISABLEEXCEPTION);
    return NO_ERROR;
}

bool platform::RunResumable(Record* record, void (*body)(void*), void* data) {
    ResumePoint point;
    point.handlersRunning = handlersRunning, point.mustComplete = mustComplete;
    const struct Restore {
        Record* record;
        void* outer;
        ~Restore() { record->resumePoint = outer; }
    } restore = {record, std::exchange(record->resumePoint, &point)};
    if (sigsetjmp(point.place, true) != 0) return false; // also restores the signal mask
    body(data);
    return true;
}

void platform::ResumeAt(Record* record) {
    auto* point = static_cast<ResumePoint*>(record->resumePoint);
    if (!point || DosUnwindException(record) != NO_ERROR) return;
    handlersRunning = point->handlersRunning, mustComplete = point->mustComplete;
    siglongjmp(point->place, 1);
}

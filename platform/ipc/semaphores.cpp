/*
 * Implements mutexes and events as small structures in shared files, which each process reaches
 * through a handle in OpenFiles. Create fills in the structure while its file is being made, Open
 * attaches to an existing one, and both register the file and return its handle; the other
 * functions fail if the handle is unknown. A mutex rests on a pthread mutex plus an owner record
 * kept beside it. An event is two counters, and waiting threads sleep until the second one
 * changes.
 */
#include "platform/ipc/semaphores.h"

#include "platform/ipc/futex.h"
#include "platform/ipc/open_files.h"

using namespace platform;

namespace {

constexpr char kPrefix[] = "\\SEM32\\";
constexpr uint32_t kMostRequests = 0xFFFF;

struct Mutex {
    static constexpr Kind kKind = Kind::Mutex;
    // Zero if any process may open the semaphore, otherwise the only process that may.
    PID privateTo;
    pthread_mutex_t mutex;
    std::atomic<uint32_t> process, thread, count; // the owner, and the number of its requests
};

struct Event {
    static constexpr Kind kKind = Kind::Event;
    PID privateTo;
    std::atomic<uint32_t> posts;   // since the last reset
    std::atomic<uint32_t> changes; // increases with every post
};

template <class State> std::shared_ptr<State> Find(uint32_t handle) {
    return OpenFiles<State>::All().Find(handle);
}

template <class State, class Fill>
APIRET Create(const char* name, uint32_t* handle, uint32_t attributes, Fill fill) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain) return ERROR_INVALID_NAME;
    std::unique_ptr<HeldFile> file;
    const APIRET code = HeldFile::Create(State::kKind, *plain, sizeof(State), &file, [&](HeldFile& made) {
        State* state = made.As<State>();
        if (!state) return;
        state->privateTo = name || attributes & DC_SEM_SHARED ? 0 : CurrentProcess();
        fill(*state);
    });
    if (code) return code == ERROR_ALREADY_EXISTS ? ERROR_DUPLICATE_NAME : code;
    *handle = OpenFiles<State>::All().Add(std::move(file));
    return *handle ? NO_ERROR : ERROR_NOT_ENOUGH_MEMORY;
}

template <class State> APIRET Open(const char* name, uint32_t* handle) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain) return ERROR_INVALID_NAME;
    std::unique_ptr<HeldFile> file = HeldFile::Open(State::kKind, *plain, name ? 0 : *handle);
    if (file && file->IsElsewhere()) return ERROR_ACCESS_DENIED;
    const State* state = file ? file->As<State>() : nullptr;
    // A private semaphore of another process looks as if it did not exist.
    if (!state || (state->privateTo && state->privateTo != CurrentProcess()))
        return name ? ERROR_SEM_NOT_FOUND : ERROR_INVALID_HANDLE;
    *handle = OpenFiles<State>::All().Add(std::move(file));
    return NO_ERROR;
}

// The pthread mutex is locked once per owner, and count does the nesting. Three requests by one
// thread lock it once and leave count at 3, and the third release unlocks it.
APIRET Request(Mutex& state, uint32_t timeout) {
    const Deadline deadline(timeout);
    const int result = deadline.Get() ? pthread_mutex_clocklock(&state.mutex, CLOCK_MONOTONIC, deadline.Get())
                                      : pthread_mutex_lock(&state.mutex);
    if (result == EDEADLK) // The calling thread already owns the mutex.
        return state.count < kMostRequests ? (state.count++, NO_ERROR) : ERROR_TOO_MANY_SEM_REQUESTS;
    // The caller now holds the lock. Without marking it consistent, the next unlock would make the
    // mutex unusable.
    if (result == EOWNERDEAD)
        pthread_mutex_consistent(&state.mutex);
    else if (result != 0)
        return result == ETIMEDOUT ? ERROR_TIMEOUT : ERROR_INVALID_HANDLE;
    state.process = CurrentProcess(), state.thread = CurrentThread(), state.count = 1;
    return result == EOWNERDEAD ? ERROR_SEM_OWNER_DIED : NO_ERROR;
}

} // namespace

APIRET DosCreateMutexSem(const char* name, HMTX* mutex, uint32_t attributes, bool owned) {
    return Create<Mutex>(name, mutex, attributes, [&](Mutex& state) {
        InitSharedMutex(&state.mutex);
        if (owned) Request(state, 0); // does not wait, because nobody else knows the mutex yet
    });
}

APIRET DosOpenMutexSem(const char* name, HMTX* mutex) { return Open<Mutex>(name, mutex); }

APIRET DosCloseMutexSem(HMTX mutex) {
    const auto state = Find<Mutex>(mutex);
    if (state && state->process == CurrentProcess() && OpenFiles<Mutex>::All().Uses(mutex) == 1)
        return ERROR_SEM_BUSY;
    return OpenFiles<Mutex>::All().Close(mutex) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

APIRET DosRequestMutexSem(HMTX mutex, uint32_t timeout) {
    const auto state = Find<Mutex>(mutex);
    return state ? Request(*state, timeout) : ERROR_INVALID_HANDLE;
}

APIRET DosReleaseMutexSem(HMTX mutex) {
    const auto state = Find<Mutex>(mutex);
    if (!state) return ERROR_INVALID_HANDLE;
    if (state->thread != CurrentThread()) return ERROR_NOT_OWNER;
    if (--state->count > 0) return NO_ERROR;
    // The record must be cleared while the lock is held. After the unlock, a new owner may already
    // have written its own values, which this would erase.
    state->process = state->thread = 0;
    pthread_mutex_unlock(&state->mutex);
    return NO_ERROR;
}

APIRET DosQueryMutexSem(HMTX mutex, PID* process, TID* thread, uint32_t* count) {
    const auto state = Find<Mutex>(mutex);
    if (!state) return ERROR_INVALID_HANDLE;
    *process = state->process, *thread = state->thread, *count = state->count;
    return NO_ERROR;
}

APIRET DosCreateEventSem(const char* name, HEV* event, uint32_t attributes, bool posted) {
    return Create<Event>(name, event, attributes, [&](Event& state) { state.posts = posted; });
}

APIRET DosOpenEventSem(const char* name, HEV* event) { return Open<Event>(name, event); }

APIRET DosCloseEventSem(HEV event) {
    return OpenFiles<Event>::All().Close(event) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

APIRET DosPostEventSem(HEV event) {
    const auto state = Find<Event>(event);
    if (!state) return ERROR_INVALID_HANDLE;
    const bool posted = state->posts++ > 0;
    // This must increase before the wake-up, or a woken thread would see the old value and sleep
    // again.
    state->changes++;
    WakeAll(state->changes);
    return posted ? ERROR_ALREADY_POSTED : NO_ERROR;
}

// The exchange reads and clears the count in one step, so a post that arrives at the same time is
// counted either now or after this reset.
APIRET DosResetEventSem(HEV event, uint32_t* posts) {
    const auto state = Find<Event>(event);
    if (!state) return ERROR_INVALID_HANDLE;
    *posts = state->posts.exchange(0);
    return *posts ? NO_ERROR : ERROR_ALREADY_RESET;
}

APIRET DosWaitEventSem(HEV event, uint32_t timeout) {
    const auto state = Find<Event>(event);
    if (!state) return ERROR_INVALID_HANDLE;
    const Deadline deadline(timeout);
    // This is read before posts is tested. If it is 7 and a post is followed at once by a reset,
    // posts is 0 again but changes is 8, so the wait still ends.
    const uint32_t seen = state->changes;
    while (state->posts == 0 && state->changes == seen)
        if (!WaitForChange(state->changes, seen, deadline)) return ERROR_TIMEOUT;
    return NO_ERROR;
}

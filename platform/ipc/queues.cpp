// A queue is an array of elements in a shared file, in the order in which they were written. A writer
// increases their number only after its element is complete, so the queue remains valid if the writer is
// killed.
#include "platform/ipc/queues.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/futex.h"
#include "platform/ipc/links.h"
#include "platform/ipc/open_files.h"

#include <algorithm>
#include <span>

using namespace platform;

namespace {

constexpr char kPrefix[] = "\\QUEUES\\";
constexpr uint32_t kCapacity = 2048, kHighestPriority = 15;

struct SharedQueue {
    pthread_mutex_t mutex;
    PID owner;
    uint32_t ownerNumber, order;
    std::atomic<uint32_t> closed, changes, count;
    QueueElement elements[kCapacity];

    bool Alive() const { return !closed && ProcessWithNumber(ownerNumber) == owner; }
    void Changed() { changes++, WakeAll(changes); }

    void lock() {
        if (pthread_mutex_lock(&mutex) == EOWNERDEAD) pthread_mutex_consistent(&mutex);
    }
    void unlock() { pthread_mutex_unlock(&mutex); }
};

OpenFiles<SharedQueue>& Queues() { return OpenFiles<SharedQueue>::All(); }

// Opens a queue. Returns null if this computer has no queue with this name.
//
// Also returns null if the owner has closed the queue or ended. Then this function removes the name of the
// queue, so that a new queue can have it, even if writers still have the old one open.
std::unique_ptr<HeldFile> OpenLiving(const std::string& name) {
    std::unique_ptr<HeldFile> file = HeldFile::Open(Kind::Queue, name, 0);
    if (!file || file->IsElsewhere()) return nullptr;
    if (const SharedQueue* queue = file->As<SharedQueue>(); queue && queue->Alive()) return file;
    file->Withdraw();
    return nullptr;
}

bool TakeNext(SharedQueue& queue, QueueElement* element) {
    std::lock_guard lock(queue);
    const std::span waiting(queue.elements, std::min(queue.count.load(), kCapacity));
    if (waiting.empty()) return false;
    const auto next = queue.order == QUE_PRIORITY
                          ? std::ranges::max_element(waiting, {}, &QueueElement::priority)
                      : queue.order == QUE_LIFO ? waiting.end() - 1
                                                : waiting.begin();
    *element = *next;
    std::move(next + 1, waiting.end(), next);
    queue.count = uint32_t(waiting.size() - 1);
    return true;
}

} // namespace

APIRET DosCreateQueue(HQUEUE* handle, QueueOrder order, const char* name) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain || plain->empty()) return ERROR_QUE_INVALID_NAME;
    if (OpenLiving(*plain)) return ERROR_QUE_DUPLICATE;
    // Writers send blocks of shared memory to this process, so it must accept connections.
    OpenLinks();
    std::unique_ptr<HeldFile> file;
    const APIRET code =
        HeldFile::Create(Kind::Queue, *plain, sizeof(SharedQueue), &file, [&](HeldFile& made) {
            SharedQueue* queue = made.As<SharedQueue>();
            if (!queue) return;
            InitSharedMutex(&queue->mutex);
            queue->owner = CurrentProcess(), queue->ownerNumber = ProcessNumber(), queue->order = order;
        });
    if (code == ERROR_ALREADY_EXISTS) return ERROR_QUE_DUPLICATE;
    *handle = Queues().Add(std::move(file));
    return *handle ? NO_ERROR : ERROR_QUE_NO_MEMORY;
}

APIRET DosOpenQueue(PID* owner, HQUEUE* handle, const char* name) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    std::unique_ptr<HeldFile> file = plain && !plain->empty() ? OpenLiving(*plain) : nullptr;
    if (!file) return ERROR_QUE_NAME_NOT_EXIST;
    *owner = file->As<SharedQueue>()->owner;
    *handle = Queues().Add(std::move(file));
    return NO_ERROR;
}

APIRET DosCloseQueue(HQUEUE handle) {
    const auto queue = Queues().Find(handle);
    if (!queue || !Queues().Close(handle)) return ERROR_QUE_INVALID_HANDLE;
    if (queue->owner == CurrentProcess() && !Queues().Uses(handle)) queue->closed = true, queue->Changed();
    return NO_ERROR;
}

APIRET DosWriteQueue(HQUEUE handle, uint32_t request, uint32_t length, const void* data, uint32_t priority) {
    const auto queue = Queues().Find(handle);
    if (!queue || !queue->Alive()) return ERROR_QUE_INVALID_HANDLE;
    if (priority > kHighestPriority) return ERROR_INVALID_PARAMETER;
    std::lock_guard lock(*queue);
    const uint32_t count = queue->count;
    if (count >= kCapacity) return ERROR_QUE_NO_MEMORY;
    queue->elements[count] = {CurrentProcess(), request, length, priority, const_cast<void*>(data)};
    queue->count = count + 1;
    queue->Changed();
    return NO_ERROR;
}

APIRET DosReadQueue(HQUEUE handle, QueueElement* element, uint32_t timeout) {
    const auto queue = Queues().Find(handle);
    if (!queue) return ERROR_QUE_INVALID_HANDLE;
    if (queue->owner != CurrentProcess()) return ERROR_QUE_PROC_NOT_OWNED;
    for (const Deadline deadline(timeout);;) {
        const uint32_t seen = queue->changes;
        if (queue->closed) return ERROR_QUE_INVALID_HANDLE;
        if (TakeNext(*queue, element)) return NO_ERROR;
        if (!WaitForChange(queue->changes, seen, deadline)) return ERROR_QUE_EMPTY;
    }
}

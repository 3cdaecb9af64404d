#include "platform/profile/change_count.h"

#include "platform/control/descriptor.h"

#include <fcntl.h>
#include <sys/mman.h>

namespace platform {

namespace {

using Count = std::atomic<uint32_t>;
static_assert(Count::is_always_lock_free);
constexpr size_t kCounts = 1024;

Count* MapCounts() {
    const std::string name = "/vellixa-profiles-" + std::to_string(getuid());
    const Descriptor memory(shm_open(name.c_str(), O_RDWR | O_CREAT | O_NONBLOCK, 0600));
    struct stat status;
    // Another user may have created shared memory with this name. O_NONBLOCK keeps such memory from blocking
    // this process when it is opened, and these checks make sure that it is not used.
    if (!memory || fstat(*memory, &status) != 0 || status.st_uid != getuid() || status.st_mode & 077)
        return nullptr;
    // Reserve the memory now, because a lack of memory would otherwise crash the process at the first change.
    if (posix_fallocate(*memory, 0, kCounts * sizeof(Count)) != 0) return nullptr;
    void* counts = mmap(nullptr, kCounts * sizeof(Count), PROT_READ | PROT_WRITE, MAP_SHARED, *memory, 0);
    return counts == MAP_FAILED ? nullptr : static_cast<Count*>(counts);
}

} // namespace

Count* ChangeCount(const std::string& hostPath) {
    static Count* const counts = MapCounts();
    if (!counts) return nullptr;
    uint32_t hash = 0; // must be the same in every process, and in every version of the system
    for (unsigned char byte : hostPath) hash = hash * 31 + byte;
    return counts + hash % kCounts;
}

} // namespace platform

#include "platform/ipc/held_file.h"

#include "platform/control/processes/machine.h"
#include "platform/control/text/code_page.h"
#include "platform/ipc/links.h"
#include "platform/ipc/run_folder.h"
#include "platform/ipc/sockets.h"

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>

namespace platform {

namespace {

constexpr size_t kLongestName = 200;
// The number of lower bits of a handle that contain the counter. The bits above are the number of the
// process.
constexpr uint32_t kCounterBits = 20;
constexpr uint32_t kSlots = kArenaSize / kSlotSize;

struct Listed {
    std::string entry, name;
    Kind kind;
    uint32_t number, count;
};

std::optional<Listed> Parse(const std::string& entry) {
    char kind = 0;
    uint32_t number = 0, count = 0;
    int length = 0;
    if (std::sscanf(entry.c_str(), "%c.%10u.%5u.%n", &kind, &number, &count, &length) != 3 || !length ||
        entry.find('/') != entry.npos)
        return std::nullopt;
    if (Kind(kind) == Kind::Block && (number >= kSlots || count > kSlots - number)) return std::nullopt;
    return Listed{entry, entry.substr(size_t(length)), Kind(kind), number, count};
}

class Folder : public LockedRunFolder {
public:
    std::vector<Listed> List() {
        std::vector<Listed> all;
        for (const std::string& entry : Entries())
            if (std::optional<Listed> listed = Parse(entry)) all.push_back(std::move(*listed));
        return all;
    }
    Descriptor Hold(const std::string& entry, int flags = 0) {
        Descriptor file(openat(Get(), entry.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600));
        return file && flock(*file, LOCK_SH | LOCK_NB) == 0 ? std::move(file) : Descriptor(-1);
    }
    bool RemoveIfUnused(const std::string& entry) {
        // On a network drive, an exclusive lock requires that the file is open for writing.
        const Descriptor file(openat(Get(), entry.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
        return !file || (flock(*file, LOCK_EX | LOCK_NB) == 0 && unlinkat(Get(), entry.c_str(), 0) == 0);
    }
    void Sweep() {
        for (const Listed& listed : List()) RemoveIfUnused(listed.entry);
    }
};

// Returns the first of `count` consecutive free slots. The search starts where the last one ended, so that a
// program that still uses the address of a freed block does not damage a new one soon.
std::optional<uint32_t> FreeSlots(const std::vector<Listed>& all, uint32_t count) {
    static uint32_t next = ProcessNumber() * 61 % kSlots;
    std::vector<bool> taken(kSlots);
    for (const Listed& listed : all)
        if (listed.kind == Kind::Block) std::fill_n(taken.begin() + listed.number, listed.count, true);
    for (uint32_t start : {next, 0u})
        for (uint32_t slot = start, run = 0; slot < kSlots; slot++) {
            run = taken[slot] ? 0 : run + 1;
            if (run == count) return next = slot + 1, next - count;
        }
    return std::nullopt;
}

// Returns an unused handle. Like a window handle, it consists of this process's number and a counter, and is
// positive as a signed number.
uint32_t FreeHandle(const std::vector<Listed>& all) {
    static uint32_t counter = 0;
    for (;;) {
        const uint32_t handle = ProcessNumber() << kCounterBits | (counter++ % ((1 << kCounterBits) - 1) + 1);
        if (std::ranges::none_of(all, [&](const Listed& listed) { return listed.number == handle; }))
            return handle;
    }
}

std::optional<uint32_t> FreeNumber(Folder& folder, const std::vector<Listed>& all, Kind kind,
                                   uint32_t count) {
    if (kind != Kind::Block) return FreeHandle(all);
    if (const auto slot = FreeSlots(all, count)) return slot;
    folder.Sweep();
    return FreeSlots(folder.List(), count);
}

} // namespace

std::optional<std::string> ObjectName(const char* name, std::string_view prefix) {
    if (!name) return "";
    std::string upper = Upper(name);
    std::ranges::replace(upper, '/', '\\');
    if (!upper.starts_with(prefix) || upper.size() == prefix.size() || upper.size() > kLongestName ||
        upper.find_first_of("*?<>|\"") != upper.npos)
        return std::nullopt;
    return upper.substr(prefix.size());
}

APIRET HeldFile::Create(Kind kind, const std::string& name, size_t size, std::unique_ptr<HeldFile>* file,
                        const std::function<void(HeldFile&)>& fill) {
    static std::once_flag once;
    std::call_once(once, RemoveAbandonedFiles);
    if (size > kArenaSize) return ERROR_NOT_ENOUGH_MEMORY;
    Folder folder;
    if (folder.Get() < 0) return ERROR_ACCESS_DENIED;
    const std::vector<Listed> all = folder.List();
    for (const Listed& listed : all)
        if (listed.kind == kind && !name.empty() && listed.name == name &&
            !folder.RemoveIfUnused(listed.entry))
            return ERROR_ALREADY_EXISTS;
    const uint32_t count = uint32_t((size + kSlotSize - 1) / kSlotSize);
    const std::optional<uint32_t> number = FreeNumber(folder, all, kind, count);
    if (!number) return ERROR_NOT_ENOUGH_MEMORY;
    const std::string entry =
        char(kind) + ("." + std::to_string(*number) + "." + std::to_string(count) + "." + name);
    Descriptor made = folder.Hold(entry, O_CREAT | O_EXCL);
    if (!made) return ReturnCodeOf(errno);
    // Reserves the room on the disk now, because a full disk would otherwise crash the process at its first
    // write to the mapped file.
    if (posix_fallocate(*made, 0, off_t(size)) != 0) {
        unlinkat(folder.Get(), entry.c_str(), 0);
        return ERROR_NOT_ENOUGH_MEMORY;
    }
    *file = std::make_unique<HeldFile>(entry, *number, std::move(made));
    if (fill) fill(**file);
    return NO_ERROR;
}

std::unique_ptr<HeldFile> HeldFile::Open(Kind kind, const std::string& name, uint32_t number) {
    Folder folder;
    for (const Listed& listed : folder.List()) {
        if (listed.kind != kind || (name.empty() ? listed.number != number : listed.name != name)) continue;
        if (folder.RemoveIfUnused(listed.entry)) continue;
        if (Descriptor held = folder.Hold(listed.entry))
            return std::make_unique<HeldFile>(listed.entry, listed.number, std::move(held));
    }
    return nullptr;
}

std::unique_ptr<HeldFile> HeldFile::AdoptBlock(const std::string& entry, Descriptor descriptor) {
    const std::optional<Listed> listed = Parse(entry);
    if (!listed || listed->kind != Kind::Block || !descriptor) return nullptr;
    auto file = std::make_unique<HeldFile>(entry, listed->number, std::move(descriptor));
    return file->Size() && file->Size() <= listed->count * kSlotSize ? std::move(file) : nullptr;
}

HeldFile::HeldFile(std::string entry, uint32_t number, Descriptor descriptor)
    : entry_(std::move(entry)), number_(number), descriptor_(std::move(descriptor)) {
    struct stat status;
    if (fstat(Get(), &status) == 0) size_ = size_t(status.st_size);
}

HeldFile::~HeldFile() {
    if (mapped_) munmap(mapped_, size_);
    Folder folder;
    // Another process that sent us this descriptor may still have its own copy open. Closing ours would then
    // not release the lock.
    flock(Get(), LOCK_UN);
    folder.RemoveIfUnused(entry_);
}

Descriptor HeldFile::Reopen() const { return Folder().Hold(entry_); }

bool HeldFile::IsElsewhere() const {
    const uint32_t maker = number_ >> kCounterBits;
    return maker && !ProcessWithNumber(maker) && IsNumberTaken(maker) && !TakesLinks(maker);
}

void HeldFile::Withdraw() { unlinkat(Folder().Get(), entry_.c_str(), 0); }

void* HeldFile::Map(size_t size) {
    if (size > size_) return nullptr;
    if (!mapped_) mapped_ = mmap(nullptr, size_, PROT_READ | PROT_WRITE, MAP_SHARED, Get(), 0);
    if (mapped_ == MAP_FAILED) mapped_ = nullptr;
    return mapped_;
}

void RemoveAbandonedFiles() {
    Folder().Sweep();
    RemoveAbandonedSockets();
}

} // namespace platform

// Shared blocks of memory. Every process reserves the same range of addresses for them, and maps a block's
// file at the slot that has the file's number.
#include "platform/ipc/shared_memory.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/gifts.h"
#include "platform/ipc/held_file.h"
#include "platform/ipc/links.h"

#include <map>
#include <mutex>
#include <sys/mman.h>

using namespace platform;

namespace {

constexpr char kPrefix[] = "\\SHAREMEM\\";
constexpr uint32_t kTimeToTake = 10'000; // milliseconds that another process has to take a block

// A block that this process has mapped. The number of uses tells how often it must be freed before
// the mapping goes away.
struct Block {
    std::unique_ptr<HeldFile> file;
    uint32_t uses;
};
struct Blocks {
    std::mutex mutex;
    std::map<uintptr_t, Block> byAddress;
};
Blocks& TheBlocks() {
    static auto* blocks = new Blocks;
    return *blocks;
}

// Occupies addresses without memory behind them, and any access faults. MAP_FIXED_NOREPLACE fails
// if something is already there, while MAP_FIXED replaces it. The result is compared with the
// wanted address because kernels that do not know MAP_FIXED_NOREPLACE may choose another one.
bool Reserve(uintptr_t address, size_t size, int how) {
    void* wanted = reinterpret_cast<void*>(address);
    return mmap(wanted, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | how, -1, 0) == wanted;
}

enum class IfKnown { Count, Ignore };

// Maps the file at its slot, unless the block is mapped already; then the existing mapping stays
// and the new HeldFile is dropped. Allocating a block and then opening it by name makes uses 2,
// but a gift of a block already held leaves uses as it was.
APIRET Keep(std::unique_ptr<HeldFile> file, IfKnown known, void** block) {
    static const bool reserved = Reserve(kArena, kArenaSize, MAP_FIXED_NOREPLACE);
    const uintptr_t address = kArena + file->Number() * kSlotSize;
    if (!reserved || file->Size() > kArena + kArenaSize - address) return ERROR_NOT_ENOUGH_MEMORY;
    // A process with a block must accept connections, so that others can give it more.
    OpenLinks();
    Blocks& blocks = TheBlocks();
    std::lock_guard lock(blocks.mutex);
    void* wanted = reinterpret_cast<void*>(address);
    if (const auto found = blocks.byAddress.find(address); found != blocks.byAddress.end())
        found->second.uses += known == IfKnown::Count;
    else if (mmap(wanted, file->Size(), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_FIXED, file->Get(), 0) ==
             wanted)
        blocks.byAddress[address] = {std::move(file), 1};
    else
        return ERROR_NOT_ENOUGH_MEMORY;
    if (block) *block = wanted;
    return NO_ERROR;
}

void TakeGift(Packet& gift) {
    Answer(gift, Packet(kAnswerPacket, TakeAttachedBlock(gift) ? NO_ERROR : ERROR_NOT_ENOUGH_MEMORY));
}

[[maybe_unused]] const bool registered = (SetPacketHandler(kGiftPacket, TakeGift), true);

} // namespace

APIRET DosAllocSharedMem(void** block, const char* name, size_t size) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain) return ERROR_INVALID_NAME;
    if (size == 0) return ERROR_INVALID_PARAMETER;
    std::unique_ptr<HeldFile> file;
    if (const APIRET code = HeldFile::Create(Kind::Block, *plain, size, &file)) return code;
    return Keep(std::move(file), IfKnown::Count, block);
}

APIRET DosGetNamedSharedMem(void** block, const char* name) {
    const std::optional<std::string> plain = ObjectName(name, kPrefix);
    if (!plain || plain->empty()) return ERROR_INVALID_NAME;
    std::unique_ptr<HeldFile> file = HeldFile::Open(Kind::Block, *plain, 0);
    return file ? Keep(std::move(file), IfKnown::Count, block) : ERROR_FILE_NOT_FOUND;
}

APIRET DosGetSharedMem(const void* block) {
    // An address below kArena wraps round to a huge offset, so one comparison rejects both sides.
    // The division below reverses the calculation in Keep: kArena + 3 * kSlotSize gives number 3.
    const uintptr_t offset = uintptr_t(block) - kArena;
    if (offset >= kArenaSize || offset % kSlotSize) return ERROR_INVALID_ADDRESS;
    std::unique_ptr<HeldFile> file = HeldFile::Open(Kind::Block, "", uint32_t(offset / kSlotSize));
    return file ? Keep(std::move(file), IfKnown::Count, nullptr) : ERROR_INVALID_ADDRESS;
}

APIRET DosGiveSharedMem(const void* block, PID process) {
    Packet gift(kGiftPacket);
    if (!AttachBlock(gift, block)) return ERROR_INVALID_ADDRESS;
    if (process == CurrentProcess()) return NO_ERROR;
    for (const NumberedProcess& receiver : NumberedProcesses()) {
        if (receiver.id != process) continue;
        // The receiver runs TakeGift, and its answer becomes the result here. Without an answer in
        // time, the loop goes on and ends in ERROR_INVALID_PROCID.
        std::optional<Packet> answer = Ask(receiver.number, gift, kTimeToTake);
        if (APIRET code; answer && answer->Read(code)) return code;
    }
    return ERROR_INVALID_PROCID;
}

APIRET DosFreeMem(const void* block) {
    std::lock_guard lock(TheBlocks().mutex);
    const auto found = TheBlocks().byAddress.find(uintptr_t(block));
    if (found == TheBlocks().byAddress.end()) return ERROR_INVALID_ADDRESS;
    if (--found->second.uses > 0) return NO_ERROR;
    // Mapping over the block in one step keeps the range reserved; unmapping it first would let
    // another mapping take the addresses. This must precede erase, which destroys the file that
    // knows the size.
    Reserve(found->first, found->second.file->Size(), MAP_FIXED);
    TheBlocks().byAddress.erase(found);
    return NO_ERROR;
}

size_t platform::SharedBytesAt(const void* address) {
    std::lock_guard lock(TheBlocks().mutex);
    // This finds the first block that starts after the address, so the one before it is the only
    // candidate. In a block of 4,096 bytes, offset 100 gives 3,996 and offset 4,096 gives 0.
    auto found = TheBlocks().byAddress.upper_bound(uintptr_t(address));
    if (found == TheBlocks().byAddress.begin()) return 0;
    const auto& [start, block] = *--found;
    const size_t offset = uintptr_t(address) - start;
    return offset < block.file->Size() ? block.file->Size() - offset : 0;
}

bool platform::AttachBlock(Packet& packet, const void* block) {
    std::lock_guard lock(TheBlocks().mutex);
    const auto found = TheBlocks().byAddress.find(uintptr_t(block));
    if (found == TheBlocks().byAddress.end()) return false;
    packet.Write(found->second.file->Entry());
    packet.descriptor = std::make_shared<Descriptor>(found->second.file->Reopen());
    return true;
}

bool platform::TakeAttachedBlock(Packet& packet) {
    std::string entry;
    if (!packet.Read(entry) || !packet.descriptor) return false;
    std::unique_ptr<HeldFile> file = HeldFile::AdoptBlock(entry, std::move(*packet.descriptor));
    // A known block is not counted again, because a repeated gift must not require another
    // DosFreeMem.
    return file && Keep(std::move(file), IfKnown::Ignore, nullptr) == NO_ERROR;
}

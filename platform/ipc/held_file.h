// Each block of memory, semaphore, queue or pipe that processes share is a file in the machine's run folder.
// Every process that needs the file holds a shared lock on it, which the host releases when the process ends.
// So a file that can be locked exclusively is not in use, and the next process that finds it removes it. A
// file descriptor that is sent to another process keeps its lock.
//
// A file is named KIND.NUMBER.COUNT.NAME. For a block of memory, NUMBER is the first of the COUNT slots that
// the block occupies in the address range kArena. Any other object has a unique number, which is also the
// handle of a semaphore or queue.
//
// After an update, programs of the old and the new version use these files together. So never change the
// records that the files contain.
// Internal to platform/ipc.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/control/return_codes.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace platform {

enum class Kind : char { Block = 'b', Mutex = 'm', Event = 'e', Queue = 'q', Pipe = 'p' };

// The address range in which every process maps the shared blocks of memory. It is divided into slots of
// kSlotSize bytes, and the number of a block is that of its first slot.
inline constexpr uintptr_t kArena = 0x60000000;
inline constexpr size_t kArenaSize = 256 << 20, kSlotSize = 64 << 10;

// Returns the name of a shared block of memory, semaphore, queue or pipe, in upper case and without `prefix`.
// Returns an empty text if `name` is null, and nullopt if `name` is not valid.
std::optional<std::string> ObjectName(const char* name, std::string_view prefix);

class HeldFile {
public:
    // Creates a file that is filled with zeros. `fill` can initialize it before any other process finds it.
    // Returns ERROR_ALREADY_EXISTS if an object of this kind and name is in use.
    static APIRET Create(Kind kind, const std::string& name, size_t size, std::unique_ptr<HeldFile>* file,
                         const std::function<void(HeldFile&)>& fill = nullptr);
    // Opens the file of the object with the name `name` or, if `name` is empty, with the number `number`.
    // Returns null if there is no such object.
    static std::unique_ptr<HeldFile> Open(Kind kind, const std::string& name, uint32_t number);
    // Takes over a shared block of memory that another process has sent. `entry` and `descriptor` are the
    // results of Entry and Reopen in that process. Returns null if they do not describe a block.
    static std::unique_ptr<HeldFile> AdoptBlock(const std::string& entry, Descriptor descriptor);

    HeldFile(std::string entry, uint32_t number, Descriptor descriptor);
    ~HeldFile(); // removes the file if this was its last user

    uint32_t Number() const { return number_; }
    size_t Size() const { return size_; }
    const std::string& Entry() const { return entry_; }
    // Returns a second descriptor of the file, with a lock of its own. This descriptor can be sent to another
    // process.
    Descriptor Reopen() const;
    // Deletes the file's name, so that a new object can have the name. Processes that have the file open can
    // still use it.
    void Withdraw();
    // Whether the file is a semaphore, queue or pipe of another computer. This happens if several computers
    // share a data folder. The object cannot be used here, because its contents are in the memory of the
    // other computer.
    bool IsElsewhere() const;

    // Returns the file's contents as a record of type State, or null if the file is too short. The pointer is
    // valid as long as this object exists.
    template <class State> State* As() { return static_cast<State*>(Map(sizeof(State))); }
    int Get() const { return *descriptor_; }

private:
    void* Map(size_t size);

    std::string entry_;
    uint32_t number_;
    Descriptor descriptor_;
    size_t size_ = 0;
    void* mapped_ = nullptr;
};

} // namespace platform

// Each resource that processes share is a file in the machine's run folder, on which every user holds a
// shared lock. The host drops the lock when a process ends, so a file that can be locked exclusively has no
// user and is removed by the next process that finds it. A descriptor that is passed on keeps its lock.
//
// The folder is the only table: a file is called KIND.NUMBER.COUNT.NAME and stands for COUNT numbers.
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

inline constexpr uintptr_t kArena = 0x60000000; // blocks lie here, in slots that their numbers count
inline constexpr size_t kArenaSize = 256 << 20, kSlotSize = 64 << 10;

// A name in upper case and without its prefix; empty for null, and nullopt if it is not valid.
std::optional<std::string> ObjectName(const char* name, std::string_view prefix);

class HeldFile {
public:
    // Makes a cleared file. `fill` runs before anybody else can find it. ERROR_ALREADY_EXISTS.
    static APIRET Create(Kind kind, const std::string& name, size_t size, std::unique_ptr<HeldFile>* file,
                         const std::function<void(HeldFile&)>& fill = nullptr);
    // By name, or by number if that is empty. Null: there is none.
    static std::unique_ptr<HeldFile> Open(Kind kind, const std::string& name, uint32_t number);
    // From another process's Entry and Reopen. Null: they are not a block's.
    static std::unique_ptr<HeldFile> AdoptBlock(const std::string& entry, Descriptor descriptor);

    HeldFile(std::string entry, uint32_t number, Descriptor descriptor);
    ~HeldFile(); // removes the file if this was its last user

    uint32_t Number() const { return number_; }
    size_t Size() const { return size_; }
    const std::string& Entry() const { return entry_; }
    Descriptor Reopen() const; // with a lock of its own
    void Withdraw();           // it can no longer be found, and its name is free
    // Whether it is a semaphore, queue or pipe of another computer that uses the same data folder. Its
    // contents are of no use here, because each computer has a copy of them.
    bool IsElsewhere() const;

    // The contents as a record, for as long as the file is held; null if it is too short.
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

// The shared memory that an event recorder provides for each program that it records.
//
// The slots for trace lines are somewhere after the head, and are used in turn. Numbers have 32 bits and are
// little-endian. Another process has written the block, so every address in it is checked.
#pragma once

#include "platform/control/bytes.h"
#include "platform/ipc/shared_memory.h"

#include <cstring>
#include <string>

namespace speech {

class EvrSharedBlock {
public:
    enum Field { // the values are offsets in the block
        kMutexHandle = 0,
        kEventHandle = 4,
        kNextSlot = 8,
        kFirstSlot = 12,
        kEndOfSlots = 16,
        kFreeSlots = 20, // signed
        kClientState = 104,
    };
    static constexpr size_t kQueueName = 24, kQueueNameSize = 80, kHeadSize = 108, kSlotSize = 259;

    explicit EvrSharedBlock(void* start = nullptr)
        : start_(static_cast<char*>(start)), size_(platform::SharedBytesAt(start)) {}

    void* Start() const { return start_; }
    bool HasHead() const { return size_ >= kHeadSize; } // Get, Set and QueueName require this

    uint32_t Get(Field field) const { return uint32_t(platform::FromBytes({start_ + field, 4})); }
    void Set(Field field, uint32_t value) { platform::Bytes(value, 4).copy(start_ + field, 4); }
    std::string QueueName() const {
        return {start_ + kQueueName, strnlen(start_ + kQueueName, kQueueNameSize)};
    }

    // Returns the slot at `address`. This address was read from the block, so it may be wrong. Returns null
    // unless the whole slot is inside the block, behind the head.
    char* SlotAt(uint32_t address) const {
        const int64_t place = int64_t(address) - int64_t(uintptr_t(start_));
        return place >= int64_t(kHeadSize) && size_t(place) + kSlotSize <= size_ ? start_ + place : nullptr;
    }

private:
    char* start_;
    size_t size_;
};

} // namespace speech

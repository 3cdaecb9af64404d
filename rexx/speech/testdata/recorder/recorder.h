// A small event recorder for tests, which shares no code with the client.
#pragma once

#include "platform/ipc/queues.h"
#include "platform/ipc/semaphores.h"
#include "platform/ipc/shared_memory.h"

#include <cstring>
#include <stdexcept>

class Recorder {
public:
    enum Place {
        kMutex = 0,
        kEvent = 4,
        kNext = 8,
        kFirst = 12,
        kEnd = 16,
        kFree = 20,
        kQueue = 24,
        kState = 104
    };

    Recorder(const std::string& program, uint32_t slots) {
        constexpr uint32_t kHead = 108, kSlot = 259;
        const std::string queueName = "\\QUEUES\\" + program;
        if (DosAllocSharedMem(&block_, ("\\SHAREMEM\\" + program + ".EVR").c_str(), kHead + slots * kSlot) ||
            DosCreateMutexSem(nullptr, &mutex, DC_SEM_SHARED, false) ||
            DosCreateEventSem(nullptr, &attached, DC_SEM_SHARED, false) ||
            DosCreateQueue(&queue_, QUE_FIFO, queueName.c_str()))
            throw std::runtime_error("cannot record " + program);
        At(kMutex) = mutex;
        At(kEvent) = attached;
        At(kNext) = At(kFirst) = uint32_t(uintptr_t(block_)) + kHead;
        At(kEnd) = At(kFirst) + slots * kSlot;
        At(kFree) = slots;
        strcpy(static_cast<char*>(block_) + kQueue, queueName.c_str());
    }
    ~Recorder() {
        DosCloseQueue(queue_);
        DosCloseEventSem(attached);
        DosCloseMutexSem(mutex);
        DosFreeMem(block_);
    }

    uint32_t& At(Place place) { return static_cast<uint32_t*>(block_)[place / 4]; }

    // Returns the next line and frees its slot. After `timeout` milliseconds, returns an empty text.
    std::string Next(uint32_t timeout = SEM_INDEFINITE_WAIT) {
        QueueElement element;
        if (DosReadQueue(queue_, &element, timeout)) return "";
        const std::string line(static_cast<char*>(element.data), element.length);
        writer = element.writer;
        DosRequestMutexSem(mutex, SEM_INDEFINITE_WAIT);
        At(kFree)++;
        DosReleaseMutexSem(mutex);
        return line;
    }

    HMTX mutex = 0;
    HEV attached = 0;
    PID writer = 0; // the process that has sent the last line

private:
    void* block_ = nullptr;
    HQUEUE queue_ = 0;
};

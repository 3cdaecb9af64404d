// Reading files whose data arrives over time, for example from a server.
//
// A read first takes the data that is in the block cache, and requests the rest from the file system. Then it
// either raises kErrorNotThereYet, or lets the file system work until that has delivered the data with
// RTFilePushData.
#include "support/core_lock.h"
#include "support/files/open_file.h"
#include "support/files/read_mode.h"

#include "platform/control/clock.h"

#include <algorithm>
#include <utility>

using namespace support;

namespace {

// The number of milliseconds without data from the server after which a read fails.
constexpr uint64_t kPatience = 300'000;

// The largest number of bytes that a read requests at a time. If a read requested more, the cache could
// become full and evict data that the read has not used yet.
constexpr int32_t kMostAtOnce = 1'000'000;

int32_t readsWaiting = 0; // on all files
int32_t readsMissed = 0;  // the reads of all files that have raised kErrorNotThereYet
thread_local const RTWaitLimit* innermostLimit = nullptr;
thread_local bool givesWay = false;

// Counts a read as waiting, as long as this object exists.
class Waiting {
public:
    explicit Waiting(Arrival& arrival) : arrival_(arrival) { arrival_.waiting++, readsWaiting++; }
    ~Waiting() { arrival_.waiting--, readsWaiting--; }

private:
    Arrival& arrival_;
};

// Returns how many bytes of a range are inside the file. The result is negative if the range begins after the
// end of the file. If the length of the file is unknown, returns `length`.
int32_t Clip(RTFile* file, int32_t offset, int32_t length) {
    if (offset < 0) return 0;
    int32_t end = RTFileGetEOF(file);
    return std::min(length, (end > 0 ? end : INT32_MAX) - offset);
}

void CheckIsAlive(RTFile* file) {
    bool& aborted = file->arrival->aborted;
    aborted = aborted || file->fileSys->getStatus(file->handle) & kStatusAborted;
    if (aborted) Raise(kErrorTransferAborted);
}

// Requests the parts of the ranges that are neither in the cache nor already requested.
void Request(RTFile* file, const RTByteRange* ranges, int32_t count) {
    Arrival& arrival = *file->arrival;
    RTByteRangeSet missing, wanted;
    for (int32_t i = 0; i < count; i++) {
        arrival.cache.AddMissing(ranges[i].offset, Clip(file, ranges[i].offset, ranges[i].length), &missing);
    }
    RTByteRangeSetDifference(&arrival.requested, &missing, &wanted);
    if (wanted.ranges.empty()) return;
    // The ranges are recorded first, because requestRanges may deliver the data at once.
    for (auto [offset, length] : wanted.ranges) RTByteRangeSetAppend(&arrival.requested, offset, length);
    arrival.lastNews = platform::Milliseconds();
    const RTErrorCode error = RTTry([&] {
        RaiseIfUnread(file->fileSys->requestRanges(file->handle, file, wanted.ranges.data(),
                                                   int32_t(wanted.ranges.size())));
    });
    if (!error) return;
    for (auto [offset, length] : wanted.ranges) RTByteRangeSetRemove(&arrival.requested, offset, length);
    RaiseIfUnread(error);
}

bool IsRequested(const Arrival& arrival, int32_t offset) {
    return std::ranges::any_of(arrival.requested.ranges, [&](const RTByteRange& range) {
        return range.offset <= offset && offset - range.offset < range.length;
    });
}

void Yield(RTFile* file, Arrival& arrival) {
    Waiting waiting(arrival);
    file->fileSys->yield(file->handle);
    CoreBreak letOthersIn;
}

} // namespace

void support::StartArrival(RTFile* file) {
    const RTFileSys* fileSys = file->fileSys;
    file->arrival.reset();
    bool canArrive = RT_HAS(fileSys, requestRanges) && RT_HAS(fileSys, yield) && RT_HAS(fileSys, getStatus);
    if (file->mode != kFileRead || !canArrive || !(RTFileGetFlags(file) & (kFileIsArriving | kFileIsRemote)))
        return;
    file->arrival = std::make_shared<Arrival>();
    file->arrival->lastNews = platform::Milliseconds();
}

int32_t support::ReadArrivingFile(RTFile* file, void* buffer, int32_t count) {
    std::shared_ptr<Arrival> arrival = file->arrival; // the file may be closed during the wait
    const int32_t start = file->position;
    const bool mayWait = !file->raiseIfBusy && !(file->modeFlags & kFileNeverWait);
    int32_t done = 0, asked = 0;
    for (;;) {
        CheckIsAlive(file);
        count = Clip(file, start, count); // the length may become known during the wait
        if (count <= 0) {
            file->position = start + count;
            return 0;
        }
        int32_t held = arrival->cache.Held(start + done, count - done);
        arrival->cache.CopyOut(start + done, held, static_cast<uint8_t*>(buffer) + done);
        done += held;
        if (done == count) {
            file->position = start + count;
            return count;
        }

        // Requests the next data if that was not done yet, or if the data was evicted from the cache.
        if (done >= asked || !IsRequested(*arrival, start + done)) {
            RTByteRange next = {start + done, std::min(count - done, kMostAtOnce)};
            Request(file, &next, 1);
            asked = done + next.length;
            if (arrival->cache.Held(next.offset, 1)) continue; // was delivered at once
        }
        if (mayWait && arrival->waiting) Raise(kErrorAlreadyWaiting);
        // The time limit kPatience is only for servers. For the drive of another machine, the host decides
        // how long to wait, and then reports an error.
        if (platform::Milliseconds() - arrival->lastNews >= kPatience &&
            !(RTFileGetFlags(file) & kFileIsRemote))
            Raise(kErrorTimeOut);
        if (!mayWait) {
            arrival->missed++;
            readsMissed++;
            if (!(file->modeFlags & kFileDontYield)) Yield(file, *arrival);
            Raise(kErrorNotThereYet);
        }
        givesWay = file->modeFlags & kFileGiveWay;
        const bool isOver = RTWaitLimit::IsReached();
        givesWay = false;
        if (isOver) Raise(kErrorTransferAborted);
        if (file->arrival != arrival) Raise(kErrorBadFile);
        Yield(file, *arrival);
        if (file->arrival != arrival) Raise(kErrorBadFile);
    }
}

RTWaitLimit::RTWaitLimit(Test test, RTWord data)
    : test_(test), data_(data), outer_(std::exchange(innermostLimit, this)) {}
RTWaitLimit::~RTWaitLimit() { innermostLimit = outer_; }
bool RTWaitLimit::IsReached() {
    for (const RTWaitLimit* limit = innermostLimit; limit; limit = limit->outer_)
        if (limit->test_(limit->data_)) return true;
    return false;
}

bool RTFileIsThere(RTFile* file, int32_t offset, int32_t length) {
    // `arrival` is null if all data is there from the start. A file on the drive of another machine can have
    // an `arrival`, but its data always counts as available.
    if (!file->arrival || RTFileGetFlags(file) & kFileIsRemote) return true;
    length = Clip(file, offset, length);
    return length <= 0 || file->arrival->cache.Held(offset, length) == length;
}

void RTFileMReadRequest(RTFile* file, const RTByteRange* ranges, int32_t count) {
    if (file->arrival && !file->arrival->aborted) Request(file, ranges, count);
}

void RTFilePushData(RTFile* file, const void* data, int32_t offset, int32_t length) {
    if (!file || !file->arrival) return;
    length = Clip(file, offset, length);
    RTByteRangeSetRemove(&file->arrival->requested, offset, length);
    file->arrival->lastNews = platform::Milliseconds();
    file->arrival->cache.Push(offset, length, data);
}

void RTFileClearUL(RTFile* file) {
    CheckIsOpen(file);
    if (file->arrival) RTByteRangeSetClear(&file->arrival->requested);
}

void RTFileClearOutstandingMReads(RTFile* file) {
    RTFileClearUL(file);
    if (RT_HAS(file->fileSys, cancelRanges)) file->fileSys->cancelRanges(file->handle);
}

RTBool RTFileRaiseIfBusy(RTFile* file, RTBool raise) { return std::exchange(file->raiseIfBusy, raise); }

int32_t RTFileSetMode(RTFile* file, int32_t value, int32_t mask) {
    return std::exchange(file->modeFlags, (file->modeFlags & ~mask) | (value & mask));
}

bool RTFileGivesWay() { return givesWay; }

int32_t RTFileCountMissed(RTFile* file) {
    if (!file) return readsMissed;
    return file->arrival ? file->arrival->missed : 0;
}

RTBool RTFileIsBusy(RTFile* file) { return file->arrival && file->arrival->waiting > 0; }

RTBool RTFileIsAnyFileBusy() { return readsWaiting > 0; }

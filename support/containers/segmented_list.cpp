// Large byte buffers for programs that link to the core library.
#include "support/containers/segmented_list.h"

#include "support/containers/record_list.h"
#include "support/error.h"

#include <memory>
#include <vector>

namespace {

constexpr size_t kMaxSegments = 16383;
constexpr int32_t kUnboundedGrowth = 4096;
constexpr int32_t kReserve = 4; // bytes that remain free in a segment of limited size

} // namespace

struct SegRecLst : RTAllocated {
    int32_t segmentSize;
    std::vector<std::unique_ptr<RecLst>> segments;

    void AddSegment() {
        if (segments.size() == kMaxSegments) Raise(kErrorListFull);
        segments.emplace_back(segmentSize > 0 ? NewSizedRecLst(1, segmentSize, 0)
                                              : NewSizedRecLst(1, 0, kUnboundedGrowth));
    }

    uint32_t Append(const void* bytes, uint16_t length) {
        uint16_t offset = RecLstAppendRecord(segments.back().get(), bytes, length);
        // Segments are counted from 1, so the size of the vector is the number of the last one,
        // and no handle is 0. Offset 24 in the second segment gives 0x20018.
        return uint32_t(segments.size()) << 16 | offset;
    }
};

SegRecLst* NewSegRecLst(int32_t segmentSize) {
    std::unique_ptr<SegRecLst> buffer(new SegRecLst);
    buffer->segmentSize = segmentSize;
    if (RTTry([&] { buffer->AddSegment(); })) return nullptr;
    return buffer.release();
}

void SegRecLstDispose(SegRecLst* buffer) { delete buffer; }

uint32_t SegRecLstAppend(SegRecLst* buffer, const void* bytes, uint16_t length) {
    if (buffer->segmentSize > 0) {
        // With segments of 100 bytes and a count of 60, an item of 40 bytes needs 104 and starts a
        // new segment. An item longer than a whole segment also gets a new one, which then grows
        // to hold it.
        if (buffer->segmentSize < buffer->segments.back()->count + length + kReserve) buffer->AddSegment();
        return buffer->Append(bytes, length);
    }
    uint32_t handle = 0;
    // An append that fails leaves the last segment as it was, so the item can be tried once more
    // in an empty segment. If that fails too, the caller gets the error.
    if (RTTry([&] { handle = buffer->Append(bytes, length); })) {
        buffer->AddSegment();
        handle = buffer->Append(bytes, length);
    }
    return handle;
}

void* SegRecLstGetItem(SegRecLst* buffer, uint32_t handle) {
    // The handle must come from this buffer. The address is valid only until the segment grows or
    // shrinks, while the handle remains valid because it holds an offset.
    return buffer->segments[(handle >> 16) - 1]->records + (handle & 0xFFFF);
}

void SegRecLstShrink(SegRecLst* buffer) {
    // Earlier segments can have unused room too, so all of them are shrunk, not just the last.
    for (auto& segment : buffer->segments) RecLstShrink(segment.get());
}

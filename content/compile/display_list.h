// A compiled content stream: instructions, and the strings and records that they refer to.
//
// The list is a chain of segments. Each has its own code, strings, records and XObjects, and
// the instructions of a segment refer only to what is in it, by 16-bit offsets. So a place in
// the list is a segment and an offset, and the segments before that place can be freed
// when memory is short, even while the list is being run.
//
// Instructions are packed: the 16-bit number of the operator, then its operands of 16, 32 and
// 64 bits. Inside a segment they follow each other; the last one of all but the last segment is
// op::NextSegment.
#pragma once

#include "content/compile/records.h"
#include "content/operators.h"
#include "support/error.h"

#include <cstring>
#include <memory>
#include <vector>

struct PDContentPos {
    uint16_t segment = 0;
    uint16_t offset = 0;
    friend bool operator==(PDContentPos, PDContentPos) = default;
};

using PDBytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

struct PDListSegment : RTAllocated {
    PDBytes code, strings, records;
    size_t carried = 0; // bytes of the last two that came from the segment before
    std::vector<std::unique_ptr<PDXObjectRec>, RTAllocator<std::unique_ptr<PDXObjectRec>>> xobjects;

    template <class Record> Record* At(uint16_t offset) {
        return reinterpret_cast<Record*>(records.data() + offset);
    }
    // The bytes of a string. They may be changed, not their number.
    uint8_t* String(uint16_t offset, int* length) {
        int16_t stored;
        memcpy(&stored, strings.data() + offset - sizeof stored, sizeof stored);
        *length = stored;
        return strings.data() + offset;
    }
};

class PDDisplayList {
public:
    PDDisplayList() { Clear(); }
    PDDisplayList(const PDDisplayList&) = delete;
    PDDisplayList& operator=(const PDDisplayList&) = delete;

    void Clear(); // to an empty list, which is not purged

    PDContentPos End() const {
        return {uint16_t(segments_.size() - 1), uint16_t(segments_.back()->code.size())};
    }
    // Null for one that was purged.
    PDListSegment* Segment(uint16_t number) const { return segments_[number].get(); }

    PDListSegment& Last() const { return *segments_.back(); }

    // --- Writing, at the end ---
    //
    // These raise kErrorListFull when a segment can't take more, and then have written nothing.

    void Put16(int value) { Put(int16_t(value)); }
    void Put32(int32_t value) { Put(value); }
    void PutDouble(double value) { Put(value); }
    void PutOperator(PDOperator code) { Put(code); }

    // They return the offset. The record's tail follows it directly.
    uint16_t AddString(const void* bytes, int length);
    uint16_t AddRecord(const void* record, size_t size, const void* tail = nullptr, size_t tailSize = 0);
    int32_t AddXObject(std::unique_ptr<PDXObjectRec> record);

    template <class Record> uint16_t AddRecord(const Record& record) {
        return AddRecord(&record, sizeof record);
    }

    // Whether a new segment should be started. That is possible only between two operators.
    bool IsLong() const {
        const PDListSegment& last = *segments_.back();
        return last.code.size() > kLongCode || last.xobjects.size() > kManyXObjects ||
               last.strings.size() + last.records.size() > last.carried + kLongData;
    }
    // The operands that have not been used yet move along.
    void BeginSegment(std::span<PDOperand> operands);
    void Shrink(); // when nothing more will come for now

    // Undoes what was written since then; only within one operator.
    struct Mark {
        size_t code, strings, records, xobjects;
    };
    Mark GetMark() const;
    void CutTo(const Mark& mark);

    // --- Purging ---

    // Frees the segments before this one. True when there were any.
    bool Purge(uint16_t firstInUse);
    bool IsPurged() const { return purged_ > 0; } // it can't be run from the start any more

    static constexpr size_t kLongCode = 5000;
    static constexpr size_t kLongData = 8000;
    static constexpr size_t kManyXObjects = 200;

private:
    void Carry(PDListSegment& from, PDOperand* operand);
    template <class Value> void Put(Value value) {
        PDBytes& code = segments_.back()->code;
        const size_t at = code.size();
        CheckOffset(at + sizeof value);
        code.resize(at + sizeof value);
        memcpy(code.data() + at, &value, sizeof value);
    }
    static void CheckOffset(size_t offset) {
        if (offset > UINT16_MAX) Raise(kErrorListFull);
    }

    std::vector<std::unique_ptr<PDListSegment>> segments_; // never empty
    size_t purged_ = 0;                                    // segments at the start
};

// A compiled content stream: instructions, and the strings and records that they refer to.
//
// The list is a chain of segments, each with its own code, strings, records and XObjects. Instructions refer
// to data in their own segment, by 16-bit offsets. When memory is short, the segments before a position can
// be freed, even while the list is being run.
//
// An instruction is the 16-bit code of its operator, followed by its operands of 16, 32 and 64 bits, without
// gaps. Each segment except the last one ends with the instruction op::NextSegment.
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
    size_t carried = 0; // bytes in `strings` and `records` that come from the segment before
    std::vector<std::unique_ptr<PDXObjectRec>, RTAllocator<std::unique_ptr<PDXObjectRec>>> xobjects;

    template <class Record> Record* At(uint16_t offset) {
        return reinterpret_cast<Record*>(records.data() + offset);
    }
    // Returns the bytes of a string, which the caller may change, and their number in `length`.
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

    void Clear(); // makes the list empty

    PDContentPos End() const {
        return {uint16_t(segments_.size() - 1), uint16_t(segments_.back()->code.size())};
    }
    // Returns null if the segment was freed.
    PDListSegment* Segment(uint16_t number) const { return segments_[number].get(); }

    PDListSegment& Last() const { return *segments_.back(); }

    // --- Writing, at the end ---
    //
    // These functions raise kErrorListFull, and write nothing, if the last segment is full.

    void Put16(int value) { Put(int16_t(value)); }
    void Put32(int32_t value) { Put(value); }
    void PutDouble(double value) { Put(value); }
    void PutOperator(PDOperator code) { Put(code); }

    // These functions add data to the last segment. AddString and AddRecord return the offset of the data,
    // and AddXObject returns the index of the XObject. `tail` is stored directly behind `record`.
    uint16_t AddString(const void* bytes, int length);
    uint16_t AddRecord(const void* record, size_t size, const void* tail = nullptr, size_t tailSize = 0);
    int32_t AddXObject(std::unique_ptr<PDXObjectRec> record);

    template <class Record> uint16_t AddRecord(const Record& record) {
        return AddRecord(&record, sizeof record);
    }

    // Returns whether the last segment is so long that the caller should start a new one with BeginSegment.
    bool IsLong() const {
        const PDListSegment& last = *segments_.back();
        return last.code.size() > kLongCode || last.xobjects.size() > kManyXObjects ||
               last.strings.size() + last.records.size() > last.carried + kLongData;
    }
    // Starts a new segment. Do not call this while an operator is being compiled, because an instruction and
    // its data must be in the same segment. `operands` are those that no operator has used yet. Their strings
    // and arrays are copied to the new segment.
    void BeginSegment(std::span<PDOperand> operands);
    // Frees unused memory of the last segment. Call this when nothing will be written for now.
    void Shrink();

    // The end of the list when GetMark was called. CutTo removes everything that was written since then. Do
    // not call BeginSegment between GetMark and CutTo.
    struct Mark {
        size_t code, strings, records, xobjects;
    };
    Mark GetMark() const;
    void CutTo(const Mark& mark);

    // --- Purging ---

    // Frees all segments before `firstInUse`. Returns whether there were any.
    bool Purge(uint16_t firstInUse);
    bool IsPurged() const { return purged_ > 0; } // if true, the list cannot be run from its start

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
    size_t purged_ = 0; // the number of segments that were freed, all at the start
};

// Sets of byte ranges: which parts of an arriving file are wanted, missing or requested.
//
// A set is a plain list in the order of insertion. Append takes a range as it is; Add
// leaves out what a set covers already, so a set filled with Add alone has no overlaps.
// Long ranges are kept in pieces, because each piece becomes one request.
#pragma once

#include "support/memory.h"
#include "support/types.h"

#include <vector>

struct RTByteRange {
    int32_t offset, length;
    friend bool operator==(const RTByteRange&, const RTByteRange&) = default;
};

inline constexpr int32_t kLongestByteRange = 30000;

struct RTByteRangeSet : RTAllocated {
    std::vector<RTByteRange, RTAllocator<RTByteRange>> ranges;
};

// A set can be made on the heap or live as a value. All of these may be given null.
RTByteRangeSet* RTByteRangeSetNew();
void RTByteRangeSetFree(RTByteRangeSet* set);
int32_t RTByteRangeSetCount(const RTByteRangeSet* set);
const RTByteRange* RTByteRangeSetGetRanges(const RTByteRangeSet* set); // until the set changes

void RTByteRangeSetClear(RTByteRangeSet* set);
void RTByteRangeSetAppend(RTByteRangeSet* set, int32_t offset, int32_t length);

// Appends to `set` what `covered` lacks of a range; the two may be the same set.
void RTByteRangeSetAdd(const RTByteRangeSet* covered, RTByteRangeSet* set, int32_t offset, int32_t length);
void RTByteRangeSetRemove(RTByteRangeSet* set, int32_t offset, int32_t length);

// Makes `result` what `covered` lacks of `set`.
void RTByteRangeSetDifference(const RTByteRangeSet* covered, const RTByteRangeSet* set,
                              RTByteRangeSet* result);

// Sets of byte ranges, such as the missing or requested parts of an arriving file.
//
// A set is a list of ranges in the order in which they were added. Long ranges are split, because each range
// in a set becomes one request.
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

// All these functions accept null instead of a set.
RTByteRangeSet* RTByteRangeSetNew();
void RTByteRangeSetFree(RTByteRangeSet* set);
int32_t RTByteRangeSetCount(const RTByteRangeSet* set);
const RTByteRange* RTByteRangeSetGetRanges(const RTByteRangeSet* set); // valid until the set changes

void RTByteRangeSetClear(RTByteRangeSet* set);
void RTByteRangeSetAppend(RTByteRangeSet* set, int32_t offset, int32_t length);

// Appends a range to `set`, except for the parts that are in `covered`. `covered` and `set` may be the
// same set.
void RTByteRangeSetAdd(const RTByteRangeSet* covered, RTByteRangeSet* set, int32_t offset, int32_t length);
void RTByteRangeSetRemove(RTByteRangeSet* set, int32_t offset, int32_t length);

// Sets `result` to the parts of `set` that are not in `covered`.
void RTByteRangeSetDifference(const RTByteRangeSet* covered, const RTByteRangeSet* set,
                              RTByteRangeSet* result);

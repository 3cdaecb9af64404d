/*
 * Does interval arithmetic on lists of byte ranges. New ranges reach a list through
 * RTByteRangeSetAppend, which limits their length, so subtracting may also split what remains.
 * Ends are computed in 64 bits because offset plus length can exceed an int32_t. Neighbouring
 * ranges are not merged.
 */
#include "support/files/byte_range.h"

#include <algorithm>

namespace {

// Returns the offset after the last byte of a range. It may be too large for an int32_t.
int64_t End(const RTByteRange& range) { return int64_t(range.offset) + range.length; }

// Callers pass a start at or behind the end when nothing is left on that side of a cut; such
// stretches are dropped.
void AppendStretch(RTByteRangeSet* set, int64_t start, int64_t end) {
    if (start < end) RTByteRangeSetAppend(set, int32_t(start), int32_t(end - start));
}

} // namespace

RTByteRangeSet* RTByteRangeSetNew() { return new RTByteRangeSet; }

void RTByteRangeSetFree(RTByteRangeSet* set) { delete set; }

int32_t RTByteRangeSetCount(const RTByteRangeSet* set) { return set ? int32_t(set->ranges.size()) : 0; }

const RTByteRange* RTByteRangeSetGetRanges(const RTByteRangeSet* set) {
    return set ? set->ranges.data() : nullptr;
}

void RTByteRangeSetClear(RTByteRangeSet* set) {
    if (set) set->ranges.clear();
}

void RTByteRangeSetAppend(RTByteRangeSet* set, int32_t offset, int32_t length) {
    if (!set) return;
    // A length of 70000 at offset 0 becomes 30000, 30000 and 10000. A length of zero or less adds
    // nothing.
    while (length > 0) {
        int32_t piece = std::min(length, kLongestByteRange);
        set->ranges.push_back({offset, piece});
        offset += piece;
        length -= piece;
    }
}

void RTByteRangeSetAdd(const RTByteRangeSet* covered, RTByteRangeSet* set, int32_t offset, int32_t length) {
    if (!set) return;
    // The parts of the range that are not in `covered`. They are appended to `set` only at the end, because
    // `covered` and `set` may be the same set.
    std::vector<std::pair<int64_t, int64_t>> left = {{offset, int64_t(offset) + length}}, rest;
    // Each cover cuts every remaining stretch into at most two. For example, 0 to 100 with a cover
    // from 40 to 60 leaves 0 to 40 and 60 to 100.
    for (int32_t i = 0; i < RTByteRangeSetCount(covered) && !left.empty(); i++) {
        const RTByteRange& cover = covered->ranges[size_t(i)];
        rest.clear();
        for (auto [start, end] : left) {
            int64_t before = std::min<int64_t>(end, cover.offset), behind = std::max(start, End(cover));
            if (start < before) rest.push_back({start, before});
            if (behind < end) rest.push_back({behind, end});
        }
        left.swap(rest);
    }
    for (auto [start, end] : left) AppendStretch(set, start, end);
}

void RTByteRangeSetRemove(RTByteRangeSet* set, int32_t offset, int32_t length) {
    // Without this check, a length of zero would split a range in two at `offset`, and a negative
    // one would duplicate bytes.
    if (!set || length <= 0) return;
    int64_t start = offset, end = start + length;
    RTByteRangeSet kept;
    for (const RTByteRange& range : set->ranges) {
        AppendStretch(&kept, range.offset, std::min(End(range), start));
        AppendStretch(&kept, std::max<int64_t>(range.offset, end), End(range));
    }
    set->ranges.swap(kept.ranges);
}

void RTByteRangeSetDifference(const RTByteRangeSet* covered, const RTByteRangeSet* set,
                              RTByteRangeSet* result) {
    // `result` must be a different set from `covered` and `set`, since it is emptied before they
    // are read.
    RTByteRangeSetClear(result);
    for (int32_t i = 0; i < RTByteRangeSetCount(set); i++) {
        RTByteRangeSetAdd(covered, result, set->ranges[size_t(i)].offset, set->ranges[size_t(i)].length);
    }
}

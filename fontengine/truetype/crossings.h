// Collects the crossings of an outline with the lines through the centers of pixels, which are rows or
// columns.
//
// Each crossing is stored as the number of a pixel on the line. Where the inside of the outline starts, this
// is the first pixel inside. Where the inside ends, this is the first pixel outside.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/error.h"
#include "support/memory.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

class TTSCrossings {
public:
    // Removes all crossings. New ones can be added for the lines from `first` to `end` - 1.
    void Begin(int first, int end) {
        first_ = first;
        places_.assign(2 * size_t(end - first) + 1, 0);
        added_.clear();
    }
    // Adds a crossing of the outline with the row or column of pixels that has the number `line`. Ignores
    // numbers outside the range that Begin has set. Raises an FEError if there are too many crossings.
    void Add(int line, bool isStart, int pixel) {
        uint32_t list = 2 * uint32_t(line - first_) + isStart;
        if (list + 1 >= places_.size()) return;
        if (added_.size() == kMostCrossings) FERaise(kFEErrorNoRoom, "too many crossings");
        places_[list + 1]++;
        added_.push_back({list, int16_t(pixel)});
    }
    // Sorts the crossings. Must be called after the last Add.
    void Sort();

    // These functions return the crossings of a line at which the inside of the outline starts or ends. The
    // crossings are in ascending order.
    std::span<const int16_t> Starts(int line) const { return List(2 * (line - first_) + 1); }
    std::span<const int16_t> Ends(int line) const { return List(2 * (line - first_)); }

    // Returns how many of the two lists of a line, Starts and Ends, contain this pixel.
    int Has(int line, int pixel) const {
        if (line < first_ || 2 * size_t(line - first_) + 2 >= places_.size()) return 0;
        return std::ranges::binary_search(Starts(line), pixel) +
               std::ranges::binary_search(Ends(line), pixel);
    }

private:
    static constexpr size_t kMostCrossings = 1 << 20;

    struct Added {
        uint32_t list;
        int16_t pixel;
    };
    std::span<const int16_t> List(int list) const {
        return {sorted_.data() + (list ? places_[size_t(list) - 1] : 0),
                sorted_.data() + places_[size_t(list)]};
    }

    int first_ = 0;
    std::vector<uint32_t, RTAllocator<uint32_t>> places_; // where each list ends in sorted_
    std::vector<Added, RTAllocator<Added>> added_;
    std::vector<int16_t, RTAllocator<int16_t>> sorted_;
};

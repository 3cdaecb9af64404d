// Where an outline crosses the lines through pixel centers, rows or columns.
//
// A crossing is the number of a pixel on its line. At a start that is the first pixel inside
// the outline, at an end the first one behind it.
// Internal to fontengine/truetype.
#pragma once

#include "support/memory.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

class TTSCrossings {
public:
    // For the lines [first, end).
    void Begin(int first, int end) {
        first_ = first;
        places_.assign(2 * size_t(end - first) + 1, 0);
        added_.clear();
    }
    void Add(int line, bool isStart, int pixel) {
        uint32_t list = 2 * uint32_t(line - first_) + isStart;
        if (list + 1 >= places_.size()) return;
        places_[list + 1]++;
        added_.push_back({list, int16_t(pixel)});
    }
    // After the last Add.
    void Sort();

    // In order.
    std::span<const int16_t> Starts(int line) const { return List(2 * (line - first_) + 1); }
    std::span<const int16_t> Ends(int line) const { return List(2 * (line - first_)); }

    // How many of the line's two lists have a crossing there.
    int Has(int line, int pixel) const {
        if (line < first_ || 2 * size_t(line - first_) + 2 >= places_.size()) return 0;
        auto has = [=](std::span<const int16_t> list) {
            return std::find(list.begin(), list.end(), pixel) != list.end();
        };
        return has(Starts(line)) + has(Ends(line));
    }

private:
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

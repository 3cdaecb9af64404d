// Finds the points where an outline crosses the lines through the centers of pixels.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/arith.h"
#include "support/memory.h"

#include <vector>

// The points where an outline crosses the center lines of the rows of pixels. If the caller exchanges x and
// y, these are the center lines of the columns instead.
//
// `along` is the coordinate along a center line, and `across` is the other coordinate. The center line of row
// or column n is at `across` = n + 0.5.
class FECrossings {
public:
    struct Crossing {
        Fixed at;
        int32_t next;      // index of the next crossing on the same line, -1 at the end
        int8_t winding;    // 1 or -1, depending on the direction of the outline
        uint8_t slope;     // class of the outline's slope, from 1 (at a right angle to the line) to 5
        bool leansBack;    // whether `at` becomes smaller from line to line
        int32_t following; // index of the next crossing along the contour
    };

    void Start(int firstLine, int endLine);

    // Adds the next segment of a contour. Ignores its crossings with rows or columns outside the range that
    // Start has set. Raises an FEError if there are too many crossings.
    void Add(Fixed along0, Fixed across0, Fixed along1, Fixed across1);
    void EndContour();

    // Puts the crossings of each line in order. Must be called after the last contour.
    void Sort();

    // Whether the outline leads from one crossing to the other without further crossings.
    bool AreNeighbors(const Crossing& a, const Crossing& b) const {
        return &crossings_[size_t(a.following)] == &b || &crossings_[size_t(b.following)] == &a;
    }

    // Whether two crossings are the two sides of a small notch in the outline. This is so if the outline
    // leads from one to the other with at most two further crossings between them.
    bool Meet(const Crossing& a, const Crossing& b) const;

    // Finds the parts of a center line that are inside the outline. `line` is the number of the row or column
    // of pixels. Calls visit(from, to) for each part, with the crossings where it begins and ends.
    template <class Visit> void ForEachSpan(int line, Visit visit) const {
        int winding = 0;
        const Crossing* from = nullptr;
        for (int32_t i = heads_[size_t(line - first_)]; i >= 0; i = crossings_[size_t(i)].next) {
            const Crossing& crossing = crossings_[size_t(i)];
            if (winding == 0) from = &crossing;
            winding += crossing.winding;
            if (winding == 0) visit(*from, crossing);
        }
    }

private:
    int first_ = 0;
    int32_t start_ = -1, last_ = -1; // first and last crossing of the current contour
    std::vector<int32_t, RTAllocator<int32_t>> heads_;
    std::vector<Crossing, RTAllocator<Crossing>> crossings_;
};

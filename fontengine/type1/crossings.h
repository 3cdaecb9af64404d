// Where an outline crosses the lines through pixel centers.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/arith.h"
#include "support/memory.h"

#include <vector>

// The lines of one direction: rows, or columns with x and y exchanged. `along` is the
// coordinate on a line, `across` tells the lines apart; line n lies at n + 0.5.
class FECrossings {
public:
    struct Crossing {
        Fixed at;
        int32_t next;      // in order along the line, -1 at the end
        int8_t winding;    // 1 or -1
        uint8_t slope;     // how far the outline moves along the line from one line to the next
        int32_t following; // the next crossing along the contour
    };

    void Start(int firstLine, int endLine);

    // Adds the next segment of a contour. Lines outside the range are left out. Raises an FEError when there
    // are too many crossings.
    void Add(Fixed along0, Fixed across0, Fixed along1, Fixed across1);
    void EndContour();

    // Whether the outline leads from one straight to the other.
    bool AreNeighbors(const Crossing& a, const Crossing& b) const {
        return &crossings_[size_t(a.following)] == &b || &crossings_[size_t(b.following)] == &a;
    }

    // Whether the outline leads from one to the other within two lines, round the end of a small notch.
    bool Meet(const Crossing& a, const Crossing& b) const;

    // Calls visit(from, to) with the crossings around every part that lies inside the outline.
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
    int32_t start_ = -1, last_ = -1; // crossings of the present contour
    std::vector<int32_t, RTAllocator<int32_t>> heads_;
    std::vector<Crossing, RTAllocator<Crossing>> crossings_;
};

// Keeps narrow gaps between strokes open.
//
// At medium sizes two strokes can be so close that their pixels touch, as in a small e. Where they do,
// one of the two loses a pixel, or moves it aside. Which one, and how, follows from the pixels around
// both: a table knows the patterns that the end of a stroke can have.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/type1/crossings.h"

#include <array>
#include <vector>

class FEGapPatterns {
public:
    struct Pixel {
        int x, y;
    };

    // The pixels of a row that an outline covers between two of its crossings.
    struct Run {
        int first, end;
        const FECrossings::Crossing *from, *to; // null for a pixel that was added
        bool isMoved[2] = {};                   // the first pixel, and the last one
    };

    // The rows of a glyph, and its columns, which limit where pixels can go.
    void Start(const FECrossings* lines, Pixel corner, int width, int height);
    void Add(int row, const Run& run);
    void AddPixel(Pixel pixel);

    // Two neighboring pixels of different strokes.
    void Separate(Pixel a, Pixel b);

    const std::vector<Run>& Runs(int row) const { return rows_[size_t(row - top_)]; }

private:
    struct Action {
        int kind, priority, direction;
    };
    // The end of a run, and what can be done there.
    struct End {
        Pixel pixel;
        Run* run; // null inside a run
        int side = 0;
        int around = 0;
        std::array<Action, 3> actions = {};
        int count = 0, next = 0;

        int Priority() const { return next < count ? actions[size_t(next)].priority : 0; }
    };

    std::vector<Run>* RowAt(int row);
    Run* RunAt(Pixel pixel);
    bool IsFree(Pixel pixel) { return !RunAt(pixel); }
    int Around(const Run& run, Pixel pixel);
    End EndAt(Pixel pixel, Pixel facing);
    bool Act(End& end, const Action& action);
    bool MoveAcross(End& end, int step);
    bool MoveToRow(End& end, int step);
    void Shorten(End& end);

    const FECrossings* lines_ = nullptr;
    int left_ = 0, right_ = 0, top_ = 0, bottom_ = 0;
    std::vector<std::vector<Run>> rows_; // as many as were ever needed
};

// Keeps narrow gaps between strokes open.
//
// At medium sizes, two strokes can be so close to each other that their pixels touch, for example in a small
// e. One of the strokes then loses a pixel, or the pixel is moved aside. A table of patterns tells what to
// do, depending on the pixels around the ends of both strokes.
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

    // The pixels of a row that are inside the outline, between two crossings of the outline with this row.
    struct Run {
        int first, end;
        const FECrossings::Crossing *from, *to; // null for a pixel that was added
        bool isMoved[2] = {};                   // whether the first and the last pixel have been changed
    };

    // Begins a new glyph. `lines` has the crossings of its outline with the rows. `corner`, `width` and
    // `height` are the area of the glyph's bitmap. When Separate moves a pixel, the pixel stays in this area.
    void Start(const FECrossings* lines, Pixel corner, int width, int height);

    // Add adds the pixels of a run. AddPixel adds a single pixel, which extends a run next to it or becomes a
    // new run. Both return false if the row now has too many runs, which does not happen in real letters. Do
    // not call Separate for this glyph then, because that would take too long.
    [[nodiscard]] bool Add(int row, const Run& run);
    [[nodiscard]] bool AddPixel(Pixel pixel);

    // Opens a gap between two neighboring pixels that belong to different strokes, if possible.
    void Separate(Pixel a, Pixel b);

    const std::vector<Run>& Runs(int row) const { return rows_[size_t(row - top_)]; }

private:
    struct Action {
        int kind, priority, direction;
    };
    // A pixel that touches a pixel of another stroke. If it is the first or last pixel of a run, `actions`
    // lists the possible ways to open a gap between the strokes by removing or moving this pixel.
    struct End {
        Pixel pixel;
        Run* run; // null if the pixel is not at the end of a run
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
    std::vector<std::vector<Run>> rows_; // runs by row; the vector never shrinks, to keep its memory
};

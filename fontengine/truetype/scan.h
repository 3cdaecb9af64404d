// The scan converter for TrueType glyphs, which converts outlines to pixels.
//
// A pixel is set if its center is inside the outline or on it, according to the non-zero winding rule. Where
// the outline is too thin to contain a center, dropout control can set a pixel nevertheless.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/run_shape.h"
#include "fontengine/truetype/crossings.h"
#include "fontengine/truetype/outline.h"

class TTSScanConverter {
public:
    // The box of a glyph in pixels. `xend` and `yend` are not part of it. The y axis points upwards.
    struct Box {
        int xmin, xend, ymin, yend;
        // Set if the outline lies between the centers of two neighboring columns or rows of pixels. The box
        // is then one column wide or one row high.
        bool flat;
    };
    // Calculates the box of an outline. Returns false if there is nothing to paint. Raises an FEError if the
    // coordinates do not fit into 16 bits.
    static bool BoxOf(const TTSOutline& outline, Box* box);

    // Paints an outline. The bitmap must be clear and have room for `box`. Its first row is the top one.
    void Paint(const TTSOutline& outline, const Box& box, FEGlyphBitmap* bitmap);

private:
    struct Place {
        int32_t x, y;
        bool operator==(const Place&) const = default;
    };

    void AddContour(const TTSOutline::Point* first, int count);
    void AddCurve(Place control, Place to);
    void AddFlatCurve(Place control, Place to, int level);
    void AddLine(Place to);
    void CrossLines(Place before, Place from, Place to);

    void FillBox();
    void Fill();
    void KeepThinParts(bool withoutStubs);
    bool IsSet(int x, int y) const;
    void Set(int x, int y);

    Box box_;
    FEGlyphBitmap* bitmap_;
    bool columnsToo_;
    TTSCrossings rows_, columns_;

    // The current contour: its number of lines, its first two points, and its last two.
    int lineCount_;
    Place first_, second_, before_, current_;
};

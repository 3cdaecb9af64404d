// Outlines as pixels.
//
// A pixel is set when its center lies inside the outline or on it, by the non-zero rule. Where
// the outline is too thin to cover a center, dropout control can still set a pixel, in rows
// and in columns.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/run_shape.h"
#include "fontengine/truetype/crossings.h"
#include "fontengine/truetype/outline.h"

class TTSScanConverter {
public:
    // Pixels, ends exclusive. y grows upwards.
    struct Box {
        int xmin, xend, ymin, yend;
        bool flat; // it had no width or no height, and has one pixel instead
    };
    // False when the outline covers nothing. Raises an FEError beyond the 16-bit range.
    static bool BoxOf(const TTSOutline& outline, Box* box);

    // Into a clear bitmap with room for the box. Its first row is the top one.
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

    // The contour so far: its first two points, and its last two.
    int lineCount_;
    Place first_, second_, before_, current_;
};

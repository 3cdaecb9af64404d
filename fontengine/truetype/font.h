// A TrueType font, with the values from its tables that every glyph needs.
//
// Other data is fetched from the font services when a glyph needs it.
#pragma once

#include "fontengine/truetype/font_tables.h"

class TTSFont {
public:
    // Reads the header tables of the font. Raises an FEError if the font cannot be used.
    explicit TTSFont(const FERec& rec);

    const int32_t serial; // the number of the font record

    int unitsPerEm;
    bool wholeSizes; // the number of pixels per em must be rounded
    Fixed extent;    // the largest coordinate of the font's box

    // The number of glyphs, and the limits that the font declares for its glyphs and programs.
    struct Profile {
        int glyphs, points, contours, compositePoints, compositeContours;
        int zones, twilightPoints, storage, functions, instructionDefs, stack, instructions;
    };
    Profile profile;

    // The tables for hinting, each of which may be missing. LoadPrograms reads them, and raises an FEError if
    // that fails.
    FEBytes controlValues, fontProgram, preProgram;
    void LoadPrograms();

    // The advance width and the side bearing of a glyph in font units.
    struct Metrics {
        int advance, sideBearing;
    };
    Metrics GlyphMetrics(int glyph) const;
    Fixed InEms(int fontUnits) const { return FEFixDiv(fontUnits, unitsPerEm); }

    // Returns the data of a glyph, or nothing if the glyph has no outline.
    FEBytes GlyphData(int glyph) const;

private:
    TTSTables tables_;
    bool longOffsets_;
    int longMetrics_;
    bool programsLoaded_ = false;
};

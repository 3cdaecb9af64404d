// The tables of a TrueType font.
//
// The font's bytes stay with the font services. What every glyph needs is kept here; the rest
// is fetched piece by piece when a glyph asks for it.
#pragma once

#include "fontengine/truetype/font_tables.h"

class TTSFont {
public:
    // Raises an FEError for a font that cannot be used.
    explicit TTSFont(const FERec& rec);

    const int32_t serial; // of the record

    int unitsPerEm;
    bool wholeSizes; // only whole numbers of pixels per em
    Fixed extent;    // the largest coordinate of the font's box

    // How much the font's glyphs and programs need.
    struct Profile {
        int glyphs, points, contours, compositePoints, compositeContours;
        int zones, twilightPoints, storage, functions, instructionDefs, stack, instructions;
    };
    Profile profile;

    // What hinting needs, each of them perhaps absent. There after LoadPrograms, which raises
    // an FEError if a table cannot be read.
    FEBytes controlValues, fontProgram, preProgram;
    void LoadPrograms();

    // In font units.
    struct Metrics {
        int advance, sideBearing;
    };
    Metrics GlyphMetrics(int glyph) const;
    Fixed InEms(int fontUnits) const { return FEFixDiv(fontUnits, unitsPerEm); }

    // Nothing for a glyph without an outline.
    FEBytes GlyphData(int glyph) const;

private:
    TTSTables tables_;
    bool longOffsets_;
    int longMetrics_;
    bool programsLoaded_ = false;
};

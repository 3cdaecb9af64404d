// Reads TrueType and OpenType files, which consist of tables and a directory of them.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>

// Creates the object through which the font engine reads the tables of a font file. If the file is a
// collection of fonts, `face` selects one.
//
// In a font with TrueType outlines, mistakes that are common in subsets are corrected: wrong lengths of
// tables, a wrong number of glyphs, limits that are too low, and missing metrics. If the file is neither a
// TrueType nor an OpenType file, the object has no tables.
std::unique_ptr<FEFontSource> FSNewFileSource(FEBytes file, int face);

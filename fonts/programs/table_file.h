// Reads TrueType and OpenType files.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>

// Creates the object through which the font engine reads a font file. In a collection of fonts, `face`
// selects one.
//
// In a font with TrueType outlines, common mistakes are corrected, such as wrong lengths of tables and
// missing metrics. For other kinds of files, the object has no tables.
std::unique_ptr<FEFontSource> FSNewFileSource(FEBytes file, int face);

// TrueType and OpenType files: a directory of tables, and the tables.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>

// Presents a file as a single font; in a collection, the one with this number.
//
// What subsetting programs often get wrong is repaired while reading: lengths of tables, the
// number and the limits of glyphs, metrics that are missing. A file of another kind has no tables.
std::unique_ptr<FEFontSource> FSNewFileSource(FEBytes file, int face);

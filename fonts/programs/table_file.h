// TrueType and OpenType files: a directory of tables, and the tables.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>

// Serves the bytes of a file as one font: of a collection, the one with this number.
//
// What programs that cut fonts down often get wrong is mended on the way: lengths of tables, the
// number and the limits of glyphs, metrics that are missing. A file of another kind has no tables.
std::unique_ptr<FEFontSource> FSNewFileSource(FEBytes file, int face);

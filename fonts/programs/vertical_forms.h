// Finds the glyphs for vertical text. Brackets and dashes are rotated, for example, and commas are in another
// corner.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <unordered_map>

// Returns a map from glyphs to their vertical forms, which are read from the GSUB table of a TrueType or
// OpenType file. Glyphs are identified by their numbers in the file. `rec.source` must have the bytes of the
// file.
std::unordered_map<int, int> FSReadVerticalForms(const FERec& rec);

// Finds the glyphs for vertical text. For example, brackets are rotated.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <unordered_map>

// Returns a map from the glyphs of a TrueType or OpenType file to their vertical forms. Both are glyph
// numbers in the file. `rec.source` must have the bytes of the file.
std::unordered_map<int, int> FSReadVerticalForms(const FERec& rec);

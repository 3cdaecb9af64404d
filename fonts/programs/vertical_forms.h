// Finds the glyphs for vertical text. For example, brackets are rotated.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <unordered_map>

// Returns a map from glyphs to their vertical forms, by their numbers in a TrueType or OpenType file.
// `rec.source` must have the bytes of the file.
std::unordered_map<int, int> FSReadVerticalForms(const FERec& rec);

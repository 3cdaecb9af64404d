// Glyphs for vertical text: turned brackets and dashes, commas in the other corner.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <unordered_map>

// Maps glyphs to their vertical forms, as defined by a TrueType or OpenType file. Both are
// counted as in the file. The record's source has the file's bytes.
std::unordered_map<int, int> FSReadVerticalForms(const FERec& rec);

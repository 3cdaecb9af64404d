// Glyphs for vertical text: turned brackets and dashes, commas in the other corner.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <unordered_map>

// From the usual glyph to the one for vertical text, as a TrueType or OpenType file tells them.
// Both are counted as in the file. The record's source has the file's bytes.
std::unordered_map<int, int> FSReadVerticalForms(const FERec& rec);

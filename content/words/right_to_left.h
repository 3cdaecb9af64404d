// Lines with Hebrew or Arabic. Pages show their glyphs from the left, from the right, or piece by piece in
// both ways; words have to be spelled as they are read.
// Internal to content/words.
#pragma once

#include "content/words/text_line.h"

// Puts the glyphs as they stand. Marks come before their letter.
void PDSortFromLeft(std::span<PDTextGlyph> glyphs, const std::vector<PDTextRun>& runs);

// From that order into the one in which they are read.
PDLineDirection PDTurnForReading(std::span<PDTextGlyph> glyphs, const std::vector<PDTextRun>& runs);

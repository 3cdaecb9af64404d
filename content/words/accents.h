// Combines letters with accents that the page shows as separate glyphs.
// Internal to content/words.
#pragma once

#include "content/words/text_line.h"

// Finds accents that are above or below a letter. The letter gets the text of the accented letter, and the
// accent is marked as skipped.
void PDCombineAccents(std::vector<PDTextGlyph>& glyphs, const std::vector<PDTextRun>& runs);

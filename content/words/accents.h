// Accents that were put over or under their letters as glyphs of their own.
// Internal to content/words.
#pragma once

#include "content/words/text_line.h"

// Gives such letters the text of the accented letter, and marks the accent as skipped.
void PDCombineAccents(std::vector<PDTextGlyph>& glyphs, const std::vector<PDTextRun>& runs);

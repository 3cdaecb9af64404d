// Where a text occurs among words.
//
// Spacing and ends of lines don't matter, ligatures are their letters, and a word that is broken at the end
// of a line is found with and without its hyphen. A text without punctuation around its words ignores that of
// the page: "one two" finds "one, two". Punctuation in the search text must also be on the page: a question
// mark does not match a character that the system's encoding lacks.
// Internal to docmodel.
#pragma once

#include "content/words/word_finder.h"

#include <span>
#include <vector>

using PDTextMatch = std::span<PDWord* const>; // among the given words

// In no order; they may overlap, and the same one can come several times. The options are those of
// text_find.h. Only 255 bytes of the text count.
std::vector<PDTextMatch> PDMatchText(std::span<PDWord* const> words, const char* text, uint32_t options);

// Where a text occurs among words. Only for this folder.
//
// Spacing and ends of lines don't matter, ligatures are their letters, and a word that is broken at the end
// of a line is found with and without its hyphen. A text without punctuation around its words passes over
// that of the page: "one two" finds "one, two". Marks that the text has must be on the page.
#pragma once

#include "content/words/word_finder.h"

#include <compare>
#include <span>
#include <vector>

struct PDTextMatch {
    int32_t first, end; // among the given words

    friend auto operator<=>(const PDTextMatch&, const PDTextMatch&) = default;
};

// In the order of the words, at most one from each; they may overlap. The options are those of text_find.h.
// Only 255 bytes of the text count.
std::vector<PDTextMatch> PDMatchText(std::span<PDWord* const> words, const char* text, uint32_t options);

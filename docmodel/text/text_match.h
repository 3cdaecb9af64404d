// Finds a text among the words of a page.
//
// It doesn't matter how many spaces or ends of lines are between two words. Ligatures match their letters,
// and a word that is broken at the end of a line is found with and without its hyphen. If the search text has
// no punctuation around its words, the punctuation around the words on the page is ignored: "one two" finds
// "one, two". But punctuation in the search text must also be on the page. A raised or lowered character,
// such as the 2 in CO2, is found with and without a space around it.
// Internal to docmodel.
#pragma once

#include "content/words/word_finder.h"

#include <span>
#include <vector>

using PDTextMatch = std::span<PDWord* const>; // consecutive words among those that were searched

// Returns the matches of `text` among `words`, in no particular order. Some may overlap or occur several
// times. The options are those of text_find.h. Only the first 255 bytes of `text` are used.
std::vector<PDTextMatch> PDMatchText(std::span<PDWord* const> words, const char* text, uint32_t options);

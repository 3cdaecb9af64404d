// The orders of the words on a page. They fill the sorted table.
#pragma once

#include "content/words/word_list.h"

inline constexpr char32_t kFirstIdeograph = 0x2E80;

// Line by line, over the whole width of the page.
void PDWordSortRoman(PDWordList& words);
// In columns from right to left; all words count as vertical then.
void PDWordSortVertical(PDWordList& words);
// Block by block: columns of text one after the other (block_order.cpp).
void PDWordSortInBlocks(PDWordList& words);

// The words of a table, in place.
void PDWordSortRows(std::span<PDWord*> words);
void PDWordSortColumns(std::span<PDWord*> words);

// Lets ideographs that are shown one below the other run downwards (stacked_words.cpp).
void PDWordTurnStacked(PDWordList& words);

// Makes one word of pieces that stand together (join_words.cpp).
void PDWordJoinFragments(PDWordList& words);

// --- Lines -------------------------------------------------------------------------------------

// A word with its box turned as it is read.
struct PDPlacedWord {
    FixedRect box;
    PDWord* word;

    PDPlacedWord(PDWord* which, PDTurn turn) : box(PDTurnBox(which->box, turn)), word(which) {}
};
using PDPlacedWords = std::vector<PDPlacedWord>;

// Whether a word, which isn't above the line's first one, is on the same line.
using PDSameLine = bool (*)(const FixedRect& first, const FixedRect& word);
bool PDBottomsMeet(const FixedRect& first, const FixedRect& word); // they share a third of the height
bool PDMiddlesMeet(const FixedRect& first, const FixedRect& word); // neither is below the other's middle

// Sorts line by line, and answers where each line ends.
std::vector<size_t> PDSortLines(std::span<PDPlacedWord> words, PDSameLine isSame);
// In sorted lines: words that are not read from the left get the order that their content has found.
void PDFollowDirections(std::span<PDPlacedWord> words, const std::vector<size_t>& lineEnds);

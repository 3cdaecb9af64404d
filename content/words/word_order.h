// The orders of the words on a page. They fill the sorted table.
#pragma once

#include "content/words/word_list.h"

// In blocks on a page with a composite font, otherwise line by line.
void PDWordSortReadingOrder(PDWordList& words, bool hasCompositeFont);
// Line by line, over the whole width of the page.
void PDWordSortRoman(PDWordList& words);
// In columns from right to left; all words count as vertical then.
void PDWordSortVertical(PDWordList& words);
// Block by block, each in the direction of its fonts (block_order.cpp).
void PDWordSortCJK(PDWordList& words);

// The words of a table, in place.
void PDWordSortRows(std::span<PDWord*> words);
void PDWordSortColumns(std::span<PDWord*> words);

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

// Sorts the lines from top to bottom, and each from left to right.
void PDSortLines(std::span<PDPlacedWord> words, PDSameLine isSame);

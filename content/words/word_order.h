// The orders of the words on a page. They fill the sorted table.
#pragma once

#include "content/words/word_list.h"

#include <algorithm>
#include <functional>

// In blocks on a page with a composite font, otherwise line by line.
void PDWordSortReadingOrder(PDWordList& words, bool hasCompositeFont);
// Line by line, over the whole width of the page.
void PDWordSortRoman(PDWordList& words);
// In columns from right to left; all words count as vertical then.
void PDWordSortVertical(PDWordList& words);
// In columns from left to right, if the text is not written downwards (column_order.cpp).
void PDWordSortByColumns(PDWordList& words);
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

    PDPlacedWord(PDWord* which, const PDLineFrame& frame)
        : box(frame.isSlanted ? frame.BoxOf(which->Areas().front()) : PDTurnBox(which->box, frame.turn)),
          word(which) {}
};
using PDPlacedWords = std::vector<PDPlacedWord>;

// Words whose lines run in one direction, give or take two degrees, as those of a scan do.
struct PDDirection {
    PDLineFrame frame; // on average
    std::vector<PDWord*> words;
};
// Those of the most upright text come first.
std::vector<PDDirection> PDSplitByDirection(std::span<PDWord* const> words);

// Whether a word, which isn't above the line's first one, is on the same line.
using PDSameLine = bool (*)(const FixedRect& first, const FixedRect& word);
bool PDBottomsMeet(const FixedRect& first, const FixedRect& word); // they share a third of the height
bool PDMiddlesMeet(const FixedRect& first, const FixedRect& word); // neither is below the other's middle

// Sorts words, or other things with a box, into lines from top to bottom, and each from left to right.
template <class Placed> void PDSortLines(std::span<Placed> all, PDSameLine isSame) {
    std::ranges::stable_sort(all, std::greater(), [](const Placed& each) { return each.box.bottom; });
    for (size_t first = 0, end; first < all.size(); first = end) {
        for (end = first + 1; end < all.size() && isSame(all[first].box, all[end].box);) end++;
        std::ranges::stable_sort(all.subspan(first, end - first), {},
                                 [](const Placed& each) { return each.box.left; });
    }
}

// Sorts the words of a page into different orders, and stores the result in the sorted table.
#pragma once

#include "content/words/word_list.h"

#include <algorithm>
#include <functional>

// Sorts the words by blocks if the page has a composite font, and otherwise by lines.
void PDWordSortReadingOrder(PDWordList& words, bool hasCompositeFont);
// Sorts the words by lines. A line takes the whole width of the page.
void PDWordSortRoman(PDWordList& words);
// Sorts all words as vertical text: in vertical columns, which are read from right to left.
void PDWordSortVertical(PDWordList& words);
// Sorts the words by columns of text (column_order.cpp). The columns are read from left to right, and each
// column line by line. The page must have no vertical text.
void PDWordSortByColumns(PDWordList& words);
// Sorts the words by blocks of text. A block is read in vertical columns if it has a font for vertical
// writing, and otherwise in lines (block_order.cpp).
void PDWordSortCJK(PDWordList& words);

// These functions sort an array of words. PDWordSortRows sorts them by lines, from top to bottom.
// PDWordSortColumns sorts them as vertical text, by columns from right to left.
void PDWordSortRows(std::span<PDWord*> words);
void PDWordSortColumns(std::span<PDWord*> words);

// Joins the pieces of words that typesetting software has placed side by side, and the parts of hyphenated
// words.
void PDWordJoinFragments(PDWordList& words);

// --- Lines -------------------------------------------------------------------------------------

// A word and its box, turned so that the word runs from left to right.
struct PDPlacedWord {
    FixedRect box;
    PDWord* word;

    PDPlacedWord(PDWord* which, const PDLineFrame& frame)
        : box(frame.isSlanted ? frame.BoxOf(which->Areas().front()) : PDTurnBox(which->box, frame.turn)),
          word(which) {}
};
using PDPlacedWords = std::vector<PDPlacedWord>;

// Words whose lines run in the same direction. The directions may differ by two degrees, as on a scanned
// page.
struct PDDirection {
    PDLineFrame frame; // the average direction
    std::vector<PDWord*> words;
};
// Groups words by their direction. Upright text comes first.
std::vector<PDDirection> PDSplitByDirection(std::span<PDWord* const> words);

// Returns whether `word` is on the same line as `first`. PDSortLines calls this function only if the bottom
// of `word` is not higher than that of `first`.
using PDSameLine = bool (*)(const FixedRect& first, const FixedRect& word);
// Returns whether `first` and `word` have the same bottom, or overlap vertically by at least a third of the
// height of `word`.
bool PDBottomsMeet(const FixedRect& first, const FixedRect& word);
// Returns whether the top of each box is at least as high as the middle of the other box.
bool PDMiddlesMeet(const FixedRect& first, const FixedRect& word);

// Sorts words, or other objects with a box, into lines from top to bottom, and each line from left to right.
template <class Placed> void PDSortLines(std::span<Placed> all, PDSameLine isSame) {
    std::ranges::stable_sort(all, std::greater(), [](const Placed& each) { return each.box.bottom; });
    for (size_t first = 0, end; first < all.size(); first = end) {
        for (end = first + 1; end < all.size() && isSame(all[first].box, all[end].box);) end++;
        std::ranges::stable_sort(all.subspan(first, end - first), {},
                                 [](const Placed& each) { return each.box.left; });
    }
}

#include "content/words/word_order.h"

#include <algorithm>

// --- Lines -------------------------------------------------------------------------------------

bool PDBottomsMeet(const FixedRect& first, const FixedRect& word) {
    const Fixed third = (word.top - word.bottom) / 3;
    return first.bottom == word.bottom ||
           (first.top - third >= word.bottom && word.top - third >= first.bottom);
}

bool PDMiddlesMeet(const FixedRect& first, const FixedRect& word) {
    auto middle = [](const FixedRect& box) { return box.bottom + (box.top - box.bottom) / 2; };
    return word.top >= middle(first) && first.top >= middle(word);
}

static bool PDWordCmpBaseline(const PDPlacedWord& a, const PDPlacedWord& b) {
    return a.box.bottom > b.box.bottom;
}
static bool PDWordCmpInLine(const PDPlacedWord& a, const PDPlacedWord& b) { return a.box.left < b.box.left; }

void PDSortLines(std::span<PDPlacedWord> words, PDSameLine isSame) {
    std::ranges::stable_sort(words, PDWordCmpBaseline);
    for (size_t first = 0, end; first < words.size(); first = end) {
        for (end = first + 1; end < words.size() && isSame(words[first].box, words[end].box);) end++;
        std::ranges::stable_sort(words.subspan(first, end - first), PDWordCmpInLine);
    }
}

// --- Orders ------------------------------------------------------------------------------------

static void Sort(std::span<PDWord*> words, PDTurn turn, PDSameLine isSame) {
    PDPlacedWords placed;
    for (PDWord* word : words) placed.emplace_back(word, turn);
    PDSortLines(placed, isSame);
    std::ranges::transform(placed, words.begin(), &PDPlacedWord::word);
}

void PDWordSortRows(std::span<PDWord*> words) { Sort(words, kUpright, PDMiddlesMeet); }
void PDWordSortColumns(std::span<PDWord*> words) { Sort(words, kDownwards, PDMiddlesMeet); }

void PDWordSortRoman(PDWordList& words) {
    words.blocks.clear();
    words.sorted = words.inContent;
    for (PDWord* word : words.sorted) word->ReadAs(word->written);
    // Text that runs in other directions follows behind the upright text.
    std::ranges::stable_sort(words.sorted, {}, &PDWord::turn);
    const std::span<PDWord*> all = words.sorted;
    for (size_t first = 0, end; first < all.size(); first = end) {
        for (end = first + 1; end < all.size() && all[end]->turn == all[first]->turn;) end++;
        Sort(all.subspan(first, end - first), all[first]->turn, PDBottomsMeet);
    }
    words.NumberSorted();
}

void PDWordSortVertical(PDWordList& words) {
    words.blocks.clear();
    words.sorted = words.inContent;
    for (PDWord* word : words.sorted) word->ReadAs(kDownwards);
    PDWordSortColumns(words.sorted);
    words.NumberSorted();
}

void PDWordSortReadingOrder(PDWordList& words, bool hasCompositeFont) {
    hasCompositeFont ? PDWordSortCJK(words) : PDWordSortRoman(words);
}

// Finds the word at a point, or next to it.
//
// The positions of points and words are compared in coordinates that are turned so that the lines run to the
// right, from top to bottom.
#include "docmodel/words/finder_record.h"

#include <algorithm>

namespace {

enum class Place { Inside, BeforeWord, Elsewhere };

Place PlaceOf(const PDWord& word, FixedPoint point) {
    const FixedPoint turned = PDTurnPoint(point, word.turn);
    Place place = Place::Elsewhere;
    for (const FixedQuad& area : word.Areas()) {
        FixedRect box;
        FixedQuadToEnclosingRect(&area, &box);
        if (FixedPointInFixedRect(point, &box)) return Place::Inside;
        box = PDTurnBox(box, word.turn);
        const bool isBelow = !word.Has(kWordRotated) && box.top < turned.v;
        const bool isOnLine = box.bottom <= turned.v && turned.v <= box.top;
        const bool isAhead = turned.h < box.left;
        if (isBelow || (isOnLine && isAhead && &area == &word.Areas().front())) place = Place::BeforeWord;
    }
    return place;
}

// Searches the words from `first` to `last` in the sorted table. If one of them is at `point`, returns this
// word and sets `inside` to 1. If not, returns the first word that comes after `point` in the text, or null.
PDWord** Search(PDWordList& words, FixedPoint point, int16_t* inside, int32_t first, int32_t last) {
    PDWord** next = nullptr;
    for (int32_t i = first; i <= last; i++) {
        PDWord** word = &words.sorted[size_t(i)];
        const Place place = PlaceOf(**word, point);
        if (place == Place::Inside) {
            *inside = 1;
            return word;
        }
        if (place == Place::BeforeWord && !next) next = word;
    }
    return next;
}

// Returns how far a point is from a block of text. The distance across the lines counts more, so that a point
// in the margin belongs to the lines beside it.
int64_t Distance(const PDBlockRange& block, FixedPoint point) {
    constexpr int64_t kAcrossLines = 4;
    const FixedRect& box = block.box;
    const int64_t h = std::max({int64_t(box.left) - point.h, int64_t(point.h) - box.right, int64_t(0)});
    const int64_t v = std::max({int64_t(box.bottom) - point.v, int64_t(point.v) - box.top, int64_t(0)});
    return block.isVertical ? v + kAcrossLines * h : h + kAcrossLines * v;
}

// Returns the word at the point, or the next word after it, in the nearest block of text. If the point is
// behind the last word of this block, returns the first word of the next block. If there is no next block,
// returns the last word.
PDWord** FindInBlocks(PDWordList& words, FixedPoint point, int16_t* inside) {
    const auto block = std::ranges::min_element(
        words.blocks, {}, [&](const PDBlockRange& each) { return Distance(each, point); });
    if (PDWord** found = Search(words, point, inside, block->first, block->last)) return found;
    if (block + 1 != words.blocks.end()) return &words.sorted[size_t(block[1].first)];
    *inside = 1;
    return &words.sorted[size_t(block->last)];
}

} // namespace

PDWord** PDWordFinderFindPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside) {
    int16_t unused;
    if (!inside) inside = &unused;
    *inside = 0;
    if (!finder || !finder->Words() || finder->Words()->sorted.empty()) return nullptr;
    PDWordList& words = *finder->Words();
    return Search(words, point, inside, 0, int32_t(words.sorted.size()) - 1);
}

PDWord** PDWordFinderFindCursorPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside, int16_t) {
    int16_t unused;
    if (!inside) inside = &unused;
    // Search all words first. Blocks can overlap, so a word at the point may not be in the nearest block.
    PDWord** word = PDWordFinderFindPoint(finder, point, inside);
    if (!finder || !finder->Words() || finder->Words()->blocks.empty()) return word;
    // A slanted word, such as a watermark, can cross other text. A point between the lines of that text is
    // then in the box of the slanted word, although the user means the text. So the blocks of text decide in
    // this case.
    if (*inside && !(*word)->Has(kWordRotated)) return word;
    *inside = 0;
    return FindInBlocks(*finder->Words(), point, inside);
}

// Which word is at a point, or next to it.
//
// The tests are made as the text runs: in boxes turned so that lines go to the right and downwards.
#include "docmodel/words/finder_record.h"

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

// Between two places of the sorted table, the last one included. Null: all words come before the point.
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

// Whether the point comes behind the beginning of a block, or before all of it.
bool IsBehindStart(const PDBlockRange& block, FixedPoint point) {
    const FixedRect& box = block.box;
    return block.isVertical ? point.v < box.top && point.h < box.right
                            : point.h > box.left && point.v < box.top;
}
bool IsBefore(const PDBlockRange& block, FixedPoint point) {
    const FixedRect& box = block.box;
    if (!block.isVertical) return box.left > point.h && box.bottom > point.v;
    return (box.top < point.v && box.right > point.h) || (box.right < point.h && box.bottom > point.v);
}

PDWord** FindInBlocks(PDWordList& words, FixedPoint point, int16_t* inside, bool towardsStart) {
    auto at = [&](int32_t index) { return &words.sorted[size_t(index)]; };
    for (const PDBlockRange& block : words.blocks) {
        if (!FixedPointInFixedRect(point, &block.box)) continue;
        PDWord** found = Search(words, point, inside, block.first, block.last);
        return found ? found : at(block.last);
    }
    const PDBlockRange* candidate = nullptr;
    const PDBlockRange* stop = nullptr;
    for (const PDBlockRange& block : words.blocks) {
        if (IsBefore(block, point)) {
            stop = &block;
            break;
        }
        if (IsBehindStart(block, point)) candidate = &block;
    }
    if (!candidate) return stop ? at(towardsStart ? stop->first : stop->last) : nullptr;
    if (PDWord** found = Search(words, point, inside, candidate->first, candidate->last)) return found;
    if (candidate != &words.blocks.back()) return at(candidate[1].first);
    *inside = 1;
    return at(candidate->last);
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

PDWord** PDWordFinderFindCursorPoint(PDWordFinder* finder, FixedPoint point, int16_t* inside,
                                     int16_t towardsStart) {
    if (!finder || !finder->Words() || finder->Words()->blocks.empty())
        return PDWordFinderFindPoint(finder, point, inside);
    int16_t unused;
    if (!inside) inside = &unused;
    *inside = 0;
    return FindInBlocks(*finder->Words(), point, inside, towardsStart != 0);
}

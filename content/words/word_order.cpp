/*
 * Puts words in reading order, or in plain rows or columns. Each word is measured in a frame
 * turned to the direction of the text, so one line sorter serves all directions. The Roman and the
 * vertical sort start again from the content order, set how each word is read, and number the
 * table last, because each word stores its index in it.
 */
#include "content/words/word_order.h"

#include <algorithm>
#include <cmath>

bool PDBottomsMeet(const FixedRect& first, const FixedRect& word) {
    // For a word from 100 to 112, a third is 4, so the first box must reach up to at least 104 and
    // begin at 108 or lower. Equal bottoms alone suffice, which admits a flat box from 100 to 102.
    const int64_t third = (int64_t(word.top) - word.bottom) / 3;
    return first.bottom == word.bottom ||
           (first.top - third >= word.bottom && word.top - third >= first.bottom);
}

bool PDMiddlesMeet(const FixedRect& first, const FixedRect& word) {
    // Boxes from 0 to 10 and from 4 to 14 meet, as 10 reaches the middle at 9. A box from 6 to 16
    // has its middle at 11 and fails.
    auto middle = [](const FixedRect& box) { return (int64_t(box.bottom) + box.top) / 2; };
    return word.top >= middle(first) && first.top >= middle(word);
}

// A rotated word must have an area, whose bottom edge gives the direction. If that edge has no
// length, `written` decides.
static PDLineFrame FrameOf(const PDWord& word) {
    static constexpr PDLineFrame upright;
    if (!word.Has(kWordRotated)) return upright.Turned(word.written);
    const FixedQuad& area = word.Areas().front();
    const double dx = FixedToDouble(area.bottomRight.h) - FixedToDouble(area.bottomLeft.h),
                 dy = FixedToDouble(area.bottomRight.v) - FixedToDouble(area.bottomLeft.v);
    const double length = std::hypot(dx, dy);
    return length > 0 ? PDLineFrame::Along(dx / length, dy / length) : upright.Turned(word.written);
}

std::vector<PDDirection> PDSplitByDirection(std::span<PDWord* const> words) {
    constexpr double kAlike = 0.9994; // the cosine of two degrees
    struct Sum {
        PDLineFrame first;
        double dx = 0, dy = 0;
    };
    std::vector<Sum> sums;
    std::vector<PDDirection> directions;
    for (PDWord* word : words) {
        const PDLineFrame frame = FrameOf(*word);
        // Compares with the first word of a group, not the average, so groups cannot drift: after
        // 0 and 1.5 degrees, 3 degrees opens a new one.
        const auto found = std::ranges::find_if(
            sums, [&](const Sum& sum) { return sum.first.dx * frame.dx + sum.first.dy * frame.dy > kAlike; });
        const auto at = size_t(found - sums.begin());
        if (at == sums.size()) {
            sums.push_back({frame});
            directions.emplace_back();
        }
        sums[at].dx += frame.dx * word->length;
        sums[at].dy += frame.dy * word->length;
        directions[at].words.push_back(word);
    }
    for (size_t i = 0; i < sums.size(); i++) {
        const double length = std::hypot(sums[i].dx, sums[i].dy);
        directions[i].frame = PDLineFrame::Along(sums[i].dx / length, sums[i].dy / length);
    }
    // The frames are set before this, while `sums` and `directions` still share their indexes.
    std::ranges::stable_sort(directions, {}, [](const PDDirection& each) {
        return std::pair(each.frame.turn, each.frame.isSlanted);
    });
    return directions;
}

static PDPlacedWords Sorted(std::span<PDWord* const> words, const PDLineFrame& frame, PDSameLine isSame) {
    PDPlacedWords placed;
    placed.reserve(words.size());
    for (PDWord* word : words) placed.emplace_back(word, frame);
    PDSortLines<PDPlacedWord>(placed, isSame);
    return placed;
}

static void SortAs(std::span<PDWord*> words, PDTurn turn) {
    const PDPlacedWords placed = Sorted(words, PDLineFrame().Turned(turn), PDMiddlesMeet);
    std::ranges::transform(placed, words.begin(), &PDPlacedWord::word);
}

void PDWordSortRows(std::span<PDWord*> words) { SortAs(words, kUpright); }
void PDWordSortColumns(std::span<PDWord*> words) { SortAs(words, kDownwards); }

void PDWordSortRoman(PDWordList& words) {
    words.blocks.clear();
    words.sorted.clear();
    for (PDWord* word : words.inContent) word->ReadAs(word->written);
    // Text that runs in another direction comes after the upright text.
    for (const PDDirection& direction : PDSplitByDirection(words.inContent)) {
        for (const PDPlacedWord& placed : Sorted(direction.words, direction.frame, PDBottomsMeet))
            words.sorted.push_back(placed.word);
    }
    words.NumberSorted();
}

void PDWordSortVertical(PDWordList& words) {
    words.blocks.clear();
    words.sorted = words.inContent;
    // Applies to words written in other directions too, so the whole page counts as vertical.
    for (PDWord* word : words.sorted) word->ReadAs(kDownwards);
    PDWordSortColumns(words.sorted);
    words.NumberSorted();
}

void PDWordSortReadingOrder(PDWordList& words, bool hasCompositeFont) {
    hasCompositeFont ? PDWordSortCJK(words) : PDWordSortRoman(words);
}

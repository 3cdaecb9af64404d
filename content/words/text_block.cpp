/*
 * Grows blocks of text word by word and decides what still belongs to them. Add compares each
 * further word with the one added last and updates the averages of gap and line spacing, which
 * IsContinuedBy then uses to test a candidate without changing the block. When Merge joins two
 * blocks it empties the second one, whose last word must not be looked at after that.
 */
#include "content/words/text_block.h"

#include <algorithm>
#include <cstdlib>

namespace {

int64_t Width(const FixedRect& box) { return int64_t(box.right) - box.left; }
int64_t Height(const FixedRect& box) { return int64_t(box.top) - box.bottom; }

int64_t WeightedMean(int64_t a, int64_t weightOfA, int64_t b, int64_t weightOfB) {
    return (a * weightOfA + b * weightOfB) / (weightOfA + weightOfB);
}

} // namespace

PDTextBlock::PDTextBlock(const PDPlacedWord& first)
    : words_{first}, box_(first.box), isVertical_(first.word->hasVerticalFont) {}

void PDTextBlock::Add(const PDPlacedWord& word, bool measuresGap) {
    const FixedRect last = words_.back().box, &box = word.box;
    // A word starts a new line if its middle is below the bottom of the last word. With an average
    // of 10 from two distances, a new distance of 13 gives (10 * 2 + 13) / 3 = 11.
    if (box.bottom + Height(box) / 2 < last.bottom)
        spacing_ = WeightedMean(spacing_, lines_++, int64_t(last.bottom) - box.top, 1);
    if (measuresGap && box.left + Width(box) / 2 > last.right)
        gap_ = WeightedMean(gap_, std::ssize(words_) - 1, int64_t(box.left) - last.right, 1);
    FixedRectUnion(&box_, &box_, &box);
    isVertical_ |= word.word->hasVerticalFont;
    words_.push_back(word);
}

bool PDTextBlock::HasFewWords() const { return words_.size() < 3; }

bool PDTextBlock::IsLargeGap(const FixedRect& word) const {
    const FixedRect& last = words_.back().box;
    if (word.left == last.left) return false;
    const int64_t gap =
        word.left > last.left ? int64_t(word.left) - last.right : int64_t(last.left) - word.right;
    // One or two words give at most one gap to average, so a gap or overlap narrower than the word
    // is accepted.
    if (HasFewWords() && std::abs(gap) < Width(word)) return false;
    const int64_t usual = std::max<int64_t>(gap_, 0), size = std::min(Width(word), Height(word));
    if (gap < 0) return -gap > usual / 2 && -gap > size / 4;
    // A space after the last word accounts for `size` of the gap. If the usual gap is 4 and `size`
    // is 10, a gap of 20 leaves 10 and passes, as 10 - 4 is not above 6, but 25 leaves 15 and is
    // large.
    const int64_t unexplained = gap - (words_.back().word->Has(kWordBeforeSpace) ? size : 0);
    return unexplained - usual > usual * 3 / 2 && unexplained > size / 4;
}

// Returns whether the vertical distance between `word` and the last word of the block is larger than usual.
// On the same line, words in different fonts can have different bottoms, so their middles are compared first.
bool PDTextBlock::IsLargeDistance(const FixedRect& word) const {
    const FixedRect& last = words_.back().box;
    if (PDMiddlesMeet(last, word)) return false;
    const int64_t distance =
        word.bottom < last.bottom ? int64_t(last.bottom) - word.top : int64_t(word.bottom) - last.top;
    if (HasFewWords() && std::abs(distance) < Height(word)) return false;
    const int64_t usual = std::max<int64_t>(spacing_, 0);
    // If 10 is usual, distances up to 25 pass, and so do overlaps up to 5.
    return (distance >= 0 ? distance - usual : usual - distance) > usual * 3 / 2;
}

bool PDTextBlock::IsContinuedBy(const FixedRect& word) const {
    return !IsLargeGap(word) && !IsLargeDistance(word);
}

// A word that sticks out on both sides of the block gives false.
bool PDTextBlock::SpansEdgeOf(const FixedRect& word) const {
    const auto spans = [this](Fixed x) { return box_.left <= x && x <= box_.right; };
    return spans(word.left) || spans(word.right);
}

bool PDTextBlock::EndsAbove(const FixedRect& word) const {
    const FixedRect& last = words_.back().box;
    return int64_t(last.bottom) - word.top > std::min(Height(last), Height(word)) * 2 / 3;
}

void PDTextBlock::Merge(PDTextBlock& other) {
    if (&other == this || IsEmpty() || other.IsEmpty() || isVertical_ != other.isVertical_) return;
    const int64_t across = std::max<int64_t>(gap_, 0) + kFixedOne,
                  down = std::max<int64_t>(spacing_, 0) + kFixedOne;
    if (other.box_.left > box_.right + across || other.box_.right < box_.left - across ||
        other.box_.bottom > box_.top + down || other.box_.top < box_.bottom - down)
        return;
    if (lines_ > 1 && other.lines_ > 1)
        spacing_ = WeightedMean(spacing_, lines_, other.spacing_, other.lines_);
    // These weights must be taken before the insertion below changes the number of words.
    const int64_t gaps = std::ssize(words_) - 1, otherGaps = std::ssize(other.words_) - 1;
    if (gaps > 0 && otherGaps > 0) gap_ = WeightedMean(gap_, gaps, other.gap_, otherGaps);
    lines_ += other.lines_;
    FixedRectUnion(&box_, &box_, &other.box_);
    words_.insert(words_.end(), other.words_.begin(), other.words_.end());
    other.words_.clear();
}

// Word processors write downwards with a font for horizontal text: they put each ideograph by itself below
// the one before, and turn Latin words on their side.
#include "content/words/word_order.h"

#include <cstdlib>

namespace {

// Upright, and alone on its line.
bool IsLoneIdeograph(const PDWord& word, const PDWord* before) {
    return word.written == kUpright && !word.Has(kWordRotated) &&
           word.Chars()[0].unicode >= kFirstIdeograph && word.Has(kWordEndsLine) &&
           (!before || before->Has(kWordEndsLine));
}

// Boxes of upright glyphs are higher than the step from one to the next, so theirs overlap.
bool IsRightBelow(const FixedRect& upper, const FixedRect& lower) {
    const int64_t width = int64_t(upper.right) - upper.left;
    return std::abs(int64_t(lower.left) + lower.right - upper.left - upper.right) < width / 2 &&
           lower.bottom < upper.bottom && int64_t(upper.bottom) - lower.top < width / 2;
}

} // namespace

void PDWordTurnStacked(PDWordList& words) {
    const std::span<PDWord*> all = words.inContent;
    std::vector<bool> isLone(all.size());
    for (size_t i = 0; i < all.size(); i++)
        isLone[i] = IsLoneIdeograph(*all[i], i > 0 ? all[i - 1] : nullptr);

    auto canStack = [&](size_t i) { return isLone[i] || all[i]->written == kDownwards; };
    for (size_t i = 1; i < all.size(); i++) {
        PDWord &upper = *all[i - 1], &lower = *all[i];
        if (!(isLone[i - 1] || isLone[i]) || !canStack(i - 1) || !canStack(i) ||
            !IsRightBelow(upper.box, lower.box))
            continue;
        upper.written = lower.written = kDownwards;
        upper.attributes &= ~(kWordEndsLine | kWordBeforeSpace);
    }
}

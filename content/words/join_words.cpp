// Joins the pieces of words that typesetting software has placed side by side, and the parts of hyphenated
// words.
#include "content/words/word_order.h"

#include <algorithm>

namespace {

constexpr int kLongestPiece = 64;

class Joiner {
public:
    explicit Joiner(PDWordList& words) : words_(words) {
        for (const PDWord* word : words.sorted) boxes_.push_back(PDTurnBox(word->box, word->turn));
    }

    void Run() {
        for (size_t i = words_.sorted.size(); i-- > 1;) {
            if (words_.sorted[i]->turn != words_.sorted[i - 1]->turn || IsFixed(i - 1) || IsFixed(i))
                continue;
            if (IsBrokenHere(i - 1))
                Join(i - 1, i, true);
            else if (IsPiece(i - 1, i))
                Join(i - 1, i, false);
        }
        std::erase_if(words_.sorted, [](const PDWord* word) { return word->isJoined; });
        std::erase_if(words_.inContent, [](const PDWord* word) { return word->isJoined; });
        for (size_t i = 0; i < words_.inContent.size(); i++) words_.inContent[i]->contentIndex = int32_t(i);
        words_.NumberSorted();
    }

private:
    bool IsFixed(size_t i) const { return words_.sorted[i]->Has(kWordRotated); }
    bool OnOneLine(size_t i, size_t other) const { return PDBottomsMeet(boxes_[i], boxes_[other]); }
    int64_t GapBefore(size_t i) const { return int64_t(boxes_[i].left) - boxes_[i - 1].right; }

    // Returns whether a word ends with a hyphen and continues on the next line. Returns false if its line has
    // a wide gap, because the next line may then begin with a word of another column.
    bool IsBrokenHere(size_t i) const {
        const PDWord& word = *words_.sorted[i];
        if (word.length < 2 || !(word.Chars().back().type & kTypeLineHyphen)) return false;
        if (OnOneLine(i, i + 1) || i == 0 || !OnOneLine(i, i - 1)) return false;
        // The gap before the last word is taken as the usual gap of the line. But there may be no gap after a
        // quotation mark, so at least a third of the word's height is assumed.
        const int64_t usual = std::max<int64_t>(GapBefore(i), (boxes_[i].top - boxes_[i].bottom) / 3);
        // The number of steps is limited, because a line can have thousands of words.
        for (size_t at = i - 1, steps = 0; at > 0 && OnOneLine(at, at - 1) && steps < 200; at--, steps++) {
            if (GapBefore(at) >= 3 * usual) return false;
        }
        return true;
    }

    // Returns whether `second` follows `first` in the content, with a space between them.
    static bool AreSpaced(const PDWord& first, const PDWord& second) {
        return second.previousEnd == first.endOffset && second.offset > first.endOffset;
    }

    // Returns whether two words are pieces of one word, because there is hardly a gap between them. If the
    // content has a space character between them, the gap must be much smaller still, because a real space
    // can be very narrow.
    bool IsPiece(size_t i, size_t next) const {
        const PDWord &first = *words_.sorted[i], &second = *words_.sorted[next];
        const int64_t height = int64_t(boxes_[i].top) - boxes_[i].bottom;
        return first.length <= kLongestPiece && second.length <= kLongestPiece && !first.Has(kWordClosed) &&
               std::abs(int64_t(boxes_[i].bottom) - boxes_[next].bottom) <= kFixedOne &&
               std::abs(GapBefore(next)) <= height / (AreSpaced(first, second) ? 32 : 8);
    }

    // Joins two words into the one that comes later in the content.
    void Join(size_t firstAt, size_t secondAt, bool isBroken) {
        PDWord &first = *words_.sorted[firstAt], &second = *words_.sorted[secondAt];
        if (first.length + second.length > 255) return;
        const bool firstStays = first.contentIndex > second.contentIndex;
        PDWord &rest = firstStays ? first : second, &gone = firstStays ? second : first;

        PDWord joined = rest;
        joined.offset = first.offset;
        joined.endOffset = second.endOffset;
        joined.previousEnd = first.previousEnd;
        joined.style = first.style;
        joined.firstChar = Append(words_.chars, first.Chars(), second.Chars());
        joined.length = uint8_t(first.length + second.length);
        joined.delta = int8_t(std::clamp(first.delta + second.delta, -128, 127));
        joined.attributes = first.attributes | second.attributes;
        for (const uint16_t ending : {kWordClosed, kWordBeforeSpace, kWordEndsLine}) {
            if (!second.Has(ending)) joined.attributes &= ~ending;
        }
        if (isBroken) joined.attributes |= kWordBroken | kWordEndsLine;
        JoinOffsets(joined, first, second);
        JoinStyles(joined, first, second);
        JoinAreas(joined, first, second, isBroken);
        joined.AddCharacterAttributes();
        rest = joined;
        gone.isJoined = true;
        // Run goes through the words from the last to the first. Put the joined word at `firstAt`, so that
        // Run can also join it with the word before it.
        words_.sorted[firstAt] = &rest;
        words_.sorted[secondAt] = &gone;
        boxes_[firstAt] = PDTurnBox(rest.box, rest.turn);
    }

    template <class T, class U> static int32_t Append(PDWordStore<T>& store, U first, U second) {
        PDWordStore<T> both(first.begin(), first.end());
        both.insert(both.end(), second.begin(), second.end());
        store.insert(store.end(), both.begin(), both.end());
        return int32_t(store.size() - both.size());
    }

    void JoinOffsets(PDWord& joined, const PDWord& first, const PDWord& second) {
        PDWordStore<PDWordJoint> joints;
        auto add = [&](const PDWord& word, int32_t by) {
            for (int32_t i = 0; i < word.jointCount; i++) {
                const PDWordJoint& joint = words_.joints[size_t(word.firstJoint + i)];
                joints.push_back({joint.firstChar + by, joint.offset});
            }
        };
        add(first, 0);
        joints.push_back({first.length, second.offset});
        add(second, first.length);
        joined.firstJoint = int32_t(words_.joints.size());
        joined.jointCount = int32_t(joints.size());
        words_.joints.insert(words_.joints.end(), joints.begin(), joints.end());
    }

    void JoinStyles(PDWord& joined, const PDWord& first, const PDWord& second) {
        joined.changes = nullptr;
        PDStyle* last = nullptr;
        auto add = [&](const PDStyle& style, int32_t by) {
            if ((last ? last->style : joined.style) == style.style) return;
            words_.changes.push_back({nullptr, style.style, style.firstCharacter + by, words_.finder});
            (last ? last->next : joined.changes) = &words_.changes.back();
            last = &words_.changes.back();
        };
        for (const PDStyle* style = first.changes; style; style = style->next) add(*style, 0);
        add({nullptr, second.style, 0, nullptr}, first.length);
        for (const PDStyle* style = second.changes; style; style = style->next) add(*style, first.length);
    }

    // Joins the areas of two words. Areas on the same line become one.
    void JoinAreas(PDWord& joined, const PDWord& first, const PDWord& second, bool isBroken) {
        PDWordStore<FixedQuad> areas(first.Areas().begin(), first.Areas().end());
        auto next = second.Areas().begin();
        if (!isBroken) {
            const PDLineFrame frame = PDLineFrame().Turned(first.turn);
            FixedRect box = frame.BoxOf(areas.back());
            const FixedRect other = frame.BoxOf(*next++);
            FixedRectUnion(&box, &box, &other);
            areas.back() = frame.ToPage(FixedToDouble(box.left), FixedToDouble(box.right),
                                        FixedToDouble(box.bottom), FixedToDouble(box.top));
        }
        areas.insert(areas.end(), next, second.Areas().end());
        joined.firstArea = int32_t(words_.areas.size());
        joined.areaCount = int32_t(areas.size());
        words_.areas.insert(words_.areas.end(), areas.begin(), areas.end());
        FixedQuadToEnclosingRect(&areas.front(), &joined.box);
    }

    PDWordList& words_;
    std::vector<FixedRect> boxes_; // boxes of the sorted words, turned for reading
};

} // namespace

void PDWordJoinFragments(PDWordList& words) { Joiner(words).Run(); }

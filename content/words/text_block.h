// A block of text: words that stand together and run in one direction, such as a column or a paragraph.
//
// A block learns the usual gap between its words and the usual distance between its lines while it grows.
// These two averages decide whether a further word belongs to it, and whether two blocks are one.
// Internal to content/words.
#pragma once

#include "content/words/word_order.h"

class PDTextBlock {
public:
    explicit PDTextBlock(const PDPlacedWord& first);

    // Words are added line by line. The gap before the word is measured only on request.
    void Add(const PDPlacedWord& word, bool measuresGap);

    // Whether the word follows the last one at about the distances that are usual in this block.
    bool IsContinuedBy(const FixedRect& word) const;
    // Whether the left or the right edge of the word lies between those of the block.
    bool SpansEdgeOf(const FixedRect& word) const;
    // Whether the word is further below the last one than the lines of a paragraph are.
    bool EndsAbove(const FixedRect& word) const;

    // Takes the words of a block of the same direction that is no further away than this one's words are from
    // each other. That block is empty then.
    void Merge(PDTextBlock& other);

    // One word in a font for vertical writing makes the block vertical.
    bool IsVertical() const { return isVertical_; }
    bool IsEmpty() const { return words_.empty(); }
    const FixedRect& Box() const { return box_; }
    PDPlacedWords& Words() { return words_; }

    // The averages, which are negative where boxes overlap.
    int64_t Gap() const { return gap_; }
    int64_t Spacing() const { return spacing_; }

private:
    bool IsLargeGap(const FixedRect& word) const;
    bool IsLargeDistance(const FixedRect& word) const;
    bool HasFewWords() const;

    PDPlacedWords words_;
    FixedRect box_;
    bool isVertical_;
    int64_t gap_ = 0, spacing_ = 0;
    int64_t lines_ = 0; // between which the spacing was measured
};

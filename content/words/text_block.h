// A block of text, such as a column or a paragraph, whose words run in one direction.
//
// The average gap between its words and the average distance between its lines decide whether another word
// belongs to the block, and whether two blocks can be merged.
// Internal to content/words.
#pragma once

#include "content/words/word_order.h"

class PDTextBlock {
public:
    explicit PDTextBlock(const PDPlacedWord& first);

    // Adds a word. Words must be added line by line. If `measuresGap` is true, the gap before the word
    // changes the average gap.
    void Add(const PDPlacedWord& word, bool measuresGap);

    // Returns whether the distance between the last word of the block and `word` is usual for this block,
    // both across and down.
    bool IsContinuedBy(const FixedRect& word) const;
    // Returns whether the left or the right edge of `word` is between the two edges of the block.
    bool SpansEdgeOf(const FixedRect& word) const;
    // Returns whether `word` is too far below the last word of the block to belong to the same paragraph.
    bool EndsAbove(const FixedRect& word) const;

    // Moves all words of `other` to this block, if both have the same direction and are near enough.
    void Merge(PDTextBlock& other);

    // Returns whether a word of the block has a font for vertical writing.
    bool IsVertical() const { return isVertical_; }
    bool IsEmpty() const { return words_.empty(); }
    const FixedRect& Box() const { return box_; }
    PDPlacedWords& Words() { return words_; }

    // Gap returns the average distance between neighboring words, and Spacing that between neighboring lines.
    // The results are negative if the boxes overlap.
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
    int64_t lines_ = 0; // the number of distances in the average spacing_
};

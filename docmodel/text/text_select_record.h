// The record behind PDTextSelect, and what selecting and searching share.
// Internal to docmodel.
#pragma once

#include "docmodel/text/text_select.h"
#include "docmodel/words/held_words.h"
#include "support/memory.h"

#include <span>
#include <vector>

// A reference to a page that stays valid when pages are renumbered.
class PDPageMark {
public:
    PDPageMark(PDDoc* doc, int32_t number);

    PDDoc* Doc() const { return doc_; }
    int32_t Number() const; // -1: the document doesn't have it
    bool IsSamePage(const PDPageMark& other) const;

private:
    PDDoc* doc_;
    LumObj dict_;
    int32_t number_; // initially; all that is known about a page that can't be read
};

using PDWordRanges = std::vector<PDTextSelectRange>;

struct PDTextSelect : RTAllocated {
    PDPageMark page;
    PDWordRanges ranges;
    uint32_t flags = kPDTextSelectInitialFlags;
    FixedRect bounds = emptyFixedRect; // empty: not known yet
    bool isVertical = false;
    PDTextSelect* next = nullptr;
};

PDTextSelect* PDTextSelectNewForPage(const PDPageMark& page, PDWordRanges ranges); // null without ranges

// The fewest ranges for words with these numbers, which may come in any order and more than once.
PDWordRanges PDRangesOfWords(std::vector<int32_t> words);

// Those of a table's words that a range covers, even if only some of their characters.
std::span<PDWord* const> PDWordsOfRange(std::span<PDWord* const> words, const PDTextSelectRange& range);

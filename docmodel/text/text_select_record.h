// The record behind PDTextSelect, and functions for selecting and searching.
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
    int32_t Number() const; // -1 if the document does not have the page
    bool IsSamePage(const PDPageMark& other) const;

private:
    PDDoc* doc_;
    LumObj dict_;
    // The number that the page had when this PDPageMark was made. A page that can't be read has no
    // dictionary, so it is recognized only by this number.
    int32_t number_;
};

using PDWordRanges = std::vector<PDTextSelectRange>;

struct PDTextSelect : RTAllocated {
    PDPageMark page;
    PDWordRanges ranges;
    uint32_t flags = kPDTextSelectInitialFlags;
    FixedRect bounds = emptyFixedRect; // empty if not known yet
    bool isVertical = false;
    PDTextSelect* next = nullptr;
};

// Returns a copy of `selection` and of the selections on other pages that are linked to it. Use the copies
// while a client's procedure is called, because this procedure can destroy or change the selection.
std::vector<PDTextSelect> PDCopyOfSelection(const PDTextSelect* selection);

PDTextSelect* PDTextSelectNewForPage(const PDPageMark& page, PDWordRanges ranges); // null for no ranges

// Returns as few ranges as possible for `words`, the indexes of words. They may be in any order, and may
// occur several times.
PDWordRanges PDRangesOfWords(std::vector<int32_t> words);

// Returns the part of `words` that `range` covers, including partly selected words.
std::span<PDWord* const> PDWordsOfRange(std::span<PDWord* const> words, const PDTextSelectRange& range);

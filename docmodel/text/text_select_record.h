// The record behind PDTextSelect, and functions that selecting and searching share.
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
    // The number that the page had when this PDPageMark was made. If the page can't be read, nothing else is
    // known about it.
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

PDTextSelect* PDTextSelectNewForPage(const PDPageMark& page, PDWordRanges ranges); // null for no ranges

// Returns as few ranges as possible for the words with these numbers, which may be in any order and occur
// several times.
PDWordRanges PDRangesOfWords(std::vector<int32_t> words);

// Returns the part of the table `words` that `range` covers, including words of which only some characters
// are selected.
std::span<PDWord* const> PDWordsOfRange(std::span<PDWord* const> words, const PDTextSelectRange& range);

// The highlight of words on the current page of a page view.
//
// Every word has fixed shapes, and the highlight of some words is the union of theirs, each pixel inverted
// once. So drawing it a second time erases it, and a change is drawn by inverting only what differs.
// Internal to viewer/tools.
#pragma once

#include "docmodel/words/held_words.h"
#include "viewer/view/region.h"

#include <optional>
#include <vector>

struct PDTextSelect;

namespace viewer {

// Words by their places in the finder's sorted table, which is the reading order.
struct WordRange {
    int32_t start = 0, end = 0; // `end` is behind the last one

    bool IsEmpty() const { return start >= end; }
    friend bool operator==(const WordRange&, const WordRange&) = default;
};
using WordRuns = std::vector<WordRange>;

// How to treat a view with pending drawing, which would overwrite the inversion.
enum class HighlightMode {
    Invert,
    InvertInViewColor, // all others use the color of selections
    InvertAndInvalidateIfPending,
    InvertOrInvalidateIfPending,
    Invalidate,
};

// The words of the page that is current when it is made; none when they can't be obtained. It must be
// current again for the functions that take device space or draw.
class UIPageTextState {
public:
    explicit UIPageTextState(UIPageView* pageView);

    int32_t Page() const { return page_; }
    int32_t Count() const { return words_ ? words_->Count() : 0; }

    // The selected words of this page in as few runs as possible. The selection is that of this page alone.
    WordRuns UITextSelectGetPageRuns(PDTextSelect* selection) const;

    // The word under a point, or the empty range where the point lies between words.
    WordRange UIPageTextStateHitWord(int16_t x, int16_t y, bool beginsDrag) const;
    bool UITextRangeHitTest(const WordRuns& runs, int16_t x, int16_t y) const;

    // Inverts the highlight of `runs`, except where that of `kept` lies.
    void UITextInvertRuns(const WordRuns& runs, HighlightMode mode, WordRange kept = {}) const;
    // Turns the highlight of one range into that of another.
    void Change(WordRange from, WordRange to, HighlightMode mode) const;

private:
    UIPageView* view_;
    int32_t page_;
    std::optional<PDHeldWords> words_;
};

// UIPageViewHighlightText in the color of selections, whatever color a plug-in has left the view in.
void InvertSelection(UIPageView* pageView, PDTextSelect* selection);

// What may be drawn now, in device space: the update during a drawing, else what is visible.
UIRect DrawableRect(UIPageView* pageView);

// Where a selection may show: on the page, but not on the annotations that lie over it.
RegionPtr HighlightArea(UIPageView* pageView);

} // namespace viewer

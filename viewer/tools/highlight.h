// The highlight of words on the current page of a page view.
//
// Every word has fixed shapes on the page. The highlight of several words is the union of their shapes, and
// is drawn by inverting each pixel in it once. So drawing a highlight a second time erases it, and a
// highlight is changed by inverting only the pixels that differ.
// Internal to viewer/tools.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "docmodel/words/held_words.h"
#include "viewer/base/system.h"
#include "viewer/view/region.h"

#include <optional>
#include <vector>

struct PDTextSelect;

namespace viewer {

// A range of words, given by their indexes in the word finder's sorted table, which is in reading order.
struct WordRange {
    int32_t start = 0, end = 0; // `end` is the index behind the last word

    bool IsEmpty() const { return start >= end; }
    friend bool operator==(const WordRange&, const WordRange&) = default;
};
using WordRuns = std::vector<WordRange>;

// The ways to draw a highlight: by inverting its pixels, or by having its area redrawn. If a part of the view
// still has to be drawn, that drawing overwrites the inverted pixels there. So the modes with "IfPending"
// have the area redrawn in this case.
enum class HighlightMode {
    Invert,
    InvertAndInvalidateIfPending, // inverts, and has the area redrawn if the view has invalid parts
    InvertOrInvalidateIfPending,  // has the area redrawn if the view has invalid parts, otherwise inverts
    Invalidate,                   // has the area redrawn
};

// The words of the page that is current when the object is created, or none if they can't be read. Functions
// that draw or take device coordinates must be called while that page is the current one.
class UIPageTextState {
public:
    // Highlights are drawn in `color`.
    explicit UIPageTextState(UIPageView* pageView, const PDColorSpec& color = *UISysGetColor(kColorBlack));

    int32_t Page() const { return page_; }
    int32_t Count() const { return words_ ? words_->Count() : 0; }

    // Returns the selected words of this page in as few ranges as possible. `selection` must contain only the
    // part of the selection that is on this page.
    WordRuns UITextSelectGetPageRuns(PDTextSelect* selection) const;

    // Returns the word at a point, or an empty range at that position if the point is between words.
    WordRange UIPageTextStateHitWord(int16_t x, int16_t y, bool beginsDrag) const;
    bool UITextRangeHitTest(const WordRuns& runs, int16_t x, int16_t y) const;

    // Inverts the pixels of the highlight of `runs`, except those that also belong to the highlight of
    // `kept`. Some modes have the area redrawn instead.
    void UITextInvertRuns(const WordRuns& runs, HighlightMode mode, WordRange kept = {}) const;
    // Changes the highlight on the screen from the words in `from` to the words in `to`.
    void Change(WordRange from, WordRange to, HighlightMode mode) const;

private:
    UIPageView* view_;
    PDColorSpec color_;
    int32_t page_;
    std::optional<PDHeldWords> words_;
};

// Returns the color that was set with UIPageViewSetColor.
PDColorSpec ViewColor(UIPageView* pageView);

// Shows the highlight of `selection`, or hides it if it is shown, by inverting its pixels. Always uses
// kColorBlack, even if a plug-in has set another color for the page view.
void InvertSelection(UIPageView* pageView, PDTextSelect* selection);

// Returns the area in which drawing has an effect now, in device space. This is the part that is being
// updated or, at other times, the visible part.
UIRect DrawableRect(UIPageView* pageView);

// Returns the area in which a selection is visible: the page, without the annotations that cover its text.
RegionPtr HighlightArea(UIPageView* pageView);

} // namespace viewer

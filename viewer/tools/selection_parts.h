// Builds a text selection page by page.
// Internal to viewer/tools.
#pragma once

#include "docmodel/text/text_select.h"
#include "viewer/tools/highlight.h"

namespace viewer {

inline constexpr WordRange kWholePage = {0, kToEndOfPage};

// Selects the words of `range` on a page. Returns null if there are none, or after an error.
PDTextSelectPtr UITextSelectCreateForPage(PDDoc* doc, int32_t page, WordRange range);

// Adds `part` to `selection`. Either of them may be null.
void Chain(PDTextSelectPtr& selection, PDTextSelectPtr part);

// Makes `selection` the selection of the document, unless it is null.
void SetTextSelection(UIDoc* doc, PDTextSelectPtr selection, bool highlight);

} // namespace viewer

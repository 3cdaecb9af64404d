// Builds a text selection page by page.
// Internal to viewer/tools.
#pragma once

#include "docmodel/text/text_select.h"
#include "viewer/tools/highlight.h"

namespace viewer {

inline constexpr WordRange kWholePage = {0, kToEndOfPage};

// Null when the range has no words, and after an error.
PDTextSelectPtr UITextSelectCreateForPage(PDDoc* doc, int32_t page, WordRange range);

// Either may be null.
void Chain(PDTextSelectPtr& selection, PDTextSelectPtr part);

// Makes it the document's selection, unless it is null.
void SetTextSelection(UIDoc* doc, PDTextSelectPtr selection, bool highlight);

} // namespace viewer

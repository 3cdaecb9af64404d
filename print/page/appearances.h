// The annotations of a page that are printed.
// Internal to print.
#pragma once

#include "docmodel/navigation/annotations.h"

#include <functional>

namespace print {

struct PrintedAppearance {
    FixedRect rect;            // the rectangle of the annotation on the page
    DoubleMatrix matrix;       // maps the appearance to its place on the page
    PDContentMachine* machine; // has compiled the appearance
};

// Calls `procedure` for each annotation to be printed. Damaged annotations are skipped, and reported through
// `ofPage`, the interpreter of the page's contents.
void ForEachPrintedAppearance(PDPage* page, PDContentMachine* ofPage,
                              const std::function<void(const PrintedAppearance&)>& procedure);

} // namespace print

// The annotations of a page that are printed.
// Internal to print.
#pragma once

#include "docmodel/navigation/annotations.h"

#include <functional>

namespace print {

struct PrintedAppearance {
    FixedRect rect; // of the annotation
    DoubleMatrix matrix;
    PDContentMachine* machine; // has compiled it
};

// Calls the procedure for each. Problems go where those of the page's machine go, and what can't be used is
// left out.
void ForEachPrintedAppearance(PDPage* page, PDContentMachine* ofPage,
                              const std::function<void(const PrintedAppearance&)>& procedure);

} // namespace print

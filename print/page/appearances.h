// The annotations of a page that are printed.
// Internal to print.
#pragma once

#include "docmodel/navigation/annotations.h"

#include <functional>

namespace print {

// Calls the procedure for each, with a machine that has compiled its appearance. Problems go where those
// of the page's machine go.
void ForEachPrintedAppearance(PDPage* page, const PDContentMachine* ofPage,
                              const std::function<void(PDAnnot, PDContentMachine*)>& procedure);

} // namespace print

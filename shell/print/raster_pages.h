// Pages as pixels: for printers without PostScript, and for a page inside another program's page.
// Internal to shell.
#pragma once

#include "platform/windows/types.h"
#include "support/fixed.h"

struct PDDoc;
struct PDPage;
struct UIDocPrintParams;

namespace shell {

struct PrintJobShared;

// From user space to the pixels of a printer's space. A page that does not fit upright is turned if the
// paper lies the other way; it is centered, and may be reduced but is never enlarged.
FixedMatrix PrintPageLayout(HPS space, PDPage* page, bool shrinkToFit);

// Draws a page with the annotations that are to be printed; without a job, for the screen. False when the
// graphics library failed.
bool PrintPageRaster(PDPage* page, HPS space, const FixedMatrix& matrix, PrintJobShared* job);

// Draws the first page of an embedded request into the metafile that it names.
bool PrintToMetafile(PDDoc* doc, const UIDocPrintParams& params);

} // namespace shell

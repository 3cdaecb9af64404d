// Draws pages as pixels, for printers without PostScript and for embedding in documents of other programs.
// Internal to shell.
#pragma once

#include "platform/windows/types.h"
#include "support/fixed.h"

struct PDDoc;
struct PDPage;
struct UIDocPrintParams;

namespace shell {

struct PrintJobShared;

// Returns the matrix that converts the user space of a page to the pixels of a printer's presentation space.
// The page is centered on the paper. If it is larger than the paper, and only one of the two is upright, the
// page is turned by 90 degrees. If it is then still too large and `shrinkToFit` is true, it is reduced.
FixedMatrix PrintPageLayout(HPS space, PDPage* page, bool shrinkToFit);

// Draws a page with those annotations that are meant to be printed. `job` is null if the page is drawn into a
// metafile. Returns false if the graphics library has failed.
bool PrintPageRaster(PDPage* page, HPS space, const FixedMatrix& matrix, PrintJobShared* job);

// Draws the page `params.firstPage` into the metafile named in the UILPrintRecord of `params`. Returns false
// if this fails.
bool PrintToMetafile(PDDoc* doc, const UIDocPrintParams& params);

} // namespace shell

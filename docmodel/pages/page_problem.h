// Problems of pages: why one is unexpectedly empty, and what the user is told.
#pragma once

#include "docmodel/docmodel_api.h"

// For a page that was handed out empty because it can't be read: kErrorPageSize, or kContentStreamFailed
// for any damage. 0 for other pages, also for those whose error came out of a drawing.
VELX_API RTErrorCode PDPageGetReadError(PDPage* page);

// Notes a problem of a page, as its contents do. The user is told of each kind once.
VELX_API void PDPageReport(PDPage* page, RTErrorCode code, const char* text = nullptr);

// Has problems that the user knows from the screen reported again, when the pages are run for paper.
VELX_API void PDDocReportAgain(PDDoc* doc);

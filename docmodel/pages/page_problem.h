// The problems of pages that are reported to the user.
#pragma once

#include "docmodel/docmodel_api.h"

// Returns why a page could not be read, so that it appears empty: kErrorPageSize, or kContentStreamFailed if
// its data is damaged. Returns 0 for all other pages, including those that were read but not drawn correctly.
VELX_API RTErrorCode PDPageGetReadError(PDPage* page);

// Adds a problem of the page to the list that PDDocGetNthError returns. Most kinds of problems are added only
// once for each document, and some once for each page. `text`, which may be null, says what the problem is
// about.
VELX_API void PDPageReport(PDPage* page, RTErrorCode code, const char* text = nullptr);

// Lets PDPageReport add problems again that it has added before. Printing calls this: the user must be told
// what is wrong with the printed pages, even if the same problems were found when the pages were displayed.
VELX_API void PDDocReportAgain(PDDoc* doc);

// The problems of pages that are reported to the user.
#pragma once

#include "docmodel/docmodel_api.h"

// Returns why a page could not be read and appears empty: kErrorPageSize, or kContentStreamFailed if its data
// is damaged. Returns 0 for pages that were read, even if drawing them failed.
VELX_API RTErrorCode PDPageGetReadError(PDPage* page);

// Adds a problem of the page to the document's list (PDDocGetNthError). Most kinds are added only once for
// each document, some once for each page. `text`, which may be null, says what the problem is about.
VELX_API void PDPageReport(PDPage* page, RTErrorCode code, const char* text = nullptr);

// Forgets which problems PDPageReport has added to the list, so that it adds them again if they occur again.
// Printing calls this to tell the user what is wrong with the printed pages.
VELX_API void PDDocReportAgain(PDDoc* doc);

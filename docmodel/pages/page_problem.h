// Why a page is unexpectedly empty.
#pragma once

#include "docmodel/docmodel_api.h"

// For a page that was handed out empty because it can't be read: kErrorPageSize, or kContentStreamFailed
// for any damage. 0 for other pages, also for those whose error came out of a drawing.
VELX_API RTErrorCode PDPageGetReadError(PDPage* page);

// The font table of an open document. Graphics states and words refer to a font by its index in this table.
#pragma once

#include "content/content_api.h"

VELX_API PDDocFonts* PDDocFontUsageNew(PDDoc* doc, LumDoc* lumDoc);
VELX_API void PDDocFontUsageDestroy(PDDocFonts* fonts); // null is ignored

// Marks the decoded resources of the document as outdated (see PDRsrcCacheMarkStale). Call this when contents
// or resources of the document have changed.
void PDDocContentsDidChange(PDDocFonts* fonts);

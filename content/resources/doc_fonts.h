// The fonts of an open document, in the order in which its contents first named them. A font's
// index in this table is what graphics states and words know it by.
#pragma once

#include "content/content_api.h"

VELX_API PDDocFonts* PDDocFontUsageNew(PDDoc* doc, LumDoc* lumDoc);
VELX_API void PDDocFontUsageDestroy(PDDocFonts* fonts); // null is ignored

// To be called when contents or resources of the document have changed.
void PDDocContentsDidChange(PDDocFonts* fonts);

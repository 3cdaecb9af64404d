// Thumbnails: the small pictures of pages that some files contain.
//
// One is decoded when it is first acquired, and kept for a while after its release.
#pragma once

#include "docmodel/docmodel_api.h"

struct DRWPort;
struct PDThumb;

inline constexpr RTErrorCode kErrorBadThumb = 0x20030008; // the document then offers no more of them

// Null: the page has none. To be released; a thumbnail that is held keeps its document open.
VELX_API PDThumb* PDDocAcquireThumb(PDDoc* doc, int32_t pageIndex);
VELX_API PDThumb* PDPageAcquireThumb(PDPage* page);
VELX_API void PDThumbRelease(PDThumb* thumb);                                 // null is ignored
VELX_API void PDDocReadAheadThumbs(PDDoc* doc, int32_t first, int32_t count); // of an arriving file

VELX_API void PDThumbGetSize(PDThumb* thumb, int16_t* width, int16_t* height);
// One pixel on one unit of the port's space, the first row at its origin.
VELX_API void PDThumbDraw(PDThumb* thumb, DRWPort* port);

// 256 colors of three bytes for displays with a palette.
VELX_API void PDThumbGetPreferredColorTable(uint8_t* table);

// Thumbnails: the small pictures of pages that some files contain.
//
// A thumbnail is decoded when it is first acquired, and kept for a while after its release.
#pragma once

#include "docmodel/docmodel_api.h"

struct DRWPort;
struct PDThumb;

// The error for a damaged thumbnail. After this error, all thumbnails of the document count as missing.
inline constexpr RTErrorCode kErrorBadThumb = 0x20030008;

// These functions return the thumbnail of a page, or null. The caller must release it. A thumbnail keeps its
// document open.
VELX_API PDThumb* PDDocAcquireThumb(PDDoc* doc, int32_t pageIndex);
VELX_API PDThumb* PDPageAcquireThumb(PDPage* page);
VELX_API void PDThumbRelease(PDThumb* thumb); // null is ignored
// Requests the thumbnails of `count` pages from `first` on, if the document is loaded page by page
// (PDDocUseQuorvane).
VELX_API void PDDocReadAheadThumbs(PDDoc* doc, int32_t first, int32_t count);

VELX_API void PDThumbGetSize(PDThumb* thumb, int16_t* width, int16_t* height);
// Draws the thumbnail onto `port`. Each pixel of the thumbnail covers one unit of the port's user space. The
// first row begins at the origin.
VELX_API void PDThumbDraw(PDThumb* thumb, DRWPort* port);

// Writes a palette for displays with 256 colors to `table`, with three bytes for each color: red, green and
// blue.
VELX_API void PDThumbGetPreferredColorTable(uint8_t* table);

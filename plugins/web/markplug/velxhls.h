// The table "VelxHLS", by which other plug-ins control the highlights of documents.
//
// A list has hits on pages. Both are identified by their indices, in the order in which they were added. A
// document with highlights has its own copy of a list, and a current position in it.
#pragma once

#include "viewer/base/types.h"

struct VelxHLSList;

inline constexpr int32_t kVelxHLSVersion = 0x10001;

// The unit of the positions and lengths of hits.
enum VelxHLSUnits : uint8_t { kHLSWords, kHLSCharacters };

// Whether the user moves through the hits page by page or hit by hit. kHLSModeNoHighlight is like
// kHLSModePage, but highlights nothing.
enum VelxHLSMode : uint8_t { kHLSModePage, kHLSModeHit, kHLSModeNoHighlight };

// A move in the list of hits. kHLSNextDoc and kHLSPreviousDoc only notify the client, which can show another
// document.
enum VelxHLSMove : uint8_t { kHLSNext, kHLSNextDoc, kHLSPrevious, kHLSPreviousDoc, kHLSFirst, kHLSLast };

using VelxHLSNotifyProc = void (*)(UIDoc* doc, VelxHLSList* list, VelxHLSMove move, RTWord clientValue);
// Called before the document's list of hits is deleted.
using VelxHLSClearProc = void (*)(UIDoc* doc, VelxHLSList* list, RTWord clientValue);

// --- Lists -------------------------------------------------------------------------

VelxHLSList* VelxHLSNewList(RTWord clientValue); // null if there is not enough memory
VelxHLSList* VelxHLSCopyList(const VelxHLSList* list);
void VelxHLSDestroyList(VelxHLSList* list);

RTWord VelxHLSGetClientValue(const VelxHLSList* list);
void VelxHLSSetClientValue(VelxHLSList* list, RTWord value);
int32_t VelxHLSGetCount(const VelxHLSList* list); // number of hits
int32_t VelxHLSGetPageCount(const VelxHLSList* list);

// Adds a hit to the list, unless the page already has one at this position.
RTBool VelxHLSAddEntry(VelxHLSList* list, int32_t pageNum, int16_t position, int16_t length);
RTBool VelxHLSGetEntry(const VelxHLSList* list, int32_t pageIndex, int32_t hitIndex, int32_t* pageNum,
                       int16_t* position, int16_t* length);
RTBool VelxHLSFindPage(const VelxHLSList* list, int32_t pageNum, int32_t* pageIndex);

// --- Documents ---------------------------------------------------------------------

// Highlights the hits in `list`, of which the document gets a copy, and goes to the first page with hits. If
// `show` is true, also scrolls to the hits on this page. `notify`, `clear` and `color` may be null.
RTBool VelxHLSSetDocHighlights(UIDoc* doc, const VelxHLSList* list, VelxHLSUnits units,
                               VelxHLSNotifyProc notify, VelxHLSClearProc clear, RTBool show,
                               const PDColorSpec* color);
// Removes the document's highlights. Does nothing unless `list` is the list that VelxHLSGetDocList returns
// for this document.
void VelxHLSRemoveDocHighlights(UIDoc* doc, const VelxHLSList* list);
VelxHLSList* VelxHLSGetDocList(UIDoc* doc);

VelxHLSMode VelxHLSGetMode(UIDoc* doc);
void VelxHLSSetMode(UIDoc* doc, VelxHLSMode mode);
void VelxHLSGetColor(UIDoc* doc, PDColorSpec* color);
void VelxHLSSetColor(UIDoc* doc, const PDColorSpec* color);

RTBool VelxHLSGetPosition(UIDoc* doc, int32_t* pageIndex, int32_t* hitIndex);
RTBool VelxHLSSetPosition(UIDoc* doc, int32_t pageIndex, int32_t hitIndex, RTBool show);
void VelxHLSGoTo(UIDoc* doc, VelxHLSMove move);

// If the toolbar has the buttons for the previous and the next highlight, removes them, even if `show` is
// true. Otherwise adds them if `show` is true and the toolbar has room. The new buttons are behind `anchor`,
// or at the end if `anchor` is null.
void VelxHLSShowButtons(RTBool show, UIToolButton* anchor);

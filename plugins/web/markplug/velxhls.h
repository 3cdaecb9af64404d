// The table "VelxHLS", through which other plug-ins drive the highlights of documents.
//
// A list has hits on pages. Pages and hits keep the order in which they were added, and are known by
// their indices in it. A document with highlights has its own copy of a list, and a position in it.
#pragma once

#include "viewer/base/types.h"

struct VelxHLSList;

inline constexpr int32_t kVelxHLSVersion = 0x10001;

// What the positions and lengths of hits count.
enum VelxHLSUnits : uint8_t { kHLSWords, kHLSCharacters };

// What one step covers.
enum VelxHLSMode : uint8_t { kHLSModePage, kHLSModeHit, kHLSModeNoHighlight };

// The moves to other documents are the client's to make.
enum VelxHLSMove : uint8_t { kHLSNext, kHLSNextDoc, kHLSPrevious, kHLSPreviousDoc, kHLSFirst, kHLSLast };

using VelxHLSNotifyProc = void (*)(UIDoc* doc, VelxHLSList* list, VelxHLSMove move, RTWord clientValue);
using VelxHLSClearProc = void (*)(UIDoc* doc, VelxHLSList* list, RTWord clientValue); // before the list goes

// --- Lists -------------------------------------------------------------------------

VelxHLSList* VelxHLSNewList(RTWord clientValue); // null when there is no memory
VelxHLSList* VelxHLSCopyList(const VelxHLSList* list);
void VelxHLSDestroyList(VelxHLSList* list);

RTWord VelxHLSGetClientValue(const VelxHLSList* list);
void VelxHLSSetClientValue(VelxHLSList* list, RTWord value);
int32_t VelxHLSGetCount(const VelxHLSList* list); // of hits
int32_t VelxHLSGetPageCount(const VelxHLSList* list);

// A second hit at one position of a page is dropped.
RTBool VelxHLSAddEntry(VelxHLSList* list, int32_t pageNum, int16_t position, int16_t length);
RTBool VelxHLSGetEntry(const VelxHLSList* list, int32_t pageIndex, int32_t hitIndex, int32_t* pageNum,
                       int16_t* position, int16_t* length);
RTBool VelxHLSFindPage(const VelxHLSList* list, int32_t pageNum, int32_t* pageIndex);

// --- Documents ---------------------------------------------------------------------

// Gives the document a copy of the list, and goes to its first page; with `show`, to the hits there.
// The procedures and the color may be null.
RTBool VelxHLSSetDocHighlights(UIDoc* doc, const VelxHLSList* list, VelxHLSUnits units,
                               VelxHLSNotifyProc notify, VelxHLSClearProc clear, RTBool show,
                               const PDColorSpec* color);
void VelxHLSRemoveDocHighlights(UIDoc* doc, const VelxHLSList* list); // if this is the document's copy
VelxHLSList* VelxHLSGetDocList(UIDoc* doc);

VelxHLSMode VelxHLSGetMode(UIDoc* doc);
void VelxHLSSetMode(UIDoc* doc, VelxHLSMode mode);
void VelxHLSGetColor(UIDoc* doc, PDColorSpec* color);
void VelxHLSSetColor(UIDoc* doc, const PDColorSpec* color);

RTBool VelxHLSGetPosition(UIDoc* doc, int32_t* pageIndex, int32_t* hitIndex);
RTBool VelxHLSSetPosition(UIDoc* doc, int32_t pageIndex, int32_t hitIndex, RTBool show);
void VelxHLSGoTo(UIDoc* doc, VelxHLSMove move);

// The buttons for the previous and the next highlight, behind `anchor` or last. While they are shown,
// either request removes them.
void VelxHLSShowButtons(RTBool show, UIToolButton* anchor);

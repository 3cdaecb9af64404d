// Drawing pages, looking through their contents, and changing them.
//
// For a whole page, in one go:
//
//     PDPageDrawContents(page, port, textServer, zoom, kDrawErase | kDrawAnnots, nullptr, cancel, data);
//
// A PDContent is the contents of a page in the form in which they are run; the page keeps it for
// the next time. With it a page is drawn in slices:
//
//     PDContentPtr content(PDPageAcquireContent(page));
//     while (!PDContentDraw(content.get(), port, textServer, zoom, kDrawErase, 50, ...)) DoOtherThings();
//
// The port's matrix leads from the page's user space to the device (PDPageGetFlippedMatrix). The
// zoom is that of the screen: small text is drawn as gray bars. What is wrong with the contents
// goes to the document's list of problems, and the rest is drawn.
#pragma once

#include "content/content_api.h"
#include "docmodel/docmodel_api.h"

struct PDContent;

inline constexpr uint8_t kDrawErase = 0x01;        // makes the area white first
inline constexpr uint8_t kDrawBlack = 0x02;        // everything in the default color
inline constexpr uint8_t kDrawSkipXObjects = 0x04; // not with kDrawForCache
inline constexpr uint8_t kDrawXObjects = 0x08;     // these and what touches them; not with kDrawForCache
inline constexpr uint8_t kDrawForCache = 0x10;
inline constexpr uint8_t kDrawArriving = 0x20; // stops where data of the file is not there yet
inline constexpr uint8_t kDrawAnnots = 0x40;   // pages only: with the annotations
inline constexpr uint8_t kDrawPrinting = 0x80; // of these only the ones to be printed

// --- Whole pages ------------------------------------------------------------------

// The update rectangle, in user space, is all that has to be drawn; null: everything. The cancel
// procedure returns whether to stop.
VELX_API void PDPageDrawContents(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                                 uint8_t flags, const FixedRect* update, PDPollProc cancel,
                                 RTWord cancelData);

// Onto a window or, when that is 0, the bitmap of a presentation space. `matrix` leads from user
// space to the target.
VELX_API void PDPageDrawContentsToWindow(PDPage* page, RTWord window, RTWord presentationSpace,
                                         RTBool noTextServer, const FixedMatrix* matrix,
                                         const FixedRect* update, PDPollProc cancel, RTWord cancelData);

// Runs the contents without drawing: to determine bounding boxes, or to enumerate the elements.
VELX_API void PDPageRunWithProc(PDPage* page, PDPollProc cancel, RTWord cancelData);
VELX_API void PDPageRunWithElementProc(PDPage* page, PDElementProc procedure, RTWord clientData);

// --- Contents -----------------------------------------------------------------------

// The page has to be held as long as its contents are.
VELX_API PDContent* PDPageAcquireContent(PDPage* page);
VELX_API void PDContentRelease(PDContent* content); // null is ignored

struct PDContentReleaser {
    void operator()(PDContent* content) const { PDContentRelease(content); }
};
using PDContentPtr = std::unique_ptr<PDContent, PDContentReleaser>;

// Draws for about `budget` milliseconds and returns whether all is done; the next call continues. With a
// budget of 0 it starts over and draws everything. The stop procedure ends the slice.
VELX_API RTBool PDContentDraw(PDContent* content, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                              uint8_t flags, int32_t budget, const FixedRect* update, PDPollProc cancel,
                              RTWord cancelData, PDPollProc stop, RTWord stopData);
// Draws up to the XObject with this index. Tells whether it was reached, and whether it was drawn
// to its end; null outputs are skipped.
VELX_API RTBool PDContentDrawForXObject(PDContent* content, int32_t xobject, DRWPort* port,
                                        FSTextServer* textServer, Fixed zoom, uint8_t flags, int32_t budget,
                                        const FixedRect* update, PDPollProc cancel, RTWord cancelData,
                                        PDPollProc stop, RTWord stopData, RTBool* reached, RTBool* drawn);
VELX_API void PDContentResetDrawing(PDContent* content); // the next call starts over
// An image that is still arriving gets more time with each run that stops at it; this resets the time.
VELX_API void PDContentResetImageTicks(PDContent* content);
VELX_API RTBool PDContentWasCancelled(PDContent* content);
VELX_API RTBool PDContentWasDrawn(PDContent* content);

// Runs without drawing. Each may be asked for: to keep the compiled contents, to note the fonts
// and their characters again, and to note the characters of composite fonts again.
VELX_API void PDContentRunWithProc(PDContent* content, RTBool keep, RTBool collectFonts,
                                   RTBool collectCharacters, PDPollProc cancel, RTWord cancelData);

// The machine of the contents, ready for a replay (content/replay.h). That of empty contents serves to
// run forms and patterns, but is not to be compiled.
PDContentMachine* PDContentBeginReplay(PDContent* content);
bool PDContentIsEmpty(const PDContent* content);

// Boxes in user space, and how many there are. There may be fewer XObjects than the first function
// says, which counts inline images too. A null array only counts.
VELX_API int32_t PDContentGetNumXObjects(PDContent* content);
VELX_API int32_t PDContentGetXObjectRects(PDContent* content, FixedRect* boxes);
VELX_API void PDContentGetXObjectRect(PDContent* content, int32_t n, FixedRect* box);
VELX_API int32_t PDContentGetTextRectsForFont(PDContent* content, FixedRect* boxes, PDFont* font);

// --- Forms and glyph procedures ---------------------------------------------------------

VELX_API PDContentMachine* PDLumObjAcquireContext(LumObj form, DRWPort* port, FSTextServer* textServer,
                                                  Fixed zoom, PDPollProc cancel, RTWord cancelData);
VELX_API void PDLumObjReleaseContext(PDContentMachine* machine); // null is ignored
VELX_API void PDLumObjDraw(LumObj form, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                           const FixedRect* update, PDPollProc cancel, RTWord cancelData);
VELX_API void PDDrawLumObjToWindow(LumObj form, RTWord window, RTWord presentationSpace, RTBool noTextServer,
                                   const FixedMatrix* matrix, const FixedRect* update, PDPollProc cancel,
                                   RTWord cancelData);
// With these resources; null: its own.
VELX_API void PDLumObjRunWithProc(LumObj form, LumObj resources, PDElementProc procedure, RTWord clientData);

// --- Changing pages -----------------------------------------------------------------------
//
// These need kMayChange. Listeners get PDDocDidChangePages with one of these kinds:

inline constexpr int16_t kChangeInsert = 0, kChangeDelete = 1;
inline constexpr int16_t kChangeAddResource = 6, kChangeRemoveResource = 7;
inline constexpr int16_t kChangeAddContents = 8, kChangeRemoveContents = 9;

VELX_API void PDPageAddLumResource(PDPage* page, const char* category, const char* name, LumObj resource);
VELX_API RTBool PDPageRemoveLumResource(PDPage* page, const char* category, const char* name);
VELX_API RTBool PDPageRemoveAllLumResources(PDPage* page); // its own; false if it had none
VELX_API void PDPageAddLumContents(PDPage* page, LumObj contents);
VELX_API RTBool PDPageRemoveLumContents(PDPage* page);

// For a caller that has changed the contents in another way.
VELX_API void PDPageNotifyContentsDidChange(PDPage* page);
VELX_API void PDPageNotifyContentsDidChangeEx(PDPage* page, RTBool flag);

// Draws pages, runs their contents for other purposes, and changes them.
//
// This draws a whole page:
//
//     PDPageDrawContents(page, port, textServer, zoom, kDrawErase | kDrawAnnots, nullptr, cancel, data);
//
// A PDContent is the compiled contents of a page, which can be drawn in slices:
//
//     PDContentPtr content(PDPageAcquireContent(page));
//     PDContentResetDrawing(content.get()); // the page may have been drawn before
//     while (!PDContentDraw(content.get(), port, textServer, zoom, kDrawErase, 50, ...)) DoOtherThings();
//
// The port's matrix must map the page's user space to the device (PDPageGetFlippedMatrix). `zoom` is the
// scale of the page on the screen: text that becomes too small is drawn as gray bars. Errors in the contents
// are added to the document's list of problems.
#pragma once

#include "content/content_api.h"
#include "docmodel/docmodel_api.h"

struct PDContent;

inline constexpr uint8_t kDrawErase = 0x01;        // makes the area white first
inline constexpr uint8_t kDrawBlack = 0x02;        // draws everything in black
inline constexpr uint8_t kDrawSkipXObjects = 0x04; // draws everything but XObjects
inline constexpr uint8_t kDrawXObjects = 0x08;     // draws only XObjects and later elements that touch them
// Draws a bitmap for the page cache, without keeping the decoded images in memory. Overrides
// kDrawSkipXObjects and kDrawXObjects.
inline constexpr uint8_t kDrawForCache = 0x10;
inline constexpr uint8_t kDrawArriving = 0x20; // stops where data of the file is missing, instead of waiting
inline constexpr uint8_t kDrawAnnots = 0x40;   // whole pages only: draws the annotations, too
inline constexpr uint8_t kDrawPrinting = 0x80; // with kDrawAnnots: only annotations that are to be printed

// --- Whole pages ------------------------------------------------------------------

// Draws a page onto `port`. Only the rectangle `update`, in user space, has to be drawn, or everything if it
// is null. If `cancel`, which may be null, returns true, the drawing ends.
VELX_API void PDPageDrawContents(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                                 uint8_t flags, const FixedRect* update, PDPollProc cancel,
                                 RTWord cancelData);

// Draws a page onto `window` or, if that is 0, onto the bitmap of `presentationSpace`. `matrix` maps the
// page's user space to the window or bitmap.
VELX_API void PDPageDrawContentsToWindow(PDPage* page, RTWord window, RTWord presentationSpace,
                                         RTBool noTextServer, const FixedMatrix* matrix,
                                         const FixedRect* update, PDPollProc cancel, RTWord cancelData);

// Runs the page's contents without drawing, for example to find the box that PDPageGetBBox returns. If
// `cancel`, which may be null, returns true, the run ends.
VELX_API void PDPageRunWithProc(PDPage* page, PDPollProc cancel, RTWord cancelData);
// Runs the page's contents without drawing, and calls `procedure` for each element (see PDElementProc).
VELX_API void PDPageRunWithElementProc(PDPage* page, PDElementProc procedure, RTWord clientData);

// --- Contents -----------------------------------------------------------------------

// Returns the compiled contents of a page. The caller must release them with PDContentRelease, and hold the
// page until then.
VELX_API PDContent* PDPageAcquireContent(PDPage* page);
VELX_API void PDContentRelease(PDContent* content); // null is ignored

struct PDContentReleaser {
    void operator()(PDContent* content) const { PDContentRelease(content); }
};
using PDContentPtr = std::unique_ptr<PDContent, PDContentReleaser>;

// Draws for about `budget` milliseconds, and returns whether everything has been drawn. If not, the next call
// continues the drawing. To draw the contents again after that, call PDContentResetDrawing first. If `budget`
// is 0, starts over and draws everything. If `stop` returns true, only this call ends. If `cancel` returns
// true, the whole drawing is given up.
VELX_API RTBool PDContentDraw(PDContent* content, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                              uint8_t flags, int32_t budget, const FixedRect* update, PDPollProc cancel,
                              RTWord cancelData, PDPollProc stop, RTWord stopData);
// Does the same as PDContentDraw, but leaves out the XObjects after the one with the index `xobject`. The
// first XObject in the contents has the index 0. Missing XObjects do not count. If `xobject` is -1, draws all
// of them.
//
// Sets `reached` to whether the XObject `xobject` was reached, and `drawn` to whether it was drawn
// completely. Either pointer may be null. These results are meant for a call that draws a file from a server
// without waiting for missing data. After any other call, both are false, even if the XObject was drawn. The
// function waits for missing data if `budget` is 0 and `flags` does not have kDrawArriving.
VELX_API RTBool PDContentDrawForXObject(PDContent* content, int32_t xobject, DRWPort* port,
                                        FSTextServer* textServer, Fixed zoom, uint8_t flags, int32_t budget,
                                        const FixedRect* update, PDPollProc cancel, RTWord cancelData,
                                        PDPollProc stop, RTWord stopData, RTBool* reached, RTBool* drawn);
VELX_API void PDContentResetDrawing(PDContent* content); // the next drawing starts over
// Resets the time limit for images in a file from a server. PDContentDrawForXObject draws the image `xobject`
// of such a file only for a limited time, which grows with each attempt.
VELX_API void PDContentResetImageTicks(PDContent* content);
VELX_API RTBool PDContentWasCancelled(PDContent* content);
VELX_API RTBool PDContentWasDrawn(PDContent* content);

// Runs the contents without drawing. `keep` prevents the compiled contents from being purged meanwhile.
//
// `collectFonts` adds all fonts in the page's resources to the document's font table, and records which
// glyphs of Type 3 fonts are shown. `collectCharacters` records which kinds of characters are shown in
// Japanese fonts. Each of these two records replaces the one of an earlier run.
VELX_API void PDContentRunWithProc(PDContent* content, RTBool keep, RTBool collectFonts,
                                   RTBool collectCharacters, PDPollProc cancel, RTWord cancelData);

// Prepares the content machine of `content` for a replay (content/replay.h), and returns it. If the contents
// are empty (PDContentIsEmpty), the caller must not call PDContentMachineCompile.
PDContentMachine* PDContentBeginReplay(PDContent* content);
bool PDContentIsEmpty(const PDContent* content);

VELX_API int32_t PDContentGetNumXObjects(PDContent* content);
// Stores the boxes of all XObjects in the contents, in user space, and returns their number. If `boxes` is
// null, returns how many elements the array must have. This can be more than the number of boxes.
VELX_API int32_t PDContentGetXObjectRects(PDContent* content, FixedRect* boxes);
// Stores the box that has the index `n` among those of PDContentGetXObjectRects. If there is no such box,
// stores an empty one.
VELX_API void PDContentGetXObjectRect(PDContent* content, int32_t n, FixedRect* box);
// Stores a box in `boxes` for each piece of text that is shown in `font`, and returns the number of boxes.
// The boxes are in user space. If `boxes` is null, only returns the number.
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
// Runs `form` without drawing, and passes its elements to `procedure`. If `resources` is null, the form's own
// resources are used.
VELX_API void PDLumObjRunWithProc(LumObj form, LumObj resources, PDElementProc procedure, RTWord clientData);

// --- Changing pages -----------------------------------------------------------------------
//
// The PDPageAdd and PDPageRemove functions need the permission kMayChange, and send the notification
// PDDocDidChangePages. It reports these kinds of changes:

inline constexpr int16_t kChangeInsert = 0, kChangeDelete = 1;
inline constexpr int16_t kChangeAddResource = 6, kChangeRemoveResource = 7;
inline constexpr int16_t kChangeAddContents = 8, kChangeRemoveContents = 9;

VELX_API void PDPageAddLumResource(PDPage* page, const char* category, const char* name, LumObj resource);
VELX_API RTBool PDPageRemoveLumResource(PDPage* page, const char* category, const char* name);
VELX_API RTBool PDPageRemoveAllLumResources(PDPage* page); // the page's own ones; false if it has none
VELX_API void PDPageAddLumContents(PDPage* page, LumObj contents);
VELX_API RTBool PDPageRemoveLumContents(PDPage* page);

// Call one of these functions after changing a page's contents without PDPageAddLumContents or
// PDPageRemoveLumContents. They notify listeners, such as page views. `flag` tells the listeners whether to
// draw the page again. PDPageNotifyContentsDidChange passes true.
VELX_API void PDPageNotifyContentsDidChange(PDPage* page);
VELX_API void PDPageNotifyContentsDidChangeEx(PDPage* page, RTBool flag);

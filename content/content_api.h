// Page content, as documents and tools use it.
//
// A content machine runs the content of a page, form or glyph: it compiles the content into a
// display list while it runs it for the first time, and from then on runs the list. A run draws
// onto a port, reports the elements or the text, or only determines the bounding boxes of the
// elements. It can be done in slices:
//
//     PDContentMachine* machine = PDContentMachineNew(lumDoc, serial, fonts, page, {});
//     PDContentMachineAttach(machine, {.port = port, .textServer = server, .tickBudget = 50});
//     do PDContentMachineRun(machine, nullptr);
//     while (!PDContentMachineGetStatus(machine).finished);
//     PDContentMachineReset(machine);    // the next run begins at the start
#pragma once

#include "content/compile/records.h"
#include "content/draw_state.h"
#include "content/errors.h"
#include "objects/object.h"

struct FSTextServer;
struct PDContentMachine;
struct PDDoc;
struct PDDocFonts;
struct PDTextChunk;
struct RTFile;

// --- Start and end of page drawing ---------------------------------------------

// PDDrawInitialize registers the operators of the graphics state, and the kinds of resources such as forms
// and color spaces. Call it before the start-up functions of the folders content/draw and content/text.
VELX_API void PDDrawInitialize();
VELX_API void PDDrawShutdown();

// How pages are drawn. `largeImages` is read for each image, the other preferences at the beginning of a run.
struct PDDrawPreferences {
    int16_t greekLevel = 0;     // text up to this many pixels high is drawn as bars
    int16_t antialiasLevel = 0; // 0 if text and scans are not anti-aliased
    bool largeImages = true;    // images of more than 128 KB are drawn
    bool calColor = false;      // whether calibrated colors are converted for the screen
};
VELX_API PDDrawPreferences* PDGetDrawPreferences();

// --- Machines ------------------------------------------------------------------

// Creates a machine that runs `content`, which is a page's dictionary with Contents or a content stream. If
// `resources` is null, the machine uses the Resources of `content`, or the first ones found by following its
// Parent entries. `serial` is the serial number of the document, under which decoded images are cached.
VELX_API PDContentMachine* PDContentMachineNew(LumDoc* doc, int32_t serial, PDDocFonts* fonts, LumObj content,
                                               LumObj resources);
VELX_API void PDContentMachineDestroy(PDContentMachine* machine);

// Binds a machine to another content stream, or again to one that has changed, and discards what the machine
// has compiled so far.
void PDContentMachineRestart(PDContentMachine* machine, LumDoc* doc, int32_t serial, PDDocFonts* fonts,
                             LumObj content, LumObj resources);

inline constexpr uint32_t kRunKeepList = 0x001;     // the display list is not freed when memory is short
inline constexpr uint32_t kRunSkipXObjects = 0x002; // draws everything but XObjects
inline constexpr uint32_t kRunUpdateRects = 0x004;  // draws XObjects, and later elements that touch them
inline constexpr uint32_t kRunDefaultColor = 0x008; // draws everything black
inline constexpr uint32_t kRunErase = 0x010;        // makes the area white before the first mark
inline constexpr uint32_t kRunNoImageCache = 0x020; // for images that are drawn only once
inline constexpr uint32_t kRunCollectFonts = 0x040; // records the fonts and the glyphs of Type 3 fonts
inline constexpr uint32_t kRunArriving = 0x080;     // stops at data that has not arrived, instead of waiting
inline constexpr uint32_t kRunCollectType0 = 0x100; // notes the kinds of characters in Japanese fonts

// A callback that a machine calls during a run. Returns whether the run, or the current slice of it, must
// end.
using PDPollProc = RTBool (*)(RTWord clientData);

struct PDRunSetup {
    RTFile* file = nullptr;      // the file of the document
    PDPollProc cancel = nullptr; // called often; the run is given up if it returns true
    RTWord cancelData = 0;
    PDPollProc yield = nullptr; // the slice ends if this returns true
    RTWord yieldData = 0;
    DRWPort* port = nullptr; // what is drawn on; null if nothing is drawn
    // Needed to fill text. If it is null, the run draws only stroked text and text in Type 3 fonts.
    FSTextServer* textServer = nullptr;
    // The area to be drawn, in device space. `clipRect` is used only if `updateRect` is null. If both are
    // null, everything is drawn.
    const Rect16* clipRect = nullptr;
    const Rect16* updateRect = nullptr;
    // From user space to device space. The matrix of the port must already include it. If it is null, device
    // space is the same as user space, whatever matrix the port has.
    const DoubleMatrix* matrix = nullptr;
    DoublePoint origin;      // subtracted from places in user space before `matrix` is applied
    Fixed scale = kFixedOne; // the scale of the page on the screen; very small text becomes bars
    uint32_t tickBudget = 0; // milliseconds until a run returns; 0 if it runs to the end
    uint32_t flags = 0;
};

// Sets the port, the flags and the other conditions of the following runs. Removes the element procedure and
// the word procedure of the machine.
VELX_API void PDContentMachineAttach(PDContentMachine* machine, const PDRunSetup& setup);

// Runs a slice of the content. Does nothing if all of the content has been run. `area` is the part of device
// space that has to be drawn, or null for everything. It applies to the whole run, so later slices ignore it.
// If an error ends the run early, the function raises that error after the elements before it were drawn.
VELX_API void PDContentMachineRun(PDContentMachine* machine, const FixedRect* area);
VELX_API void PDContentMachineReset(PDContentMachine* machine);

// Makes the following run leave out all XObjects after the one with this index. With an index of -1, none is
// left out. Inline images are not counted. PDContentMachineReset removes this limit.
void PDContentMachineSetStop(PDContentMachine* machine, int32_t xobjectIndex);
// While a file is still arriving, the image whose index was passed to PDContentMachineSetStop gets more time
// in each run than in the run before. This function resets that time.
void PDContentMachineResetImageTime(PDContentMachine* machine);

// Called for each problem that does not end the run. `text` is the name or number that the problem is about,
// and may be null. The result of the procedure is ignored. If a machine has no such procedure, its problems
// are raised as errors. Only reports that correct content was simplified are dropped.
using PDContentErrorProc = RTBool (*)(RTWord clientData, RTErrorCode code, const char* text);
VELX_API void PDContentMachineSetErrorProc(PDContentMachine* machine, PDContentErrorProc procedure,
                                           RTWord clientData);

struct PDContentStatus {
    bool finished;      // all of the content has been run
    bool waiting;       // the run needs data of the file that has not arrived
    bool canceled;      // the cancel procedure ended the run
    bool graphicsError; // something could not be drawn, although the port no longer reports an error
    Rect16 marks;       // the box around all elements except white paths; empty if there are none
    bool marksKnown;    // whether `marks` includes all XObjects
    bool compiled;      // whether `xobjects` is complete
    int32_t xobjects;   // the number of XObjects and inline images
    bool reachedStop;   // the run has come to the index of PDContentMachineSetStop, and the file is arriving
    bool drewStop;      // the XObject at that index was drawn completely
};
VELX_API PDContentStatus PDContentMachineGetStatus(const PDContentMachine* machine);

// --- Elements -------------------------------------------------------------------

enum PDElementKind : int32_t {
    kElementString = 1, // Tj ' "
    kElementArray = 2,  // TJ
    kElementPath = 3,
    kElementInlineImage = 4,
    kElementXObject = 5,
    kElementSave = 6,
    kElementRestore = 7,
    kElementGlyphWidth = 8, // d0, with its two numbers
    kElementGlyphBox = 9,   // d1, with its six numbers
};

// Called for each element, in the order of the content. `element` identifies the element in the functions
// below, which work only during this call. `numbers` has the operands of kElementGlyphWidth and
// kElementGlyphBox, and is null for all other kinds. If the procedure returns false, the run ends. The result
// is ignored for these two kinds and for inline images.
using PDElementProc = RTBool (*)(PDContentMachine* machine, PDElementKind kind, int32_t element,
                                 const Fixed* numbers, RTWord clientData);
VELX_API void PDContentMachineSetElementProc(PDContentMachine* machine, PDElementProc procedure,
                                             RTWord clientData);
// Called for each string that the page shows, and for each string in a TJ array. If the procedure returns
// false, the run ends.
using PDWordProc = RTBool (*)(PDContentMachine* machine, const PDTextChunk* chunk, RTWord clientData);
void PDContentMachineSetWordProc(PDContentMachine* machine, PDWordProc procedure, RTWord clientData);

const PDDrawState& PDContentMachineGetState(PDContentMachine* machine);

// Returns the record at the offset `element`, which is a PDPathRec for a path and a PDTextShowRec for a shown
// text. If `element` is the `body` of a TJ array's PDTextShowRec, returns the PDArrayRec with the strings and
// numbers of the array.
void* PDContentMachineGetTextState(PDContentMachine* machine, int32_t element);
// Returns the bytes of a string. `offset` is the `body` of a shown string's record, or the value of a string
// in a PDArrayRec. The 16 bits before the first byte are the number of bytes.
uint8_t* PDContentMachineGetFont(PDContentMachine* machine, int32_t offset);
// Returns the record of an XObject or inline image.
PDXObjectRec* PDContentMachineGetGState(PDContentMachine* machine, int32_t element);

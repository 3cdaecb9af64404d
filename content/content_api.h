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

// Makes the operators and the kinds of resources known. The folders content/draw and content/text have their
// own start-up functions, to be called after this one.
VELX_API void PDDrawInitialize();
VELX_API void PDDrawShutdown();

// Read when a run begins.
struct PDDrawPreferences {
    int16_t greekLevel = 0;     // text up to this many pixels high is drawn as gray bars
    int16_t antialiasLevel = 0; // 0: no anti-aliasing of text and scans
    bool largeImages = true;    // images of more than 128 KB are drawn
    bool calColor = false;      // calibrated colors are drawn as such
};
VELX_API PDDrawPreferences* PDGetDrawPreferences();

// --- Machines ------------------------------------------------------------------

// `content` is a page's dictionary, whose Contents are run, or a stream. Null resources: those
// of the content, or the first ones up its Parent entries. The serial number is the document's;
// decoded images are kept under it.
VELX_API PDContentMachine* PDContentMachineNew(LumDoc* doc, int32_t serial, PDDocFonts* fonts, LumObj content,
                                               LumObj resources);
VELX_API void PDContentMachineDestroy(PDContentMachine* machine);

// Binds a machine to another or a changed content stream, and forgets the old one.
void PDContentMachineRestart(PDContentMachine* machine, LumDoc* doc, int32_t serial, PDDocFonts* fonts,
                             LumObj content, LumObj resources);

inline constexpr uint32_t kRunKeepList = 0x001;     // the display list is not purged
inline constexpr uint32_t kRunSkipXObjects = 0x002; // draws everything but XObjects
inline constexpr uint32_t kRunUpdateRects = 0x004;  // draws XObjects and what touches them
inline constexpr uint32_t kRunDefaultColor = 0x008; // draws everything black
inline constexpr uint32_t kRunErase = 0x010;        // makes the area white before the first mark
inline constexpr uint32_t kRunNoImageCache = 0x020; // for images that are drawn only once
inline constexpr uint32_t kRunCollectFonts = 0x040; // notes the fonts and the glyphs of Type 3 fonts
inline constexpr uint32_t kRunArriving = 0x080;     // stops where data is not there yet, instead of waiting
inline constexpr uint32_t kRunCollectType0 = 0x100; // notes the characters of Japanese fonts

// Returns whether to stop.
using PDPollProc = RTBool (*)(RTWord clientData);

struct PDRunSetup {
    RTFile* file = nullptr;      // of the document
    PDPollProc cancel = nullptr; // called at most every 30 ms; gives up the run and the list
    RTWord cancelData = 0;
    PDPollProc yield = nullptr; // ends the slice
    RTWord yieldData = 0;
    DRWPort* port = nullptr;              // null: nothing is drawn
    FSTextServer* textServer = nullptr;   // null: no text is drawn
    const Rect16* clipRect = nullptr;     // device boxes; null: everything
    const Rect16* updateRect = nullptr;   // null: clipRect
    const DoubleMatrix* matrix = nullptr; // to device space; the port has it already
    DoublePoint origin;                   // the place in user space from which device space counts
    Fixed scale = kFixedOne;              // of the text on the screen, for greeking
    uint32_t tickBudget = 0;              // milliseconds for each run; 0: to the end
    uint32_t flags = 0;
};

// For the runs that follow. Removes the element and word procedures.
VELX_API void PDContentMachineAttach(PDContentMachine* machine, const PDRunSetup& setup);

// Runs a slice, or nothing when the content is finished. The rectangle, in device space, is
// all that has to be drawn. Raises what ended the run early; what could be drawn is drawn.
VELX_API void PDContentMachineRun(PDContentMachine* machine, const FixedRect* area);
VELX_API void PDContentMachineReset(PDContentMachine* machine);

// The run draws everything up to the XObject with this index and stops there; -1: everything.
void PDContentMachineSetStop(PDContentMachine* machine, int32_t xobjectIndex);
// An image of a file that is still arriving gets more time with each run. This resets the time.
void PDContentMachineResetImageTime(PDContentMachine* machine);

// Problems that don't end a run, most of them with a text: a name, a number. Without a
// procedure they are raised.
using PDContentErrorProc = RTBool (*)(RTWord clientData, RTErrorCode code, const char* text);
VELX_API void PDContentMachineSetErrorProc(PDContentMachine* machine, PDContentErrorProc procedure,
                                           RTWord clientData);

struct PDContentStatus {
    bool finished;      // all of the content has been run
    bool waiting;       // for data of the file
    bool canceled;      // by the cancel procedure
    bool graphicsError; // the port could not draw some text
    Rect16 marks;       // around all that paints; Rect16Empty when nothing does
    bool compiled;      // the number of XObjects is known
    int32_t xobjects;   // and inline images
    bool reachedStop;   // the XObject of PDContentMachineSetStop was handled
    bool drewStop;      // and drawn to its end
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

// Called for each element in the order of the content; false ends the run. During the call the
// functions below describe the element.
using PDElementProc = RTBool (*)(PDContentMachine* machine, PDElementKind kind, int32_t element,
                                 const Fixed* numbers, RTWord clientData);
VELX_API void PDContentMachineSetElementProc(PDContentMachine* machine, PDElementProc procedure,
                                             RTWord clientData);
// The same for the pieces of text, as they are shown (content/text).
using PDWordProc = RTBool (*)(PDContentMachine* machine, const PDTextChunk* chunk, RTWord clientData);
void PDContentMachineSetWordProc(PDContentMachine* machine, PDWordProc procedure, RTWord clientData);

const PDDrawState& PDContentMachineGetState(PDContentMachine* machine);

// The record of a string, array or path, or the PDArrayRec that an array's record names.
void* PDContentMachineGetTextState(PDContentMachine* machine, int32_t element);
// The bytes of a string, by the offset in a record; their number is in the 16 bits before.
uint8_t* PDContentMachineGetFont(PDContentMachine* machine, int32_t offset);
// The record of an XObject or inline image; null when there is no such XObject.
PDXObjectRec* PDContentMachineGetGState(PDContentMachine* machine, int32_t element);

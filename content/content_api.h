// Page content, as documents and tools use it.
//
// A content machine runs the content of a page, form or glyph. The first run compiles the content into a
// display list, which later runs use. A run draws onto a port, reports the elements or the text, or only
// calculates the boxes of the elements. It can be done in slices:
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

// PDDrawInitialize registers the operators of the graphics state and the kinds of resources. Call it before
// the start-up functions of content/draw and content/text.
VELX_API void PDDrawInitialize();
VELX_API void PDDrawShutdown();

// The preferences for drawing pages. `largeImages` is read for each image. The others are read when the
// drawing of a page begins, so changing them does not affect a page that is already being drawn.
struct PDDrawPreferences {
    int16_t greekLevel = 0;     // text up to this many pixels high is drawn as bars
    int16_t antialiasLevel = 0; // 0 if text and scans are not anti-aliased
    bool largeImages = true;    // images of more than 128 KB are drawn
    bool calColor = false;      // whether calibrated colors are converted for the screen
};
VELX_API PDDrawPreferences* PDGetDrawPreferences();

// --- Machines ------------------------------------------------------------------

// Creates a machine that runs `content`, a page's dictionary or a content stream. If `resources` is null,
// uses the Resources of `content`, or the first ones found by following its Parent entries. `serial` is the
// serial number of the document, for the cache of images.
VELX_API PDContentMachine* PDContentMachineNew(LumDoc* doc, int32_t serial, PDDocFonts* fonts, LumObj content,
                                               LumObj resources);
VELX_API void PDContentMachineDestroy(PDContentMachine* machine);

// Binds a machine to another content stream or to changed content, and discards the compiled content.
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

// A callback that ends the work early by returning true, such as `cancel` and `yield` in PDRunSetup. `cancel`
// stops the machine, and `yield` ends only the current time slice.
using PDPollProc = RTBool (*)(RTWord clientData);

struct PDRunSetup {
    RTFile* file = nullptr;      // the file of the document
    PDPollProc cancel = nullptr; // called often; the machine stops if it returns true
    RTWord cancelData = 0;
    PDPollProc yield = nullptr; // the time slice ends if this returns true
    RTWord yieldData = 0;
    DRWPort* port = nullptr; // what is drawn on; null if nothing is drawn
    // If this is null, only stroked text and text in Type 3 fonts are drawn.
    FSTextServer* textServer = nullptr;
    // The area to be drawn, in device space, or null for everything. `clipRect` is used only if `updateRect`
    // is null.
    const Rect16* clipRect = nullptr;
    const Rect16* updateRect = nullptr;
    // The matrix from user space to device space, or null if they are the same. The current matrix of the
    // port must already include this matrix.
    const DoubleMatrix* matrix = nullptr;
    DoublePoint origin;      // subtracted from places in user space before `matrix` is applied
    Fixed scale = kFixedOne; // the scale of the page on the screen; very small text becomes bars
    uint32_t tickBudget = 0; // the length of a time slice in milliseconds; 0 if it is unlimited
    uint32_t flags = 0;
};

// Sets what the machine draws on, and the other parameters in `setup`, for all later calls of
// PDContentMachineRun. Removes the element procedure and the word procedure.
VELX_API void PDContentMachineAttach(PDContentMachine* machine, const PDRunSetup& setup);

// Executes the content until its end, or until the time slice ends. The next call continues from there, or
// does nothing if the content has ended. `area` is the part of device space to be drawn, or null for
// everything. Only the call that begins at the start of the content uses `area`. If the content has an error,
// everything before the error is drawn first. Then the error is raised.
VELX_API void PDContentMachineRun(PDContentMachine* machine, const FixedRect* area);
// Makes the next call of PDContentMachineRun begin at the start of the content.
VELX_API void PDContentMachineReset(PDContentMachine* machine);

// Makes the machine leave out all XObjects after the one with the index `xobjectIndex`. The first XObject has
// the index 0. Inline images are not counted. -1 removes this limit, and so does PDContentMachineReset.
void PDContentMachineSetStop(PDContentMachine* machine, int32_t xobjectIndex);
// Resets the time limit for drawing an image whose data may still be arriving. Only the XObject with the
// index that was passed to PDContentMachineSetStop has such a limit. The limit grows with each attempt to
// draw an image, so call this function before the first attempt.
void PDContentMachineResetImageTime(PDContentMachine* machine);

// Called for each problem in the content after which the machine can continue. `text` is the name or number
// that the problem is about, or null. The result is ignored. If a machine has no such procedure, problems are
// raised as errors. But simplifications of correct content, such as ignored transparency, raise no error.
using PDContentErrorProc = RTBool (*)(RTWord clientData, RTErrorCode code, const char* text);
VELX_API void PDContentMachineSetErrorProc(PDContentMachine* machine, PDContentErrorProc procedure,
                                           RTWord clientData);

struct PDContentStatus {
    bool finished;      // all of the content has been run
    bool waiting;       // the machine needs data of the file that has not arrived
    bool canceled;      // the cancel procedure has stopped the machine
    bool graphicsError; // something could not be drawn, although the port no longer reports an error
    Rect16 marks;       // the box around all elements except white paths; empty if there are none
    bool marksKnown;    // whether `marks` includes all XObjects
    bool compiled;      // whether `xobjects` is complete
    int32_t xobjects;   // the number of XObjects and inline images
    bool reachedStop;   // the index of PDContentMachineSetStop is reached, and the file is still arriving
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

// Called for each element of the content, in order. `element` identifies the element in the functions below,
// which work only during this call. `numbers` has the operands of kElementGlyphWidth and kElementGlyphBox,
// and is null for other kinds. If the procedure returns false, the machine stops executing the content. But
// the result is ignored for kElementGlyphWidth, kElementGlyphBox and kElementInlineImage.
using PDElementProc = RTBool (*)(PDContentMachine* machine, PDElementKind kind, int32_t element,
                                 const Fixed* numbers, RTWord clientData);
VELX_API void PDContentMachineSetElementProc(PDContentMachine* machine, PDElementProc procedure,
                                             RTWord clientData);
// Called for each shown string, and for each string in a TJ array. If the procedure returns false, the
// machine stops executing the content.
using PDWordProc = RTBool (*)(PDContentMachine* machine, const PDTextChunk* chunk, RTWord clientData);
void PDContentMachineSetWordProc(PDContentMachine* machine, PDWordProc procedure, RTWord clientData);

const PDDrawState& PDContentMachineGetState(PDContentMachine* machine);

// Returns the record of an element of the content: a PDPathRec for a path, or a PDTextShowRec for a shown
// string or TJ array. `element` is the value that the element procedure has received.
//
// The strings and numbers of a TJ array are in a separate PDArrayRec. To get it, pass the field `body` of the
// array's PDTextShowRec as `element`.
void* PDContentMachineGetTextState(PDContentMachine* machine, int32_t element);
// Returns the bytes of a string in the content. The 16 bits before the first byte contain the number of
// bytes. `offset` is the field `body` of a string's PDTextShowRec, or the field `value` of a string in a
// PDArrayRec.
uint8_t* PDContentMachineGetFont(PDContentMachine* machine, int32_t offset);
// Returns the record of an XObject or inline image. `element` is the value that the element procedure has
// received.
PDXObjectRec* PDContentMachineGetGState(PDContentMachine* machine, int32_t element);

// The content machine from the inside: for the folders that give the operators their meaning.
//
// An execute procedure gets the machine, reads its operands with NextInt16 and its like, and
// works on State(), the graphics state, and on the port when IsDrawing(). It may leave with an
// error at any point: whatever it did to the state is undone when it was stopped by missing
// data, and it is called again when the data is there. What it did to the port it undoes itself,
// with a guard.
//
// Forms, patterns and glyph procedures are run by machines of their own, on the graphics states
// of the machine that meets them: nested_run.h.
#pragma once

#include "content/compile/compiler.h"
#include "content/compile/display_list.h"
#include "content/content_api.h"
#include "content/resources/font_usage.h"
#include "content/scratch_pool.h"
#include "content/work_limit.h"

#include <memory>

class PDReplayer;

// What a run does with the operators: any combination of these. It follows from what the client has
// set up (PDRunSetup and its flags), and from what is known of the content already.
enum class PDWork : uint16_t {
    Nothing = 0,
    Boxes = 0x01,    // finds out the device boxes of the elements
    Measure = 0x02,  // moves the text position on
    Draw = 0x04,     // draws onto the port
    Marks = 0x08,    // with Boxes: adds them up to the marked area
    Words = 0x10,    // hands text to the word procedure
    Elements = 0x20, // hands elements to the element procedure
    Fonts = 0x40,    // only notes which fonts are used
};
constexpr PDWork operator|(PDWork a, PDWork b) { return PDWork(uint16_t(a) | uint16_t(b)); }
constexpr PDWork operator&(PDWork a, PDWork b) { return PDWork(uint16_t(a) & uint16_t(b)); }
constexpr PDWork operator~(PDWork a) { return PDWork(~uint16_t(a)); }
constexpr PDWork& operator|=(PDWork& a, PDWork b) { return a = a | b; }

inline constexpr uint64_t kNoDeadline = UINT64_MAX;

// What the text layer keeps with a machine and all that runs for it.
struct PDTextStore {
    virtual ~PDTextStore() = default;
};

struct PDRunTools {
    PDScratchPool scratch;
    PDFontUsage fontUsage;
    std::unique_ptr<PDTextStore> text; // made by the text layer when it first needs it
    PDWorkLimit work;
    PDContentMachine* executing = nullptr; // the innermost one
};

// The context of a run. A nested machine takes all of it over from the one it runs for.
struct PDRunContext {
    LumDoc* lumDoc = nullptr;
    LumObj contentObj;  // a page's dictionary, or a stream
    int32_t serial = 0; // of the document
    PDDocFonts* fonts = nullptr;

    RTFile* file = nullptr;
    bool progressiveFile = false; // it is still arriving
    PDPollProc cancelProc = nullptr, yieldProc = nullptr;
    RTWord cancelData = 0, yieldData = 0;
    PDContentErrorProc errorProc = nullptr;
    RTWord errorData = 0;
    PDElementProc elementProc = nullptr;
    PDWordProc wordProc = nullptr;
    RTWord elementData = 0; // of whichever of the two is set

    DRWPort* port = nullptr;
    int32_t portType = 0;
    FSTextServer* textServer = nullptr;
    int32_t deviceKind = -1; // the text server's code for its kind of device; -1 if there is none
    PDRunTools* tools = nullptr;
    const PDExecuteTable* execute = PDContentExecuteTable();

    uint32_t flags = 0; // kRunKeepList and so on
    uint32_t tickBudget = 0;
    uint64_t deadline = kNoDeadline; // of this slice, in milliseconds
    Rect16 clipRect = kWholePlane;
    Rect16 updateRect = kWholePlane;
    DoubleMatrix initialMatrix;
    DoublePoint origin;

    Fixed greekThreshold = 0; // the preferences, when the run began
    Fixed antialiasLevel = 0;
    Fixed greekScale = kFixedOne;
    double pageScale = 1; // pixels of the port per point of the page, however the content scales its space
    bool calColor = false;

    enum : uint8_t { NoErase, ErasePending, Erased } eraseState = NoErase; // of the update area
    Rect16 erasePixels = {};                                               // where that is on the port
};

// An operator whose work spans several slices, such as a large image, stores its progress here
// until it is done. It is then called again with the same operands and resumes.
struct PDContinuation {
    void* data = nullptr;
    void (*abort)(PDContentMachine* machine, void* data) = nullptr; // frees it; null: nothing is pending
};

struct PDContentMachine : PDRunContext, RTAllocated {
    PDContentMachine() = default;
    ~PDContentMachine();
    PDContentMachine(const PDContentMachine&) = delete;
    PDContentMachine& operator=(const PDContentMachine&) = delete;

    // --- The graphics state ---

    PDDrawState& State() { return states->Top(); }

    PDDrawStateStack* states = nullptr; // its own, or that of the machine that it runs for
    int stateBase = 1;                  // what lies deeper belongs to others
    PDDrawState stateBefore;            // the instruction, while data can be missing

    // --- The instruction that is being executed ---

    int16_t NextInt16() { return Next<int16_t>(); }
    Fixed NextFixed() { return Next<Fixed>(); }
    double NextDouble() { return Next<double>(); }
    FixedPoint NextPoint() {
        const Fixed h = NextFixed();
        return {h, NextFixed()};
    }
    DoublePoint NextPlace() { return Next<DoublePoint>(); }
    DoubleMatrix NextMatrix() { return Next<DoubleMatrix>(); }
    template <class Record> Record* NextRecord() { return segment->At<Record>(uint16_t(NextInt16())); }

    const uint8_t* ip = nullptr;      // after the last operand read
    PDListSegment* segment = nullptr; // what the offsets in the instruction refer to

    bool IsDrawing() const { return Does(PDWork::Draw); }
    bool Does(PDWork any) const { return (runFlags & any) != PDWork::Nothing; }
    bool HasFlag(uint32_t flag) const { return flags & flag; }

    // The XObject behind a name: null until it is set, and again when the content is run with
    // other resources. Inline images have theirs from the start.
    PDXObjectRec* XObject(const PDXObjectRef* ref) const;
    PDXObjectRec* SetXObject(PDXObjectRef* ref, std::unique_ptr<PDXObjectRec> record);

    PDWork runFlags = PDWork::Nothing;
    bool executing = false;
    bool polling = false;       // the cancel and yield procedures are asked
    bool canceled = false;      // by the cancel procedure
    bool stopRequested = false; // by an element procedure; ends the run
    PDContinuation continuation;
    PDReplayer* replayer = nullptr; // receives the instructions of a replay (replay.h)

    // --- The content ---

    PDDisplayList list;
    PDContentPos executedTo;
    PDCompiler compiler;
    bool compiled = false;   // to the end
    bool boxesKnown = false; // of all elements
    int32_t xobjectCount = 0;

    LumObj resources;                 // null if none
    PDResourceNames* names = nullptr; // what was found under their names
    int16_t resourcesCount = 0;       // goes up when the resources change

    // --- The run ---

    enum class RunState : uint8_t { Idle, Running, Finished } runState = RunState::Idle;
    bool waiting = false;              // for data of the file
    bool graphicsError = false;        // text could not be drawn
    Rect16 changedRect = kEmptyRect16; // around all that paints, within the clips
    std::vector<Rect16> updateRects;   // of kRunUpdateRects: boxes of the XObjects so far
    DRWPort* savedPort = nullptr;      // whose state is to be as it was when the content ends
    int32_t savedLevel = 0;

    // XObjects are counted when the run is to stop at one of them.
    int32_t stopIndex = -1; // -1: don't stop
    int32_t elementIndex = 0;
    bool reachedStop = false, drewStop = false;
    uint64_t stopImageStart = 0;     // when the image at which the run stops was begun
    uint32_t stopImageAllowance = 0; // milliseconds that it may take

    // What the pointers above point to, unless it belongs to the machine that this one runs for.
    std::unique_ptr<PDDrawStateStack> ownStates;
    std::unique_ptr<PDRunTools> ownTools;
    std::unique_ptr<PDResourceNames> ownNames;

private:
    template <class Value> Value Next() {
        Value value;
        memcpy(&value, ip, sizeof value);
        ip += sizeof value;
        return value;
    }
};

// Runs the display list from the position, which moves on, until its end or the end of the
// slice. `polling`: the cancel and yield procedures are asked. Raises kContentReentered when the
// machine is running already.
void PDContentExecute(PDContentMachine* machine, PDContentPos* position, PDWork runFlags, bool polling);

// Gives a machine the context of the one that it is to run for, and its resources if asked to.
void PDContentMachineCopyState(PDContentMachine* inner, const PDContentMachine* outer, bool withResources);

void PDContentDiscardList(PDContentMachine* machine); // the next run compiles the content again

// Hands a problem to the error procedure and returns what that returns. Raises the code when
// there is no such procedure, or no machine.
RTBool PDContentReport(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);
// Reports what is simplified or left out although nothing is wrong with the content: things of later versions
// of PDF, characters without a font. It is never raised, and does not concern a run that looks for words.
void PDContentReportSimplified(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);

// Sets `canceled` when the cancel procedure says so, which is asked at most every 30 ms unless `forced`.
bool PDContentMachinePollCancel(PDContentMachine* machine, bool forced);

void PDContentMachineAbortContinuation(PDContentMachine* machine);

// The inside of the content machine, for the folders that implement the operators.
//
// An execute procedure implements an operator. It reads its operands from the machine with functions such as
// NextInt16, changes the graphics state State(), and draws on the port if IsDrawing() is true. It may raise
// an error at any point. If data of the file is missing, the machine restores the graphics state, and calls
// the procedure again when the data has arrived. The procedure itself must restore the port, with a guard.
//
// Forms, patterns and the glyphs of Type 3 fonts have machines of their own, which use the graphics states of
// the machine that runs them (nested_run.h).
#pragma once

#include "content/compile/compiler.h"
#include "content/compile/display_list.h"
#include "content/content_api.h"
#include "content/resources/machine_resources.h"
#include "content/scratch_pool.h"
#include "content/time_slice.h"
#include "content/work_limit.h"
#include "content/xobject_stop.h"

#include <memory>
#include <optional>

class PDReplayer;

// What a run does with the operators. Depends on PDRunSetup, and on whether the boxes of the elements are
// known.
enum class PDWork : uint16_t {
    Nothing = 0,
    Boxes = 0x01,    // calculates the boxes of the elements in device space
    Draw = 0x02,     // draws onto the port
    Marks = 0x04,    // with Boxes: adds the boxes of all elements except white paths to the marked area
    Words = 0x08,    // passes text to the word procedure
    Elements = 0x10, // passes elements to the element procedure
    Fonts = 0x20,    // runs the glyphs of Type 3 fonts even without drawing, to find the fonts in them
};
constexpr PDWork operator|(PDWork a, PDWork b) { return PDWork(uint16_t(a) | uint16_t(b)); }
constexpr PDWork operator&(PDWork a, PDWork b) { return PDWork(uint16_t(a) & uint16_t(b)); }
constexpr PDWork operator~(PDWork a) { return PDWork(~uint16_t(a)); }
constexpr PDWork& operator|=(PDWork& a, PDWork b) { return a = a | b; }

// Base class of the data that the text operators keep with a machine and all machines inside it.
struct PDTextStore {
    virtual ~PDTextStore() = default;
};

struct PDRunTools {
    PDScratchPool scratch;
    PDFontUsage fontUsage;
    std::unique_ptr<PDTextStore> text; // created by the text operators when they first need it
    PDWorkLimit work;
    PDContentMachine* executing = nullptr; // the innermost machine that is being executed
};

// The procedure of the client to which a run passes its elements or its text. At most one of the two is set.
struct PDRunClient {
    PDElementProc element = nullptr;
    PDWordProc word = nullptr;
    RTWord data = 0; // the client data of the procedure
};

// The context of a run, which nested machines copy.
struct PDRunContext {
    LumDoc* lumDoc = nullptr;
    LumObj contentObj; // a page's dictionary or a content stream
    int32_t serial = 0;
    PDDocFonts* fonts = nullptr;

    RTFile* file = nullptr;
    bool progressiveFile = false; // whether the file is still arriving
    PDPoll cancel;                // the run is given up if this returns true
    PDTimeSlice slice;
    PDContentErrorProc errorProc = nullptr;
    RTWord errorData = 0;
    PDRunClient client;

    DRWPort* port = nullptr;
    int32_t portType = 0;
    FSTextServer* textServer = nullptr;
    int32_t deviceKind = -1; // what kind of device the text server draws on; -1 if there is no text server
    PDRunTools* tools = nullptr;
    const PDExecuteTable* execute = PDContentExecuteTable();

    uint32_t flags = 0; // kRunKeepList and the other run flags
    Rect16 updateRect = kWholePlane;
    DoubleMatrix initialMatrix;
    DoublePoint origin;

    Fixed greekThreshold = 0; // the preferences at the beginning of the run
    Fixed antialiasLevel = 0;
    Fixed greekScale = kFixedOne;
    double pageScale = 1; // pixels of the port per point of the page, whatever matrices the content uses
    bool calColor = false;

    // The update area, in pixels of the port, if it must be made white before the first mark (kRunErase). Has
    // no value if that is done, or is not needed.
    std::optional<Rect16> pendingErase;
};

// The progress of an operator that takes several slices, such as a large image. The machine calls the
// operator again in the next slice, with the same operands.
struct PDContinuation {
    void* data = nullptr;
    // The procedure that frees `data`, or null if no operator is in progress.
    void (*abort)(PDContentMachine* machine, void* data) = nullptr;
};

// The graphics state that the port has when a run begins. The port gets it back when the run ends, whatever
// the content has changed.
class PDSavedPort {
public:
    void Save(DRWPort* port);          // `port` may be null
    void Restore(DRWPort* port);       // does nothing if `port` is not the one that was saved
    void Forget() { port_ = nullptr; } // call this if the port may have been deleted

private:
    DRWPort* port_ = nullptr; // null if nothing is to be restored
    int32_t level_ = 0;       // the number of graphics states that the port had before
};

struct PDContentMachine : PDRunContext, RTAllocated {
    PDContentMachine() = default;
    ~PDContentMachine();
    PDContentMachine(const PDContentMachine&) = delete;
    PDContentMachine& operator=(const PDContentMachine&) = delete;

    // --- The graphics state ---

    PDDrawState& State() { return states->Top(); }

    PDDrawStateStack* states = nullptr; // its own stack, or that of the machine in which it runs
    int stateBase = 1;                  // the depth of its first state; those below belong to other machines
    PDDrawState stateBefore;            // before the current instruction; set only if data can be missing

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

    const uint8_t* ip = nullptr;      // behind the last operand that was read
    PDListSegment* segment = nullptr; // the segment with the strings and records of the instruction

    bool IsDrawing() const { return Does(PDWork::Draw); }
    bool Does(PDWork any) const { return (runFlags & any) != PDWork::Nothing; }
    bool HasFlag(uint32_t flag) const { return flags & flag; }
    // Whether the client has ended the run.
    bool WasStopped() const { return canceled || stopRequested; }

    // Returns the record of the XObject. Returns null until SetXObject is called, and again when the content
    // is run with other resources. Inline images always have a record.
    PDXObjectRec* XObject(const PDXObjectRef* ref) const;
    PDXObjectRec* SetXObject(PDXObjectRef* ref, std::unique_ptr<PDXObjectRec> record);

    PDWork runFlags = PDWork::Nothing;
    bool executing = false;
    bool polling = false;       // whether the cancel procedure is called
    bool canceled = false;      // whether the cancel procedure has ended the run
    bool stopRequested = false; // whether an element, word or segment procedure has ended the run
    PDContinuation continuation;
    PDReplayer* replayer = nullptr; // receives the instructions of a replay (replay.h)

    // --- The content ---

    PDDisplayList list;
    PDContentPos executedTo;
    PDCompiler compiler;
    bool compiled = false; // whether the whole content has been compiled
    bool boxesKnown = false;
    int32_t xobjectCount = 0;

    PDMachineResources resources;

    // --- The run ---

    enum class RunState : uint8_t { Idle, Running, Finished } runState = RunState::Idle;
    bool waiting = false;              // whether the run needs data that has not arrived
    bool graphicsError = false;        // see PDContentStatus
    Rect16 changedRect = kEmptyRect16; // the marked area: a box around all elements except white paths
    std::vector<Rect16> updateRects;   // with kRunUpdateRects: the boxes of the XObjects so far
    PDSavedPort savedPort;
    PDXObjectStop xobjectStop;

    // The objects to which `states` and `tools` point, or null if they belong to another machine.
    std::unique_ptr<PDDrawStateStack> ownStates;
    std::unique_ptr<PDRunTools> ownTools;

private:
    template <class Value> Value Next() {
        Value value;
        memcpy(&value, ip, sizeof value);
        ip += sizeof value;
        return value;
    }
};

// Runs the display list from `position` until its end or the end of the slice, and updates `position`. If
// `polling` is true, the cancel procedure is called. Raises kContentReentered if the machine is already
// running.
void PDContentExecute(PDContentMachine* machine, PDContentPos* position, PDWork runFlags, bool polling);

// Copies the context of `outer` to `inner`, which is to run inside it, and the resources if `withResources`
// is true.
void PDContentMachineCopyState(PDContentMachine* inner, const PDContentMachine* outer, bool withResources);

void PDContentDiscardList(PDContentMachine* machine); // makes the next run compile the content again

// Passes an element to the client, if the run reports elements. If the client returns false, the run ends.
// `element` identifies the element for the client. It is -1 if the element has no record.
inline void PDContentReportElement(PDContentMachine* machine, PDElementKind kind, int32_t element) {
    if (machine->Does(PDWork::Elements) &&
        !machine->client.element(machine, kind, element, nullptr, machine->client.data))
        machine->stopRequested = true;
}

// Passes a problem to the machine's error procedure, and returns its result. Raises the problem if there is
// no machine or no such procedure.
RTBool PDContentReport(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);
// Reports that correct content is simplified or left out, such as features of later versions of PDF, or
// characters that no font has. This is never raised as an error, and not reported while the run collects
// words.
void PDContentReportSimplified(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);

// Calls the cancel procedure, and returns true if the run is canceled. Unless `forced` is true, the procedure
// is called at most every 30 ms. In between, the result is false.
bool PDContentMachinePollCancel(PDContentMachine* machine, bool forced);

void PDContentMachineAbortContinuation(PDContentMachine* machine);

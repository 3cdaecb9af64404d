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

#include <map>
#include <memory>
#include <optional>
#include <utility>

class PDReplayer;

// The tasks of a machine while it runs the content of a page, form, pattern or glyph, as flags.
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

// Base class of the data that the text operators store in PDRunTools.
struct PDTextStore {
    virtual ~PDTextStore() = default;
};

// The data that a page shares with all forms, patterns and glyphs in it.
struct PDRunTools {
    PDScratchPool scratch;
    PDFontUsage fontUsage;
    std::unique_ptr<PDTextStore> text; // created by the text operators when they first need it
    PDWorkLimit work;
    PDContentMachine* executing = nullptr; // the innermost machine that is being executed
};

// The client's procedure that receives the elements or the text of the content while a machine runs it. At
// most one of `element` and `word` is set.
struct PDRunClient {
    PDElementProc element = nullptr;
    PDWordProc word = nullptr;
    RTWord data = 0; // the client data of the procedure
};

// The parameters with which a machine runs its content. The machine of a form, pattern or glyph gets a copy
// of the parameters of the machine that runs it.
struct PDRunContext {
    LumDoc* lumDoc = nullptr;
    LumObj contentObj; // a page's dictionary or a content stream
    int32_t serial = 0;
    PDDocFonts* fonts = nullptr;

    RTFile* file = nullptr;
    bool progressiveFile = false; // whether the file is still arriving
    PDPoll cancel;                // if this returns true, the machine stops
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

    Fixed greekThreshold = 0; // the preferences when the run has begun
    Fixed antialiasLevel = 0;
    Fixed greekScale = kFixedOne;
    double pageScale = 1; // pixels of the port per point of the page, whatever matrices the content uses
    bool calColor = false;

    // The area, in pixels of the port, that must be made white before anything is drawn (kRunErase). This has
    // no value if that is not necessary, or was done already.
    std::optional<Rect16> pendingErase;
};

// The progress of an operator that takes several time slices, for example to draw a large image. The machine
// calls the operator again in the next slice, with the same operands.
struct PDContinuation {
    void* data = nullptr;
    // The procedure that frees `data`, or null if no operator is in progress.
    void (*abort)(PDContentMachine* machine, void* data) = nullptr;
};

// The graphics state that a port had before content was drawn on it. Restore gives it back to the port,
// whatever the content has changed.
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

    PDDrawStateStack* states = nullptr; // the machine's own stack, or that of the machine that runs it
    int stateBase = 1;       // the depth of the machine's first state; those below belong to others
    PDDrawState stateBefore; // before the current instruction; set only if data can be missing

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
    // Whether a procedure of the client has stopped the machine.
    bool WasStopped() const { return canceled || stopRequested; }

    // Returns the record of the XObject. Returns null until SetXObject is called, and again when the content
    // is run with other resources. Inline images always have a record.
    PDXObjectRec* XObject(const PDXObjectRef* ref) const;
    PDXObjectRec* SetXObject(PDXObjectRef* ref, std::unique_ptr<PDXObjectRec> record);

    PDWork runFlags = PDWork::Nothing;
    bool executing = false;
    bool polling = false;       // whether the cancel procedure is called
    bool canceled = false;      // whether the cancel procedure has stopped the machine
    bool stopRequested = false; // whether an element, word or segment procedure has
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
    // The resources that determine what is in the display list, by their category and name. A resource that
    // was missing is null.
    std::map<std::pair<RTAtom, RTAtom>, LumObj> compiledWith;

    // --- The run ---

    enum class RunState : uint8_t { Idle, Running, Finished } runState = RunState::Idle;
    bool waiting = false;              // whether the machine needs data that has not arrived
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

// Executes the machine's display list from `position` until its end, or until the time slice ends. Then
// `position` is where the next slice must continue. If `polling` is true, the client's cancel procedure is
// called in the meantime. Raises kContentReentered if the machine is already running.
void PDContentExecute(PDContentMachine* machine, PDContentPos* position, PDWork runFlags, bool polling);

// Copies the PDRunContext of `outer` to `inner`, the machine of a form, pattern or glyph that `outer` runs.
// If `withResources` is true, `inner` also uses the resources of `outer`.
void PDContentMachineCopyState(PDContentMachine* inner, const PDContentMachine* outer, bool withResources);

void PDContentDiscardList(PDContentMachine* machine); // makes the next run compile the content again

// Passes an element to the client's element procedure, if the machine reports elements (PDWork::Elements). If
// the procedure returns false, the machine stops. `element` identifies the element for the client. It is -1
// if the element has no record.
inline void PDContentReportElement(PDContentMachine* machine, PDElementKind kind, int32_t element) {
    if (machine->Does(PDWork::Elements) &&
        !machine->client.element(machine, kind, element, nullptr, machine->client.data))
        machine->stopRequested = true;
}

// Passes a problem to the machine's error procedure, and returns its result. Raises the problem if there is
// no machine or no such procedure.
RTBool PDContentReport(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);
// Reports that correct content is simplified or left out, such as features of later versions of PDF, or
// characters that no font has. Never raises an error, and reports nothing while the machine collects words
// (PDWork::Words).
void PDContentReportSimplified(PDContentMachine* machine, RTErrorCode code, const char* text = nullptr);

// Calls the client's cancel procedure, and returns whether the client has canceled the machine. Unless
// `forced` is true, calls the procedure at most once in 30 ms, and returns false in between.
bool PDContentMachinePollCancel(PDContentMachine* machine, bool forced);

void PDContentMachineAbortContinuation(PDContentMachine* machine);

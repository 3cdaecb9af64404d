// All execute procedures of a traced machine are replaced by one that writes the instruction as text and then
// calls the real procedure.
#include "content/trace.h"

#include "content/machine.h"
#include "objects/syntax/print_stream.h"

#include <algorithm>
#include <string>

namespace {

// An execute procedure gets only the machine and the operator, so Trace finds its callback and the
// depth in these variables, which all machines share.
PDTraceProc traceProc;
RTWord traceData;
int32_t traceDepth;

// Receives the output of the stream in Line. `clientData` is the string to append to, and
// returning `count` says that all bytes were taken.
int32_t Append(void* bytes, int32_t count, RTWord clientData) {
    reinterpret_cast<std::string*>(clientData)->append(static_cast<char*>(bytes), size_t(count));
    return count;
}

// Writes an instruction as text: its operands, followed by the operator.
class Line {
public:
    Line(PDContentMachine* machine, std::string* text)
        : machine_(*machine), stm_(RTProcStmWrOpen(Append, reinterpret_cast<RTWord>(text))) {}

    // Reads the operands through the machine, which moves `ip`, so the caller must restore it. The
    // letters in the operator's row tell the type and the order of the operands. A path gets no
    // keyword here, because AddPath has already written its operators.
    void Add(PDOperator code) {
        const PDOperatorRow& row = *PDContentOperatorRow(code);
        for (const char* letter = row.operands; *letter; letter++) AddOperand(*letter);
        if (code != op::Path) PSWriteCString(stm_.get(), row.keyword);
    }

private:
    void AddOperand(char letter) {
        switch (letter) {
        case 'f': return AddNumber(machine_.NextFixed());
        case 'u': return PSWriteDoubleSpace(stm_.get(), machine_.NextDouble());
        case 'C': return AddNumbers();
        case 'P': return AddColorOrPattern();
        case 'L':
        case 'F': return AddName(machine_.NextInt16());
        case 'X': return AddName(machine_.NextRecord<PDXObjectRef>()->name);
        case 's': return AddString(uint16_t(machine_.NextInt16()));
        case 't': return AddString(machine_.NextRecord<PDTextShowRec>()->body);
        case 'T':
            return AddArray(machine_.segment->At<PDArrayRec>(machine_.NextRecord<PDTextShowRec>()->body));
        case 'a': return AddArray(machine_.NextRecord<PDArrayRec>());
        case 'p': return AddPath(machine_.NextRecord<PDPathRec>());
        default: PSWriteIntSpace(stm_.get(), machine_.NextInt16());
        }
    }

    void AddNumber(Fixed number) { PSWriteFixedSpace(stm_.get(), number); }
    void AddNumbers() {
        for (int count = machine_.NextInt16(); count > 0; count--) AddNumber(machine_.NextFixed());
    }
    void AddName(RTAtom name) {
        if (name != kNoAtom) PSPrintf(stm_.get(), "/%a ", name);
    }
    void AddColorOrPattern() {
        // The pattern is stored before the numbers but belongs behind them in the text, as in "0.5
        // 0.2 /P1 scn". So it is read first and written last.
        const RTAtom pattern = machine_.NextInt16();
        AddNumbers();
        if (pattern) AddName(pattern);
    }
    void AddString(uint16_t offset) {
        int length;
        const uint8_t* bytes = machine_.segment->String(offset, &length);
        WritePSString(stm_.get(), bytes, length, false, INT16_MAX);
        PSPutSpace(stm_.get());
    }
    void AddArray(PDArrayRec* array) {
        PSPutChar(stm_.get(), '[');
        // An element is either the offset of a string in the segment or a number, as in the
        // operand of TJ.
        for (const PDOperand& element : array->Elements()) {
            if (element.kind == PDOperandKind::String) {
                AddString(uint16_t(element.value));
            } else {
                PSWriteDoubleSpace(stm_.get(), element.Number());
            }
        }
        PSWriteCString(stm_.get(), "] ");
    }

    void AddPath(const PDPathRec* path) {
        const uint8_t* behind = machine_.ip;
        // The segments of a path are encoded like instructions. Pointing `ip` at them lets Add
        // write them too. Afterwards, `ip` must return to the place behind the path's operand.
        machine_.ip = path->Segments();
        for (const uint8_t* end = machine_.ip + path->length; machine_.ip < end;) {
            Add(PDOperator(machine_.NextInt16()));
            PSPutChar(stm_.get(), '\n');
        }
        machine_.ip = behind;
        AddPainting(path->flags);
    }
    // Writes the clipping operator first, as a content stream has it before the painting operator.
    // The keyword for painting is found by a search: it belongs to the row that has the same check
    // as op::Fill and whose argument equals the flags without the clip bits. If no row matches, no
    // painting operator is written.
    void AddPainting(uint16_t flags) {
        constexpr uint16_t kClips = kPathClip | kPathEOClip;
        if (flags & kClips) PSWriteCString(stm_.get(), flags & kPathClip ? "W\n" : "W*\n");
        for (PDOperator code = 1; code < op::Count; code++) {
            const PDOperatorRow& row = *PDContentOperatorRow(code);
            const bool paints = row.check == PDContentOperatorRow(op::Fill)->check;
            if (paints && row.argument == (flags & ~kClips)) return PSWriteCString(stm_.get(), row.keyword);
        }
    }

    PDContentMachine& machine_;
    RTStmPtr stm_;
};

void Trace(PDContentMachine* machine, PDOperator code) {
    // Whether the last instruction was interrupted because data was missing. When this instruction is
    // executed again, it is not traced a second time. But if it draws a form or glyph, the instructions
    // inside the form or glyph are traced again.
    static bool wasInterrupted = false;
    // An error unwinds through all enclosing calls of Trace, so the outermost instruction is the
    // one that is repeated. That is why the flag counts only at depth 0.
    const bool isRepeated = machine->continuation.abort || (wasInterrupted && traceDepth == 0);
    wasInterrupted = false;
    if (!isRepeated) {
        const uint8_t* operands = machine->ip;
        std::string text;
        // The temporary Line is destroyed at the end of this statement, and its stream with it, so
        // the text is complete before `traceProc` gets it.
        Line(machine, &text).Add(code);
        traceProc(text.c_str(), traceDepth, traceData);
        // Writing the text consumed the operands. The real procedure must find them again.
        machine->ip = operands;
    }
    traceDepth++;
    // Also runs when the procedure throws. Without it, an interrupted instruction would leave the
    // depth too high for all later ones.
    const AtExit back([] { traceDepth--; });
    try {
        // Takes the procedure from the shared table, because `machine->execute` leads back to
        // Trace.
        PDContentExecuteTable()->procs[code](machine, code);
    } catch (const RTError& error) {
        wasInterrupted = error.code == kErrorNotThereYet;
        throw;
    }
}

} // namespace

void PDContentMachineTrace(PDContentMachine* machine, PDTraceProc procedure, RTWord clientData) {
    // Static because the machine keeps a pointer to the table after this function returns.
    static const PDExecuteTable table = [] {
        PDExecuteTable all;
        std::fill_n(all.procs, int(op::Count), Trace);
        return all;
    }();
    traceProc = procedure;
    traceData = clientData;
    machine->execute = procedure ? &table : PDContentExecuteTable();
}

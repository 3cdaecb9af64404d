// Instructions for conditions, jumps and functions, and for defining new instructions.
#include "fontengine/truetype/local_state.h"

#include <algorithm>

namespace {

using State = FETTLocalState;

enum Opcode : uint8_t {
    kELSE = 0x1B,
    kFDEF = 0x2C,
    kENDF = 0x2D,
    kNPUSHB = 0x40,
    kNPUSHW = 0x41,
    kIF = 0x58,
    kEIF = 0x59,
    kIDEF = 0x89,
    kPUSHB = 0xB0,
    kPUSHW = 0xB8,
    kMDRP = 0xC0,
};

// Skips an instruction and the numbers that follow it in the program. Returns its opcode.
uint8_t Skip(State& s) {
    if (s.ip == s.end) s.Panic();
    uint8_t opcode = *s.ip++;
    int count = 0;
    if (opcode == kNPUSHB || opcode == kNPUSHW) {
        if (s.ip == s.end) s.Panic();
        count = *s.ip++ << (opcode == kNPUSHW);
    } else if (opcode >= kPUSHB && opcode < kMDRP) {
        count = ((opcode & 7) + 1) << (opcode >= kPUSHW);
    }
    if (s.end - s.ip < count) s.Panic();
    s.ip += count;
    return opcode;
}

// Skips the rest of a branch, up to the end of its EIF. With `stopAtElse`, also stops after the ELSE of the
// same IF.
void SkipBranch(State& s, bool stopAtElse) {
    for (int depth = 1; depth > 0;) {
        s.Spend(1);
        uint8_t opcode = Skip(s);
        if (opcode == kIF) depth++;
        if (opcode == kEIF || (opcode == kELSE && stopAtElse && depth == 1)) depth--;
    }
}

// Jumps to another position in the running code. `offset` is relative to the opcode of the jump instruction.
void Jump(State& s, int32_t offset) {
    int64_t target = s.ip - s.start - 1 + int64_t(offset);
    if (target < 0 || target > s.end - s.start) s.Panic();
    s.ip = s.start + target;
}

void JumpIf(State& s, bool wanted) {
    bool condition = s.Pop() != 0;
    int32_t offset = s.Pop();
    if (condition == wanted) Jump(s, offset);
}

// Returns the code of a function or instruction that the font defines, and skips it. The code ends at the
// next ENDF. The program of a glyph cannot contain definitions, because it does not stay in memory.
FETTFuncDef Define(State& s) {
    if (s.program == kGlyphProgram) s.Panic();
    FETTFuncDef body;
    body.start = s.ip;
    do {
        s.Spend(1);
        body.end = s.ip;
    } while (Skip(s) != kENDF);
    return body;
}

void DefineFunction(State& s) {
    uint32_t number = uint32_t(s.Pop());
    if (number >= s.global.functions.size()) s.Panic();
    s.global.functions[number] = Define(s);
}

void CallFunction(State& s, int32_t count) {
    uint32_t number = uint32_t(s.Pop());
    if (number >= s.global.functions.size() || !s.global.functions[number].start) s.Panic();
    s.Call(s.global.functions[number], count);
}

auto FindInstruction(State& s, uint8_t opcode) {
    auto& all = s.global.instructions;
    return std::find_if(all.begin(), all.end(), [&](auto& one) { return one.opcode == opcode; });
}

void DefineInstruction(State& s) {
    uint8_t opcode = uint8_t(s.Pop());
    FETTFuncDef body = Define(s);
    auto known = FindInstruction(s, opcode);
    if (known != s.global.instructions.end())
        known->body = body;
    else if (int(s.global.instructions.size()) < s.global.maxInstructions)
        s.global.instructions.push_back({opcode, body});
    else
        s.Panic();
}

void CallInstruction(State& s) {
    auto known = FindInstruction(s, s.opcode);
    if (known == s.global.instructions.end()) s.Panic();
    s.Call(known->body, 1);
}

constexpr FETTInstruction kInstructions[] = {
    // IF, ELSE, EIF. The instruction ELSE is reached only if the branch before it was executed. So it skips
    // the branch that follows it.
    {0x58, 0x58, 1, 0,
     [](State& s) {
         if (s.Pop() == 0) SkipBranch(s, true);
     }},
    {0x1B, 0x1B, 0, 0, [](State& s) { SkipBranch(s, false); }},
    {0x59, 0x59, 0, 0, [](State&) {}},
    // JMPR, JROT, JROF
    {0x1C, 0x1C, 1, 0, [](State& s) { Jump(s, s.Pop()); }},
    {0x78, 0x78, 2, 0, [](State& s) { JumpIf(s, true); }},
    {0x79, 0x79, 2, 0, [](State& s) { JumpIf(s, false); }},
    // FDEF, CALL, LOOPCALL
    {0x2C, 0x2C, 1, 0, DefineFunction},
    {0x2B, 0x2B, 1, 0, [](State& s) { CallFunction(s, 1); }},
    {0x2A, 0x2A, 2, 0,
     [](State& s) {
         CallFunction(s, s.top[-2]);
         s.Pop();
     }},
    // IDEF, with which a font defines instructions, and the opcodes that these instructions can have.
    {0x89, 0x89, 1, 0, DefineInstruction},
    {0x83, 0x84, 0, 0, CallInstruction},
    {0x91, 0xAF, 0, 0, CallInstruction},
};

} // namespace

void FETTLocalState::Call(const FETTFuncDef& body, int32_t count) {
    if (count <= 0) return;
    if (callDepth == kMaxCalls) Panic();
    callers[callDepth++] = {ip, start, end, count - 1};
    ip = start = body.start;
    end = body.end;
}

constinit const std::span<const FETTInstruction> kFETTFlowInstructions = kInstructions;

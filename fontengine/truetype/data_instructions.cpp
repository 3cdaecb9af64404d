// Instructions for the stack, arithmetic, storage, control values, and the parameters of the graphics state.
#include "fontengine/truetype/local_state.h"

#include <cstring>
#include <functional>

namespace {

using State = FETTLocalState;

// --- Stack -----------------------------------------------------------------

void PushBytes(State& s, int count) {
    // `count` comes from the program, so it can be more than the bytes that are left.
    if (s.end - s.ip < count) s.Panic();
    s.NeedRoom(count);
    s.Spend(count / 8);
    for (int i = 0; i < count; i++) s.Push(*s.ip++);
}

void PushWords(State& s, int count) {
    if (s.end - s.ip < 2 * count) s.Panic();
    s.NeedRoom(count);
    s.Spend(count / 8);
    // The high byte comes first, and the cast restores the sign: 0xFF 0xFE is pushed as -2.
    for (int i = 0; i < count; i++, s.ip += 2) s.Push(int16_t(s.ip[0] << 8 | s.ip[1]));
}

int CountByte(State& s) {
    if (s.ip == s.end) s.Panic();
    return *s.ip++;
}

// Returns the k-th entry of the stack, counted from the top.
int32_t* Entry(State& s, int32_t k) {
    // The top entry has k = 1. A k of 0 would mean the free place above it.
    if (k <= 0) s.Panic();
    s.Need(k);
    return s.top - k;
}

// Closes the gap and puts the entry on top: with k = 3, the stack 7 8 9 becomes 8 9 7. The value
// must be read before memmove overwrites it. With k = 1, nothing moves.
void MoveToTop(State& s, int32_t k) {
    int32_t* entry = Entry(s, k);
    int32_t value = *entry;
    s.Spend(k / 8);
    std::memmove(entry, entry + 1, size_t(k - 1) * sizeof(int32_t));
    s.top[-1] = value;
}

// --- Arithmetic --------------------------------------------------------------

template <class Operation> void Binary(State& s, Operation operation) {
    // The top is the right operand, so SUB computes the lower entry minus the top one. The result
    // replaces the lower entry, which leaves the stack one entry shorter.
    int32_t b = s.Pop();
    s.top[-1] = operation(s.top[-1], b);
}

template <class Operation> void Unary(State& s, Operation operation) { s.top[-1] = operation(s.top[-1]); }

// Rounds to whole pixels, whatever rounding the program has set. The bit kPixel is then the lowest
// bit of the number of pixels: 90 becomes 64, which is odd, and 100 becomes 128, which is even.
bool IsOddPixel(const State& s, int32_t distance) { return s.Round(distance, 0, kRoundToGrid) & kPixel; }

// --- Storage, control values ---------------------------------------------------

void Store(State& s) {
    // The value lies above the index, so it must be popped first. A store without a matching entry
    // is ignored.
    int32_t value = s.Pop();
    if (int32_t* entry = s.Find(s.global.memory.storage, s.Pop())) *entry = value;
}

void ReadStored(State& s) {
    const int32_t* entry = s.Find(s.global.memory.storage, s.Pop());
    s.Push(entry ? *entry : 0);
}

// Pops a value and stores it as a control value, so that ReadControlValue returns the popped value as long as
// the projection vector is the same.
void WriteControlValue(State& s) {
    int32_t value = s.Pop();
    int32_t* entry = s.FindControlValue(s.Pop());
    if (!entry) return;
    // What ReadControlValue would return if the value were stored as it is. If 100 came back as
    // 125, 100 * 100 / 125 = 80 is stored instead, which is stretched to 100 again. When `read` is
    // 0, the division is impossible, and the value is stored unchanged.
    int32_t read = s.Stretched(value);
    *entry = read != 0 && read != value ? FEFixMul(value, FEFixDiv(value, read)) : value;
}

void GetControlValue(State& s) {
    int32_t index = s.Pop();
    s.Push(s.FindControlValue(index) ? s.ReadControlValue(index) : 0);
}

void WriteInFontUnits(State& s) {
    int32_t value = s.Pop();
    // Unlike WriteControlValue, this stores the scaled value without a correction for the
    // projection vector.
    if (int32_t* entry = s.FindControlValue(s.Pop())) *entry = s.global.scale(value);
}

// --- Parameters --------------------------------------------------------------

// Sets the period, phase and threshold of rounding, which are encoded in one byte.
void SetSuperRounding(State& s, bool at45) {
    // The top two bits select the period, the next two the phase, and the low four the threshold.
    // Without `at45`, the byte 0x48 gives the period 64, the phase 0 and the threshold 32, all in
    // 1/64 of a pixel.
    int code = s.Pop() & 0xFF;
    auto& super = s.params.super;
    constexpr int kReserved = 999;
    constexpr Frac kHalfRootOfTwo = 0x2D413CCD;
    int size = code >> 6;
    if (at45) {
        constexpr Frac periods[] = {kHalfRootOfTwo / 2, kHalfRootOfTwo, 2 * kHalfRootOfTwo, kReserved};
        super.period45 = periods[size];
        // A Frac has 30 bits after the point, and the shift by 24 leaves 6. Half a unit is added
        // first to round, so kHalfRootOfTwo becomes 45.
        super.period = (super.period45 + 0x800000) >> 24;
    } else {
        constexpr int periods[] = {kPixel / 2, kPixel, 2 * kPixel, kReserved};
        super.period = periods[size];
        super.mask = ~(super.period - 1);
    }
    int quarters = code >> 4 & 3, steps = code & 15;
    // For the period 64, the four phases are 0, 16, 32 and 48.
    super.phase = quarters == 2 ? (super.period + 1) >> 1 : (quarters * super.period + 2) >> 2;
    // The threshold is (steps - 4) eighths of the period, so it can be negative: with the period
    // 64, 8 steps give 32, and 1 step gives -24. 0 steps stand for the largest value below a full
    // period.
    super.threshold = steps ? (super.period * (steps - 4) + 4) >> 3 : super.period - 1;
    s.params.rounding = at45 ? kRoundSuper45 : kRoundSuper;
}

void SetSingleWidth(State& s) {
    s.params.singleWidth = int16_t(s.Pop());
    s.params.singleWidthValue = s.global.scale(s.params.singleWidth);
}

void SetScanType(State& s) {
    int32_t type = s.Pop();
    // Replaces the upper half of `scanControl` and keeps the lower one. An unknown type leaves the
    // setting as it is.
    if (type >= 0 && type <= 2) s.params.scanControl = (s.params.scanControl & 0xFFFF) | uint32_t(type) << 16;
}

// Sets how glyphs are hinted. Only the pre-program may do this.
void InstructControl(State& s) {
    // Both operands are popped even if the instruction has no effect, so the stack is the same in
    // every program.
    int32_t selector = s.Pop(), value = s.Pop();
    if (s.program != kPreProgram) return;
    if (selector == 1) s.global.hintingOff = value & 1;
    if (selector == 2) s.global.keepDefaults = value & 2;
}

void GetInformation(State& s) {
    constexpr int kVersion = 2;
    // Each bit of the selector asks one question, and the answers are combined: 5 gives 0x202 if
    // the transform is uneven.
    int32_t selector = s.Pop(), answer = 0;
    if (selector & 1) answer |= kVersion;
    if (selector & 2 && s.transform.rotated) answer |= 0x100;
    if (selector & 4 && s.transform.uneven) answer |= 0x200;
    s.Push(answer);
}

// Pushes the advance width that the glyph had before hinting.
void GetAdvance(State& s) {
    const TTSElement& glyph = s.zones[1];
    // With fewer points, `phantoms` would point before the start of the array.
    if (glyph.pointCount < kPhantomCount) s.Panic();
    const TTSPoint* phantoms = glyph.points + glyph.pointCount - kPhantomCount;
    s.Push(Sub(phantoms[kAdvance].scaled[kX], phantoms[kOrigin].scaled[kX]));
}

// The first two numbers of a row are the range of its opcodes. The next two count the entries that
// an instruction takes from the stack and those it leaves instead: DUP has 1 and 2, ADD has 2 and
// 1. Binary, Unary and others read top[-1] without a check of their own, so the counts must match
// the code. Instructions that push inline data have 0 for both, because their number varies, and
// call NeedRoom themselves.
constexpr FETTInstruction kInstructions[] = {
    {0x40, 0x40, 0, 0, [](State& s) { PushBytes(s, CountByte(s)); }},
    {0x41, 0x41, 0, 0, [](State& s) { PushWords(s, CountByte(s)); }},
    {0xB0, 0xB7, 0, 0, [](State& s) { PushBytes(s, (s.opcode & 7) + 1); }},
    {0xB8, 0xBF, 0, 0, [](State& s) { PushWords(s, (s.opcode & 7) + 1); }},
    // DUP, POP, CLEAR, SWAP, DEPTH, CINDEX, MINDEX, ROLL
    {0x20, 0x20, 1, 2, [](State& s) { s.Push(s.top[-1]); }},
    {0x21, 0x21, 1, 0, [](State& s) { s.Pop(); }},
    {0x22, 0x22, 0, 0, [](State& s) { s.top = s.stackStart; }},
    {0x23, 0x23, 2, 2, [](State& s) { std::swap(s.top[-1], s.top[-2]); }},
    {0x24, 0x24, 0, 1, [](State& s) { s.Push(int32_t(s.top - s.stackStart)); }},
    {0x25, 0x25, 1, 1,
     [](State& s) {
         // `k` counts from the entry below itself, so it has to be off the stack before Entry
         // looks.
         int32_t k = s.Pop();
         s.Push(*Entry(s, k));
     }},
    {0x26, 0x26, 1, 0, [](State& s) { MoveToTop(s, s.Pop()); }},
    {0x8A, 0x8A, 3, 3, [](State& s) { MoveToTop(s, 3); }},

    // LT, LTEQ, GT, GTEQ, EQ, NEQ, AND, OR
    {0x50, 0x50, 2, 1, [](State& s) { Binary(s, std::less()); }},
    {0x51, 0x51, 2, 1, [](State& s) { Binary(s, std::less_equal()); }},
    {0x52, 0x52, 2, 1, [](State& s) { Binary(s, std::greater()); }},
    {0x53, 0x53, 2, 1, [](State& s) { Binary(s, std::greater_equal()); }},
    {0x54, 0x54, 2, 1, [](State& s) { Binary(s, std::equal_to()); }},
    {0x55, 0x55, 2, 1, [](State& s) { Binary(s, std::not_equal_to()); }},
    {0x5A, 0x5A, 2, 1, [](State& s) { Binary(s, std::logical_and()); }},
    {0x5B, 0x5B, 2, 1, [](State& s) { Binary(s, std::logical_or()); }},
    // ADD, SUB, DIV, MUL, MAX, MIN
    {0x60, 0x60, 2, 1, [](State& s) { Binary(s, Add); }},
    {0x61, 0x61, 2, 1, [](State& s) { Binary(s, Sub); }},
    {0x62, 0x62, 2, 1, [](State& s) { Binary(s, TTSDiv26); }},
    {0x63, 0x63, 2, 1, [](State& s) { Binary(s, TTSMul26); }},
    {0x8B, 0x8B, 2, 1, [](State& s) { Binary(s, [](int32_t a, int32_t b) { return std::max(a, b); }); }},
    {0x8C, 0x8C, 2, 1, [](State& s) { Binary(s, [](int32_t a, int32_t b) { return std::min(a, b); }); }},
    // ODD, EVEN, NOT, ABS, NEG, FLOOR, CEILING
    {0x56, 0x56, 1, 1, [](State& s) { s.top[-1] = IsOddPixel(s, s.top[-1]); }},
    {0x57, 0x57, 1, 1, [](State& s) { s.top[-1] = !IsOddPixel(s, s.top[-1]); }},
    {0x5C, 0x5C, 1, 1, [](State& s) { Unary(s, std::logical_not()); }},
    {0x64, 0x64, 1, 1, [](State& s) { Unary(s, [](int32_t a) { return a < 0 ? Negate(a) : a; }); }},
    {0x65, 0x65, 1, 1, [](State& s) { Unary(s, Negate); }},
    {0x66, 0x66, 1, 1, [](State& s) { Unary(s, FloorToPixel); }},
    {0x67, 0x67, 1, 1,
     [](State& s) { Unary(s, [](int32_t a) { return FloorToPixel(Add(a, kPixel - 1)); }); }},
    // ROUND, NROUND
    {0x68, 0x6B, 1, 1,
     [](State& s) {
         // The low two bits of the opcode select the compensation, so 0x6A uses compensations[2].
         // NROUND does the same, but passes kRoundOff instead of the current rounding.
         s.top[-1] = s.Round(s.top[-1], s.global.compensations[s.opcode & 3], s.params.rounding);
     }},
    {0x6C, 0x6F, 1, 1,
     [](State& s) { s.top[-1] = s.Round(s.top[-1], s.global.compensations[s.opcode & 3], kRoundOff); }},

    // WS, RS, WCVTP, WCVTF, RCVT
    {0x42, 0x42, 2, 0, Store},
    {0x43, 0x43, 1, 1, ReadStored},
    {0x44, 0x44, 2, 0, WriteControlValue},
    {0x70, 0x70, 2, 0, WriteInFontUnits},
    {0x45, 0x45, 1, 1, GetControlValue},

    // SMD, SCVTCI, SSWCI, SSW, FLIPON, FLIPOFF, SDB, SDS
    {0x1A, 0x1A, 1, 0, [](State& s) { s.params.minimumDistance = s.Pop(); }},
    {0x1D, 0x1D, 1, 0, [](State& s) { s.params.controlValueCutIn = s.Pop(); }},
    {0x1E, 0x1E, 1, 0, [](State& s) { s.params.singleWidthCutIn = s.Pop(); }},
    {0x1F, 0x1F, 1, 0, SetSingleWidth},
    {0x4D, 0x4D, 0, 0, [](State& s) { s.params.autoFlip = true; }},
    {0x4E, 0x4E, 0, 0, [](State& s) { s.params.autoFlip = false; }},
    {0x5E, 0x5E, 1, 0, [](State& s) { s.params.deltaBase = int16_t(s.Pop()); }},
    {0x5F, 0x5F, 1, 0, [](State& s) { s.params.deltaShift = int16_t(s.Pop()); }},
    // RTG, RTHG, RTDG, RDTG, RUTG, ROFF, SROUND, S45ROUND
    {0x18, 0x18, 0, 0, [](State& s) { s.params.rounding = kRoundToGrid; }},
    {0x19, 0x19, 0, 0, [](State& s) { s.params.rounding = kRoundToHalfGrid; }},
    {0x3D, 0x3D, 0, 0, [](State& s) { s.params.rounding = kRoundToDoubleGrid; }},
    {0x7D, 0x7D, 0, 0, [](State& s) { s.params.rounding = kRoundDownToGrid; }},
    {0x7C, 0x7C, 0, 0, [](State& s) { s.params.rounding = kRoundUpToGrid; }},
    {0x7A, 0x7A, 0, 0, [](State& s) { s.params.rounding = kRoundOff; }},
    {0x76, 0x77, 1, 0, [](State& s) { SetSuperRounding(s, s.opcode & 1); }},
    // SCANCTRL, SCANTYPE, INSTCTRL
    {0x85, 0x85, 1, 0,
     [](State& s) { s.params.scanControl = (s.params.scanControl & 0xFFFF0000) | uint32_t(s.Pop()); }},
    {0x8D, 0x8D, 1, 0, SetScanType},
    {0x8E, 0x8E, 2, 0, InstructControl},

    // MPPEM, MPS, GETINFO. MPS, the size in points, is always 0, because devices have no physical resolution
    // here.
    {0x4B, 0x4B, 0, 1, [](State& s) { s.Push(s.PixelsPerEm()); }},
    {0x4C, 0x4C, 0, 1, [](State& s) { s.Push(0); }},
    {0x88, 0x88, 1, 1, GetInformation},
    {0x28, 0x28, 0, 1, GetAdvance},

    // DEBUG, SANGW and AA only pop their operand.
    {0x4F, 0x4F, 1, 0, [](State& s) { s.Pop(); }},
    {0x7E, 0x7F, 1, 0, [](State& s) { s.Pop(); }},
};

} // namespace

// The span refers to a static array, so it stays valid as long as the program runs. constinit
// ensures that it is set before any dynamic initialization.
constinit const std::span<const FETTInstruction> kFETTDataInstructions = kInstructions;

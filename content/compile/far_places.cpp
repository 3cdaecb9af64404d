/*
 * Compiles paths and lines of text whose coordinates are too large for 16.16 numbers. A path with
 * such a number is collected in `farPath` as 64-bit numbers in units of 1/65536; when it is
 * painted, user space is moved or scaled around it by Concat instructions, which are undone
 * afterwards. For text, the operators that place a line update its place in the compiler, and a
 * far one is written as a text matrix relative to a moved origin. That origin stays in force
 * across operators until a near line or the end of the text object takes it back.
 */
#include "content/compile/far_places.h"

#include "content/compile/checks.h"
#include "content/machine.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace {

// A line of text that begins farther away could end beyond the range.
constexpr double kFarLine = 24000;

bool Fits(int64_t number) { return std::abs(number) <= kPDFarthest; }

std::span<PDOperand> OperandsOf(PDContentMachine* machine, const PDOperatorRow& row) {
    return machine->compiler.operands.Last(int(strlen(row.operands)));
}

int64_t NumberOf(const PDOperand& operand) {
    // Called for integers, too, since it refuses what is not a number. The integer 40000 becomes
    // 2,621,440,000, which 32 bits with a sign cannot hold.
    const Fixed near = PDContentOperandCoerce(operand);
    if (operand.kind == PDOperandKind::Integer) return int64_t(operand.value) * kFixedOne;
    return Fits(operand.value) ? near : operand.value;
}

// --- Moving user space --------------------------------------------------------

void PutMatrix(PDContentMachine* machine, PDOperator code, std::initializer_list<Fixed> numbers) {
    machine->list.PutOperator(code);
    for (const Fixed number : numbers) machine->list.Put32(number);
}

void MoveOrigin(PDContentMachine* machine, PDOrigin from, PDOrigin to) {
    // The numbers of Concat are 16.16 as well, so a way of 40000 takes two steps, 32767 and 7233.
    // Equal origins write nothing.
    constexpr int32_t kStep = 0x7FFF;
    while (from != to) {
        const PDOrigin step = {std::clamp(to.h - from.h, -kStep, kStep),
                               std::clamp(to.v - from.v, -kStep, kStep)};
        PutMatrix(machine, op::Concat, {kFixedOne, 0, 0, kFixedOne, IntToFixed(step.h), IntToFixed(step.v)});
        from = {from.h + step.h, from.v + step.v};
    }
}

void Scale(PDContentMachine* machine, Fixed factor) {
    if (factor != kFixedOne) PutMatrix(machine, op::Concat, {factor, 0, 0, factor, 0, 0});
}

// --- Paths -------------------------------------------------------------------

// The numbers of a path, which lie between these.
struct Extent {
    int64_t low = INT64_MAX, high = INT64_MIN;

    void Add(int64_t number) {
        low = std::min(low, number);
        high = std::max(high, number);
    }
    int64_t Size() const { return std::max(std::abs(low), std::abs(high)); }
    // The middle, if the path would be out of reach otherwise and is not from there.
    int32_t Origin() const {
        // From the middle, both ends are within reach only if they lie at most twice kPDFarthest
        // apart. Numbers from 40000 to 40100 give 40050, and leave at most 50 on either side.
        return Size() > kPDFarthest && high - low <= 2 * int64_t(kPDFarthest)
                   ? int32_t((low + (high - low) / 2) / kFixedOne)
                   : 0;
    }
};

template <class Visit> void ForEachSegment(const PDFarPath& path, Visit visit) {
    for (size_t at = 0; at < path.size();) {
        const auto code = PDOperator(path[at++]);
        const size_t count = strlen(PDContentOperatorRow(code)->operands);
        visit(code, std::span(path).subspan(at, count));
        at += count;
    }
}

// A rectangle becomes lines, because its size may be what is too large.
void Add(PDFarPath& path, PDOperator code, std::span<const int64_t> numbers) {
    if (code == op::Rectangle) {
        // A rectangle at 20000 that is 20000 wide ends at 40000. As corners, the numbers also
        // alternate between h and v, which the extents and the move rely on.
        const int64_t left = numbers[0], right = left + numbers[2];
        const int64_t bottom = numbers[1], top = bottom + numbers[3];
        path.insert(path.end(), {op::MoveTo, left, bottom, op::LineTo, right, bottom, op::LineTo, right, top,
                                 op::LineTo, left, top, op::ClosePath});
    } else {
        path.push_back(code);
        path.insert(path.end(), numbers.begin(), numbers.end());
    }
}

} // namespace

// The first far segment moves the near ones before it over to `farPath`, in their order. After
// that `path` is empty, and the loop does nothing as long as the following segments come here as
// well.
void PDAddFarSegment(PDContentMachine* machine, const PDOperatorRow& row) {
    PDCompiler& compiler = machine->compiler;
    int64_t numbers[6];
    // What was in reach so far.
    for (size_t at = 0; at < compiler.path.size();) {
        PDOperator code;
        memcpy(&code, compiler.path.data() + at, sizeof code);
        at += sizeof code;
        const size_t count = strlen(PDContentOperatorRow(code)->operands);
        for (size_t i = 0; i < count; i++, at += sizeof(Fixed)) {
            Fixed number;
            memcpy(&number, compiler.path.data() + at, sizeof number);
            numbers[i] = number;
        }
        Add(compiler.farPath, code, {numbers, count});
    }
    compiler.path.clear();

    const std::span<PDOperand> operands = OperandsOf(machine, row);
    std::ranges::transform(operands, numbers, NumberOf);
    Add(compiler.farPath, row.code, {numbers, operands.size()});
    compiler.operands.Drop(int(operands.size()));
}

void PDPutFarPath(PDContentMachine* machine, uint16_t flags) {
    const PDFarPath path = std::exchange(machine->compiler.farPath, {});
    Extent h, v;
    ForEachSegment(path, [&](PDOperator, std::span<const int64_t> numbers) {
        for (size_t i = 0; i < numbers.size(); i++) (i % 2 ? v : h).Add(numbers[i]);
    });
    // A line that is scaled gets another width, so a stroked path is moved. The other ones may well have
    // corners on both sides that are far outside of any page.
    constexpr int kMostScale = 32; // whose reciprocal is a short decimal number
    const bool isStroked = flags & kPathStroke;
    const PDOrigin origin = isStroked ? PDOrigin{h.Origin(), v.Origin()} : PDOrigin();
    // Doubled until the largest number fits, but not beyond 32; what is still too far then is
    // clamped below.
    int scale = 1;
    while (!isStroked && scale < kMostScale && std::max(h.Size(), v.Size()) / scale > kPDFarthest) scale *= 2;

    PDBytes near;
    bool isCut = false;
    const auto append = [&](const auto& value) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
        near.insert(near.end(), bytes, bytes + sizeof value);
    };
    ForEachSegment(path, [&](PDOperator code, std::span<const int64_t> numbers) {
        append(code);
        for (size_t i = 0; i < numbers.size(); i++) {
            // The origin is in whole units, so it is brought to the units of the path first. One
            // of the two is always neutral: a stroke has scale 1, other paths have origin 0.
            const int64_t number = (numbers[i] - int64_t(i % 2 ? origin.v : origin.h) * kFixedOne) / scale;
            isCut |= isStroked && !Fits(number);
            append(Fixed(std::clamp<int64_t>(number, -kPDFarthest, kPDFarthest)));
        }
    });
    if (isCut) PDContentReportSimplified(machine, kContentTooFar);

    MoveOrigin(machine, {}, origin);
    Scale(machine, IntToFixed(scale));
    PDPutPath(machine, flags, near);
    // Exact, because the scale is a power of two: 65536 / 32 is 2048, so both matrices multiply to
    // one.
    Scale(machine, kFixedOne / scale);
    MoveOrigin(machine, origin, {});
}

// --- Text --------------------------------------------------------------------

namespace {

// What is farther away than any page is large stays behind, and so does the way there.
int32_t Whole(double number) { return int32_t(std::clamp(number, -1e6, 1e6)); }

void MoveLine(PDLinePlace& line, double h, double v) {
    // The move is in the units of the line's matrix: with a = 2, a move of 10 in h adds 20.
    line.h += line.a * h + line.c * v;
    line.v += line.b * h + line.d * v;
}

// Follows an operator with these operands.
void Follow(PDLinePlace& line, PDOperator code, const double* numbers) {
    switch (code) {
    // The origin survives because the instructions that take it back have yet to be written, by
    // the caller.
    case op::BeginText: line = {.leading = line.leading, .origin = line.origin}; break;
    case op::Leading: line.leading = numbers[0]; break;
    case op::TextMatrix:
        line = {numbers[0], numbers[1], numbers[2],   numbers[3],
                numbers[4], numbers[5], line.leading, line.origin};
        break;
    case op::MoveLineSetLeading: line.leading = -numbers[1]; [[fallthrough]];
    case op::MoveLine: MoveLine(line, numbers[0], numbers[1]); break;
    case op::NextLine: MoveLine(line, 0, -line.leading); break;
    default: break;
    }
}

} // namespace

void PDContentCheckLine(PDContentMachine* machine, const PDOperatorRow& row) {
    PDLinePlace& line = machine->compiler.line;
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    double numbers[6] = {};
    std::ranges::transform(operands, numbers,
                           [](const PDOperand& operand) { return double(NumberOf(operand)) / kFixedOne; });
    // Done for near operators as well, because later relative moves build on this place.
    Follow(line, row.code, numbers);
    const bool isFar = std::abs(line.h - line.origin.h) > kFarLine ||
                       std::abs(line.v - line.origin.v) > kFarLine || std::ranges::any_of(operands, PDIsFar);
    // A text matrix is absolute in user space, so it has to be rewritten under a moved origin even
    // if it is near. Relative moves stay right without that.
    const bool setsPlace = row.code == op::TextMatrix && line.origin != PDOrigin();
    const bool isPlaced = row.code != op::Leading && row.code != op::BeginText && row.code != op::EndText;
    if (!isPlaced || (!isFar && !setsPlace)) {
        PDContentCheckOperands(machine, row);
        // At both ends of a text object; the first is for one without its end.
        if (!isPlaced && row.code != op::Leading) MoveOrigin(machine, std::exchange(line.origin, {}), {});
        return;
    }
    // The text matrix written below does not set the leading, so this has to.
    if (row.code == op::MoveLineSetLeading) {
        machine->list.PutOperator(op::Leading);
        machine->list.Put32(DoubleToFixed(line.leading));
    }
    const bool isNear = std::abs(line.h) <= kFarLine && std::abs(line.v) <= kFarLine;
    // For a line at 40000.5 5, the origin is 40000 5 and the matrix gets 0.5 0. Limiting the
    // origin to a million bounds the steps of MoveOrigin at 31 from zero.
    const PDOrigin origin = isNear ? PDOrigin() : PDOrigin{Whole(line.h), Whole(line.v)};
    MoveOrigin(machine, std::exchange(line.origin, origin), origin);
    PutMatrix(machine, op::TextMatrix,
              {DoubleToFixed(line.a), DoubleToFixed(line.b), DoubleToFixed(line.c), DoubleToFixed(line.d),
               DoubleToFixed(line.h - origin.h), DoubleToFixed(line.v - origin.v)});
    machine->compiler.operands.Drop(int(operands.size()));
}

/*
 * Checks the operands that the compiler has collected on its stack, and turns them into
 * instructions of the display list. An instruction is an operator code followed by its values;
 * larger data goes into records, and the instruction holds their 16-bit offsets. Path segments
 * gather in compiler.path until a painting operator makes one record of them, together with the
 * clip flag that waits in compiler.clip. An array is collected above a mark on the stack and then
 * becomes a single operand. After an error CompileOperator resets the list and the stack, but not
 * the path or the other compiler fields.
 */
#include "content/compile/checks.h"

#include "content/machine.h"
#include "content/resources/resources.h"
#include "objects/syntax/real_digits.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

namespace {

constexpr int kMaxComponents = 4;
constexpr Fixed kLargestNumber = 0x7FFFFFFE;
constexpr Fixed kFarthest = 0x7F9BFFFE;     // the limit of real numbers that are not in user space
constexpr int32_t kLargestInteger = 0x7FFF; // the largest integer that fits a 16.16 number

// Returns an operand as a number in user space.
double PlaceOf(const PDOperand& operand) {
    switch (operand.kind) {
    case PDOperandKind::Real: return FixedToDouble(operand.value);
    // A real number too large for 16.16 arrives as an integer with its fraction in `more`, in
    // units of 1/65536: 40000.5 is 40000 with 32768.
    case PDOperandKind::Integer: return operand.value + FixedToDouble(operand.more);
    default: Raise(kContentOperandKind);
    }
}

// Returns the last operands on the stack, one for each letter in `row.operands`.
std::span<PDOperand> OperandsOf(PDContentMachine* machine, const PDOperatorRow& row) {
    // The span points into the stack itself, so callers drop the operands after they have used
    // them.
    return machine->compiler.operands.Last(int(strlen(row.operands)));
}

void PutXObjectRef(PDContentMachine* machine, RTAtom name) {
    // The record is added before its offset can be written. It holds just the name, so the object
    // is not looked up here.
    machine->list.Put16(machine->list.AddRecord(PDXObjectRef{name, 0, -1}));
    machine->xobjectCount++;
}

void PutOperand(PDContentMachine* machine, char letter, const PDOperand& operand) {
    PDDisplayList& list = machine->list;
    switch (letter) {
    case 'f': return list.Put32(PDContentOperandCoerce(operand));
    case 'u': return list.PutDouble(PlaceOf(operand));
    case 's': return list.Put16(PDOperandValue(operand, PDOperandKind::String));
    case 'a': return list.Put16(PDOperandValue(operand, PDOperandKind::Array));
    case 'L':
    case 'F': return list.Put16(operand.value);
    case 'X': return PutXObjectRef(machine, RTAtom(operand.value));
    default: // a digit
        const int32_t value = PDOperandValue(operand, PDOperandKind::Integer);
        // The digit is the largest value allowed: for the letter '2', an operand of 2 passes and 3
        // raises an error.
        if (value > letter - '0') Raise(kContentOperandBound);
        list.Put16(value);
    }
}

void PutNumbers(PDContentMachine* machine, std::span<PDOperand> numbers) {
    // The count comes first, because the number of components varies and the operator code does
    // not tell it.
    machine->list.Put16(int(numbers.size()));
    for (const PDOperand& number : numbers) machine->list.Put32(PDContentOperandCoerce(number));
}

// Returns the first `count` operands, which are the components of a color. If there are more than
// kMaxComponents, reports that and returns only the first ones.
std::span<PDOperand> ColorOperands(PDContentMachine* machine, int count) {
    if (count > kMaxComponents) PDContentReport(machine, kContentManyComponents);
    return machine->compiler.operands.All().first(size_t(std::min(count, kMaxComponents)));
}

bool IsString(const PDOperand& operand) { return operand.kind == PDOperandKind::String; }
bool IsLarge(const PDOperand& operand) {
    // Widened to 64 bits because the absolute value of the smallest 32-bit integer does not fit 32
    // bits.
    return operand.kind == PDOperandKind::Integer && std::abs(int64_t(operand.value)) > kLargestInteger;
}

bool PatternCanBeUsed(PDContentMachine* machine, RTAtom name) {
    const LumObj object = PDContentMachineGetResource(machine, atom::Pattern, name);
    // The result is noted before any check, so compiledWith also has an entry for a name that was
    // not found.
    machine->compiledWith[{atom::Pattern, name}] = object;
    if (LumObjIsNull(object)) {
        PDContentReportMissing(machine, kContentPatternMissing, atom::Pattern, name);
        return false;
    }
    // A pattern that cannot be acquired still counts as usable if it has a shading.
    // PDContentCheckPatternColor leaves out the operator if this function returns false.
    if (PDAcquire<PDPattern>(object, machine)) return true;
    if (!LumObjIsNull(PDPatternGetShading(object))) return true; // PDAcquire has reported the shading
    PDContentReport(machine, kContentPatternFailed);
    return false;
}

} // namespace

// Limits a number to the 16.16 range instead of raising an error: 40000 becomes 32767.0. Integers
// below -32767 become kFixedMin, which PDContentCheckDash recognizes as out of range. Operands
// that are not numbers raise an error.
Fixed PDContentOperandCoerce(const PDOperand& operand) {
    switch (operand.kind) {
    case PDOperandKind::Real: return std::clamp(operand.value, -kFarthest, kFarthest);
    case PDOperandKind::Integer:
        if (operand.value >= 0x7FFF) return IntToFixed(0x7FFF);
        return operand.value < -0x7FFF ? kFixedMin : IntToFixed(operand.value);
    default: Raise(kContentOperandKind);
    }
}

// The kind must match exactly. A real 2.0 is refused where an integer is required.
int32_t PDOperandValue(const PDOperand& operand, PDOperandKind kind) {
    if (operand.kind != kind) Raise(kContentOperandKind);
    return operand.value;
}

void PDContentCheckOperands(PDContentMachine* machine, const PDOperatorRow& row) {
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    machine->list.PutOperator(row.code);
    const char* letter = row.operands;
    // Letters and operands advance together, from the deepest operand to the top one. An error in
    // the middle leaves half an instruction, which CompileOperator cuts off.
    for (const PDOperand& operand : operands) PutOperand(machine, *letter++, operand);
    machine->compiler.operands.Drop(int(operands.size()));
}

void PDPutInlineImage(PDContentMachine* machine, std::unique_ptr<PDXObjectRec> image) {
    // The list takes over the image. An inline image has no resource name, so the reference
    // carries the record number that AddXObject returned.
    const int32_t record = machine->list.AddXObject(std::move(image));
    machine->list.PutOperator(op::InlineImage);
    machine->list.Put16(machine->list.AddRecord(PDXObjectRef{kNoAtom, PDXObjectRef::kAnyResources, record}));
    machine->xobjectCount++;
}

// --- Paths -------------------------------------------------------------------

void PDContentCheckPathSegment(PDContentMachine* machine, const PDOperatorRow& row) {
    // Six numbers are enough for the longest segment, a curve with three points. A row that uses
    // this procedure must not have more operand letters than that.
    double numbers[6];
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    // All operands are converted before the path grows. An operand that is not a number raises an
    // error here, and the path stays whole, which matters because CompileOperator does not restore
    // it.
    std::ranges::transform(operands, numbers, PlaceOf);
    machine->compiler.operands.Drop(int(operands.size()));

    PDBytes& path = machine->compiler.path;
    const size_t at = path.size(), length = operands.size() * sizeof(double);
    // A segment is the operator code with its doubles directly behind it. They are copied with
    // memcpy because they need not be aligned there.
    path.resize(at + sizeof row.code + length);
    memcpy(path.data() + at, &row.code, sizeof row.code);
    memcpy(path.data() + at + sizeof row.code, numbers, length);
}

// Returns whether the current path is the outline of the shape that was filled just before it. The outline
// may end with the operator h, which the shape does not need.
static bool IsOutline(const PDCompiler& compiler) {
    const PDBytes &path = compiler.path, &filled = compiler.filled;
    // If the path is shorter than the filled one, the unsigned difference wraps to a huge value
    // and the test fails, so std::equal never reads past the end of the path.
    return !filled.empty() && path.size() - filled.size() <= sizeof(PDOperator) &&
           std::equal(filled.begin(), filled.end(), path.begin());
}

void PDContentCheckPaint(PDContentMachine* machine, const PDOperatorRow& row) {
    PDCompiler& compiler = machine->compiler;
    // The clip flag is taken and cleared before the test for an empty path. Otherwise a clip
    // operator without a path would act on a later one.
    const auto flags = uint16_t(row.argument | std::exchange(compiler.clip, uint16_t(0)));
    PDBytes& path = compiler.path;
    if (path.empty()) return;
    // The box is the whole plane until PDBoundsOfPath calculates the real one.
    const PDPathRec record = {kWholePlane, flags, IsOutline(compiler), uint32_t(path.size())};
    const uint16_t offset = machine->list.AddRecord(&record, sizeof record, path.data(), path.size());
    machine->list.PutOperator(op::Path);
    machine->list.Put16(offset);
    // The swap keeps the painted path for comparison and reuses the other buffer for the next
    // path.
    std::swap(path, compiler.filled);
    path.clear();
    // Only a fill without a stroke can be followed by its outline. So a fill and then a stroke of
    // the same path sets the outline flag in the second record, while a path filled and stroked at
    // once is forgotten.
    if (!(flags & (kPathFill | kPathEOFill)) || flags & kPathStroke) compiler.filled.clear();
}

void PDContentCheckClipMark(PDContentMachine* machine, const PDOperatorRow& row) {
    // Writes no instruction. The next painting operator takes the flag into its path record.
    machine->compiler.clip = uint16_t(row.argument);
}

// --- Arrays and text -----------------------------------------------------------

void PDContentCheckArrayOpen(PDContentMachine* machine, const PDOperatorRow&) {
    PDCompiler& compiler = machine->compiler;
    // Counted before the push, so arrayMark is the position of the mark itself.
    compiler.arrayMark = compiler.operands.Count();
    compiler.operands.Push(0, PDOperandKind::ArrayMark);
}

void PDContentCheckArrayClose(PDContentMachine* machine, const PDOperatorRow&) {
    PDOperandStack& operands = machine->compiler.operands;
    if (operands.Count() == 0) return;
    int count = 0;
    // Searches downward for the nearest mark. With the mark, 1 and 2 on the stack, `count` ends at
    // 2. Reaching the bottom without a mark raises an error before Last is asked for more operands
    // than there are.
    while (operands.Last(count + 1).front().kind != PDOperandKind::ArrayMark)
        if (++count == operands.Count()) Raise(kContentOperandKind);

    std::span<PDOperand> elements = operands.Last(count);
    // Names, nested arrays and other kinds are left out without a report. `count` still includes
    // them, because they must be dropped from the stack below.
    const auto rest = std::ranges::remove_if(elements, [](const PDOperand& element) {
        return !IsString(element) && element.kind != PDOperandKind::Integer &&
               element.kind != PDOperandKind::Real;
    });
    elements = elements.first(elements.size() - rest.size());
    // The strings of a TJ array can be far apart. If a small font is enlarged by the text matrix, the numbers
    // between them are larger than a 16.16 number.
    constexpr int32_t kFarthestText = 1000 * kLargestInteger;
    const bool isText = std::ranges::any_of(elements, IsString);
    for (PDOperand& element : elements) {
        // In an array with a string, 40000 stays an integer, and 50000000 is cut to 32767000. In
        // one without strings, such as a dash array, 40000 becomes the real 32767.0.
        if (isText && IsLarge(element))
            element.value = std::clamp(element.value, -kFarthestText, kFarthestText);
        else if (!IsString(element))
            element = {PDContentOperandCoerce(element), PDOperandKind::Real};
    }
    const PDArrayRec record = {int32_t(elements.size())};
    const uint16_t offset =
        machine->list.AddRecord(&record, sizeof record, elements.data(), elements.size_bytes());
    // Removes the elements and the mark. The array then counts as one operand, whose value is the
    // offset of its record.
    operands.Drop(count + 1);
    operands.Push(offset, PDOperandKind::Array);
}

void PDContentCheckShowString(PDContentMachine* machine, const PDOperatorRow& row) {
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    PDTextShowRec record;
    // The string is the last operand. Operators with spacing have those numbers before it.
    record.body = uint16_t(PDOperandValue(operands.back(), PDOperandKind::String));
    int length;
    machine->list.Last().String(record.body, &length);
    // The length fits 16 bits with a sign, because ScanToken refuses strings longer than
    // kMaxString.
    record.drawnLength = int16_t(length);
    machine->list.PutOperator(row.code);
    for (const PDOperand& spacing : operands.first(operands.size() - 1))
        machine->list.Put32(PDContentOperandCoerce(spacing));
    machine->list.Put16(machine->list.AddRecord(record));
    machine->compiler.operands.Drop(int(operands.size()));
}

void PDContentCheckShowArray(PDContentMachine* machine, const PDOperatorRow& row) {
    PDTextShowRec record;
    // The array was stored by PDContentCheckArrayClose, so only its offset goes into the record.
    record.body = uint16_t(PDOperandValue(OperandsOf(machine, row).front(), PDOperandKind::Array));
    machine->list.PutOperator(row.code);
    machine->list.Put16(machine->list.AddRecord(record));
    machine->compiler.operands.Drop(1);
}

// --- Numbers -------------------------------------------------------------------

void PDContentCheckDash(PDContentMachine* machine, const PDOperatorRow& row) {
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    const uint16_t offset = uint16_t(PDOperandValue(operands[0], PDOperandKind::Array));
    auto* array = machine->list.Last().At<PDArrayRec>(offset);
    if (array->count > kMaxDash) Raise(kContentLongDash);
    // Starts false for an empty array, which therefore passes. [0 0] raises an error, while [3 0]
    // passes because one length is not zero.
    bool allZero = array->count > 0;
    for (const PDOperand& element : array->Elements()) {
        const Fixed length = PDContentOperandCoerce(element);
        if (length < 0) Raise(kContentDashElement);
        allZero &= length == 0;
    }
    if (allZero) Raise(kContentDashElement);
    const Fixed phase = PDContentOperandCoerce(operands[1]);
    // Coercion gives kFixedMin for integers below -32767. Smaller negative phases are accepted.
    if (phase == kFixedMin) Raise(kContentRange);

    // Nothing is written until all checks have passed.
    machine->list.PutOperator(row.code);
    machine->list.Put16(offset);
    machine->list.Put32(phase);
    machine->compiler.operands.Drop(2);
}

void PDContentCheckNumber(PDContentMachine* machine, const PDOperatorRow& row) {
    const Fixed value = PDContentOperandCoerce(OperandsOf(machine, row).front());
    // `row.argument` is the smallest value that the operator allows, as a 16.16 number like
    // `value`.
    if (value < row.argument || value > kLargestNumber) Raise(kContentRange);
    machine->list.PutOperator(row.code);
    machine->list.Put32(value);
    machine->compiler.operands.Drop(1);
}

// Checks the operator cm. The first four numbers of the matrix are stored with more digits than 16.16 numbers
// have, because rounding them would misplace elements that are far from the origin.
void PDContentCheckMatrix(PDContentMachine* machine, const PDOperatorRow& row) {
    const std::span<PDOperand> operands = OperandsOf(machine, row);
    machine->list.PutOperator(row.code);
    for (const PDOperand& operand : operands) {
        // Picks the first four operands by their address in the span. An integer operand gets 0,
        // because PlaceOf has already added its fraction from `more`, and it would otherwise count
        // twice.
        const bool hasMore = operand.kind == PDOperandKind::Real && &operand < &operands[4];
        machine->list.PutDouble(
            WithMoreDigits(PlaceOf(operand), hasMore ? int16_t(operand.more) : int16_t(0)));
    }
    machine->compiler.operands.Drop(int(operands.size()));
}

// --- Colors --------------------------------------------------------------------

void PDContentCheckColor(PDContentMachine* machine, const PDOperatorRow& row) {
    PDOperandStack& operands = machine->compiler.operands;
    // Takes what is on the stack instead of following operand letters, because the number of
    // components depends on the color space.
    const std::span<PDOperand> numbers = ColorOperands(machine, operands.Count());
    machine->list.PutOperator(row.code);
    PutNumbers(machine, numbers);
    // Clears the stack, because components beyond kMaxComponents must not become operands of the
    // next operator.
    operands.Clear();
}

void PDContentCheckPatternColor(PDContentMachine* machine, const PDOperatorRow& row) {
    PDOperandStack& operands = machine->compiler.operands;
    if (operands.Count() == 0) {
        PDContentReport(machine, kContentFewOperands);
        return;
    }
    const PDOperand last = operands.All().back();
    // The name, if there is one, comes after the components. Without it the operator sets a plain
    // color, and 0 is written in place of the pattern.
    const bool hasPattern = last.kind == PDOperandKind::Name;
    const RTAtom pattern = hasPattern ? RTAtom(last.value) : RTAtom(0);
    if (!hasPattern || PatternCanBeUsed(machine, pattern)) {
        // `hasPattern` counts as 1 and leaves the name out: three numbers and a name are 4
        // operands, of which 3 are components.
        const std::span<PDOperand> numbers = ColorOperands(machine, operands.Count() - hasPattern);
        machine->list.PutOperator(row.code);
        machine->list.Put16(pattern);
        PutNumbers(machine, numbers);
    }
    operands.Clear();
}

// --- The rest --------------------------------------------------------------------

void PDContentCheckSave(PDContentMachine* machine, const PDOperatorRow& row) {
    // PDContentMachineCompileAll uses this count at the end to add the restores that the stream
    // lacks.
    machine->compiler.saved++;
    PDContentCheckOperands(machine, row);
}

void PDContentCheckRestore(PDContentMachine* machine, const PDOperatorRow& row) {
    // This error makes CompileOrSkip leave the operator out, so the display list has no restore
    // without a save.
    if (machine->compiler.saved == 0) Raise(kContentUnbalanced);
    machine->compiler.saved--;
    PDContentCheckOperands(machine, row);
}

void PDContentCheckCompatible(PDContentMachine* machine, const PDOperatorRow& row) {
    int32_t& depth = machine->compiler.compatible;
    depth += row.argument;
    if (depth >= 0) return;
    // Back to zero, so that the next BX opens a section again instead of just making up for the
    // lone EX.
    depth = 0;
    PDContentReport(machine, kContentLoneEX);
}

// Checks the operator sh, and reports that its shading is replaced by a single color or left out.
void PDContentCheckShade(PDContentMachine* machine, const PDOperatorRow& row) {
    PDOperandStack& operands = machine->compiler.operands;
    if (operands.Count() == 0 || operands.All().back().kind != PDOperandKind::Name)
        return PDSkipUnknownOperator(machine, row.keyword);
    // The name must be read before the stack is cleared.
    const RTAtom name = RTAtom(operands.All().back().value);
    operands.Clear();
    // Ends an unfinished path first, along with a waiting clip, so that it precedes the shading in
    // the list.
    PDContentCheckPaint(machine, *PDContentOperatorRow(op::EndPath));
    PDContentReportSimplified(machine, kContentPatternType);
    machine->list.PutOperator(row.code);
    machine->list.Put16(name);
}

void PDSkipUnknownOperator(PDContentMachine* machine, const char* keyword) {
    PDCompiler& compiler = machine->compiler;
    compiler.operands.Clear();
    PDContentCheckPaint(machine, *PDContentOperatorRow(op::EndPath));
    // Between BX and EX the operator is skipped silently, but its operands and the current path
    // are gone all the same.
    if (compiler.compatible > 0) return;
    if (compiler.unknown++ == 0) PDContentReport(machine, kContentUnknownOperator, keyword);
}

void PDContentCheckIgnored(PDContentMachine* machine, const PDOperatorRow&) {
    // The operands must go, or they would be taken for those of the next operator.
    machine->compiler.operands.Clear();
}

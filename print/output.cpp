/*
 * Writes names, comment texts, numbers, matrices and dictionaries as PostScript. The number
 * writers put a space after each number, so calls can follow one another directly. A DictWriter
 * opens its dictionary when constructed, takes entries through Copy and Box, and needs a final
 * call of End.
 */
#include "print/output.h"

#include "objects/syntax/writer.h"
#include "support/fixed_text.h"

#include <charconv>

namespace print {

void Flush(RTStm* stm) {
    if (RTStmFlush(stm) != 0) Raise(kErrorStreamWrite);
}

// --- Names and texts ---------------------------------------------------------------------

void WriteName(RTStm* stm, std::string_view name) {
    // Names that differ only after this length become the same name.
    constexpr size_t kLongest = 127; // the longest name that every interpreter accepts
    const std::string text(name.substr(0, kLongest));
    if (PSIsPlainName(text.c_str())) return void(PSPrintf(stm, "/%s", text.c_str()));
    // Written as "/A B", the name "A B" would be read as the name A and a separate token B. So it
    // is written as a string, which cvn converts to a name.
    WritePSStr(stm, text.data(), int32_t(text.size()), false);
    PSWriteCString(stm, " cvn ");
}

std::string NameOf(LumObj object) {
    char name[kPSNameSize];
    LumObjGetPSName(object, name, false);
    return name;
}

void WriteNameOf(RTStm* stm, LumObj object) { PSPrintf(stm, "/%s ", NameOf(object).c_str()); }

void WriteCommentText(RTStm* stm, std::string_view text) {
    constexpr size_t kLongest = 255;
    // A line break would end the comment, and the interpreter would execute the rest of the text.
    // Dropped characters count toward the limit, too.
    for (const char character : text.substr(0, kLongest))
        if (uint8_t(character) >= ' ' && character != 0x7F) PSPutChar(stm, uint8_t(character));
}

void WriteCommentString(RTStm* stm, std::string_view text) {
    WritePSString(stm, text.data(), int32_t(text.size()), false, INT32_MAX);
}

void WriteCommentWord(RTStm* stm, const std::string& text) {
    // A text with a space would count as several words, so it is written as a string.
    PSIsPlainName(text.c_str()) ? WriteCommentText(stm, text) : WriteCommentString(stm, text);
}

// --- Numbers -------------------------------------------------------------------------------

void WriteNumbers(RTStm* stm, const Fixed* numbers, int count) {
    for (int i = 0; i < count; i++) PSWriteFixedSpace(stm, numbers[i]);
}

static void WriteFloat(RTStm* stm, float number) {
    char text[64];
    // Gives the shortest digits that read back as the same float, without an exponent: 0.1f
    // becomes "0.1". One byte is kept free for the space.
    char* end = std::to_chars(text, text + sizeof text - 1, number, std::chars_format::fixed).ptr;
    *end++ = ' ';
    PSWriteBytes(stm, text, int32_t(end - text));
}

void WriteMatrix(RTStm* stm, const FloatMatrix& m) {
    for (const float number : {m.a, m.b, m.c, m.d, m.h, m.v}) WriteFloat(stm, number);
}

void WriteMatrix(RTStm* stm, const DoubleMatrix& matrix) {
    const auto isWhole = [](double scale) { return scale == std::trunc(scale); };
    // The four scales are treated alike: 1 0 0 -1 takes the first branch, but a single 0.5 among
    // them sends all four through the second.
    if (isWhole(matrix.a) && isWhole(matrix.b) && isWhole(matrix.c) && isWhole(matrix.d)) {
        for (const double scale : {matrix.a, matrix.b, matrix.c, matrix.d}) PSWriteDoubleSpace(stm, scale);
    } else {
        const DoubleMatrix exact = DoubleMatrixAsWritten(matrix);
        for (const double scale : {exact.a, exact.b, exact.c, exact.d}) WriteFloat(stm, float(scale));
    }
    PSWriteDoubleSpace(stm, matrix.h);
    PSWriteDoubleSpace(stm, matrix.v);
}

void WriteConcat(RTStm* stm, const DoubleMatrix& matrix) {
    // A default matrix writes nothing, not even the operator.
    if (matrix == DoubleMatrix()) return;
    WriteMatrix(stm, matrix);
    PSPrintf(stm, "cm\n");
}

// --- Dictionaries ----------------------------------------------------------------------------

static bool IsPlainValue(LumObj value) {
    const auto isNumber = [](LumObj element, LumObj) {
        return LumObjIs(element, kLumInteger) || LumObjIs(element, kLumFixed);
    };
    const LumType type = LumObjGetType(value);
    // An array of numbers such as [0 1] is plain, but one that contains a name or another array is
    // not.
    if (type == kLumArray) return LumForEach(value, isNumber);
    return type != kLumNull && type != kLumDict && type != kLumStream;
}

// Level 1 has no << and its dictionaries cannot grow, so `room` must cover all entries. The dup
// keeps the dictionary on the operand stack after End.
DictWriter::DictWriter(const PageJob& job, int room) : job_(job) {
    PSPrintf(job.stm, job.IsLevel1() ? "%d dict dup begin\n" : "<<", room);
}

void DictWriter::Copy(LumObj dict, RTAtom key) {
    const LumObj value = LumDictGet(dict, key);
    if (!IsPlainValue(value)) return;
    Entry(key, [&] { LumObjWritePS(value, job_.stm, job_.params.languageLevel, job_.params.binaryData); });
}

void DictWriter::Box(RTAtom key, const DoubleBox& box) {
    Entry(key, [&] {
        PSPutChar(job_.stm, '[');
        // The lower left corner comes first, then the upper right, as PostScript expects in a
        // bounding box.
        for (const double side : {box.left, box.bottom, box.right, box.top})
            PSWriteDoubleSpace(job_.stm, side);
        PSWriteCString(job_.stm, "] ");
    });
}

void DictWriter::End() { PSWriteCString(job_.stm, job_.IsLevel1() ? "end " : ">> "); }

} // namespace print

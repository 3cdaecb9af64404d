// Nested arrays and dictionaries are written without recursion, with a list of the open ones. The outermost
// object is locked, so that none is evicted in the meantime.
#include "objects/syntax/writer.h"

#include "objects/containers.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_length.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/real_digits.h"
#include "support/fixed_text.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

using namespace objects;

namespace {

void WriteReference(LumObj obj, RTStm* stm) {
    PSWriteIntSpace(stm, LumObjGetID(obj));
    PSWriteIntSpace(stm, int32_t(obj.head >> 16));
    PSWriteCString(stm, "R ");
}

class ObjectWriter {
public:
    // `isExact` is for texts that this program reads back: numbers have all their digits, and strings have no
    // line breaks and few escapes. Strings are encrypted if `key` is not empty.
    ObjectWriter(RTStm* stm, bool isExact, bool hasRawStrings, const LumKey& key)
        : stm_(stm), isExact_(isExact), hasRawStrings_(hasRawStrings), key_(key),
          lineStart_(stm->procs->tell ? RTStmTell(stm) : 0) {}

    void Write(LumObj obj);

private:
    struct Open {
        LumSlots* slots;
        int32_t next;
        bool isDict;
        bool isIndirect;
    };

    void WriteContents(LumObj obj, bool isIndirect);
    void WriteReal(LumObj obj);
    void WriteAllDigits(Fixed value, int16_t digits);
    void WriteString(LumObj string);
    void WriteStream(LumObj stream);
    void Begin(LumObj composite, bool isDict, bool isIndirect);
    void Continue();
    void BreakLine();
    bool IsLineLong() const;

    RTStm* stm_;
    bool isExact_, hasRawStrings_;
    LumKey key_;
    int32_t lineStart_;
    std::vector<Open> open_;
};

void ObjectWriter::Write(LumObj obj) {
    LumHold hold(obj);
    bool isIndirect = LumObjIsIndirect(obj);
    if (isIndirect) {
        PSWriteIntSpace(stm_, LumObjGetID(obj));
        PSWriteIntSpace(stm_, int32_t(obj.head >> 16));
        PSWriteCString(stm_, "obj\r");
    }
    WriteContents(obj, isIndirect);
    while (!open_.empty()) Continue();
    if (LumObjIs(obj, kLumStream)) WriteStream(obj);
    if (isIndirect) PSWriteCString(stm_, "\rendobj\r");
}

// Writes an object, but only the opening bracket of an array or dictionary. The function Continue writes the
// rest.
void ObjectWriter::WriteContents(LumObj obj, bool isIndirect) {
    switch (LumObjGetType(obj)) {
    case kLumNull: return PSWriteCString(stm_, "null ");
    case kLumInteger:
        if (obj.head == kHeadUnsigned) return PSWriteCString(stm_, (std::to_string(obj.word) + " ").c_str());
        return PSWriteIntSpace(stm_, LumIntegerValue(obj));
    case kLumFixed: return WriteReal(obj);
    case kLumBoolean: return PSWriteCString(stm_, LumBooleanValue(obj) ? "true " : "false ");
    case kLumName:
        PSPutChar(stm_, '/');
        PSWriteNameChars(stm_, LumNameValue(obj));
        return PSPutSpace(stm_);
    case kLumString: return WriteString(obj);
    case kLumDict: return Begin(obj, true, isIndirect);
    case kLumArray: return Begin(obj, false, isIndirect);
    case kLumStream: return Begin(LumStreamDict(obj), true, false);
    }
    Raise(kErrorUnexpectedKind);
}

void ObjectWriter::WriteReal(LumObj obj) {
    const Fixed value = LumFixedValue(obj);
    if (const double exact = LumDoubleValue(obj); exact != FixedToDouble(value))
        return PSWriteDoubleSpace(stm_, exact); // it is too large for 16.16
    const int16_t digits = MoreDigitsOf(obj);
    // Usually, the text needs only enough decimals to be read as the same Fixed again. That is not precise
    // enough for a small factor in a matrix, such as 3 / 4096.
    const bool isSmall = value != 0 && std::llabs(value) < kFixedOne / 16;
    if (digits != 0 || isSmall || isExact_) return WriteAllDigits(value, digits);
    char text[40];
    // Four decimals are enough for nearly all numbers, but not for small factors in matrices.
    int16_t decimals = 4;
    do FixedToCString(value, text, sizeof text, decimals);
    while (CStringToFixed(text) != value && ++decimals < 9);
    PSWriteCString(stm_, text);
    PSPutSpace(stm_);
}

// Writes the sum of `value` and `digits`, which is in units of 1 / 2^32 (see MoreDigitsOf). The text has only
// as many decimals as are needed to read the same number again. There is always at least one, because a text
// without a decimal point would be read as an integer.
void ObjectWriter::WriteAllDigits(Fixed value, int16_t digits) {
    constexpr int kMostDecimals = 10;
    // When the parser reads the text, it calculates `digits` again from the difference between the number and
    // `value`. It drops the fraction, so a tiny error in the text could change `digits` by one. To prevent
    // this, write a number that is half a unit (1 / 2^33) farther from `value`.
    double number = WithMoreDigits(FixedToDouble(value), digits);
    if (digits != 0) number += std::copysign(std::ldexp(0.5, -32), digits);
    char text[40];
    for (int decimals = 1; decimals <= kMostDecimals; decimals++) {
        char* end = std::to_chars(text, std::end(text), number, std::chars_format::fixed, decimals).ptr;
        *end = 0;
        if (CStringToFixed(text) == value && MoreDigitsOf({text, end}, value) == digits) break;
    }
    PSWriteCString(stm_, text);
    PSPutSpace(stm_);
}

void ObjectWriter::WriteString(LumObj string) {
    int32_t length;
    const uint8_t* bytes = LumStringValue(string, &length);
    std::vector<uint8_t> enciphered(size_t(key_ ? length : 0));
    if (key_) {
        LumCryptData(bytes, length, enciphered.data(), key_.bytes, key_.length);
        bytes = enciphered.data();
    }
    if (isExact_) {
        WritePSString(stm_, bytes, length, true, INT32_MAX);
    } else {
        WritePSStr(stm_, bytes, length, hasRawStrings_);
    }
}

void ObjectWriter::WriteStream(LumObj stream) {
    PSWriteCString(stm_, "\rstream\r\n");
    LumStreamWriteData(stream, stm_);
    PSWriteCString(stm_, "endstream");
}

void ObjectWriter::Begin(LumObj composite, bool isDict, bool isIndirect) {
    auto* slots = static_cast<LumSlots*>(LumObjGetBody(composite, isDict ? kLumDict : kLumArray));
    PSWriteCString(stm_, isDict ? "<< " : "[ ");
    if (isIndirect) BreakLine();
    open_.push_back({slots, 0, isDict, isIndirect});
}

// Writes the next element or entry of the innermost open array or dictionary, or its closing bracket. An
// entry whose value is a direct null is left out.
void ObjectWriter::Continue() {
    Open& open = open_.back();
    bool isFirst = open.next == 0;
    while (open.isDict && open.next < open.slots->count) {
        LumObj value = (*open.slots)[open.next + 1];
        if (LumObjIsIndirect(value) || !LumObjIsNull(value)) break;
        open.next += 2;
    }
    bool isLast = open.next >= open.slots->count;
    bool breaksLine = open.isDict ? !isLast && (open.isIndirect || IsLineLong()) : IsLineLong();
    if (!isFirst && breaksLine) BreakLine();

    if (isLast) {
        if (open.isIndirect) BreakLine();
        PSWriteCString(stm_, open.isDict ? ">> " : open.isIndirect ? "]" : "] ");
        open_.pop_back();
        return;
    }
    if (open.isDict) WriteContents((*open.slots)[open.next++], false);
    LumObj value = (*open.slots)[open.next++];
    if (LumObjIsIndirect(value)) {
        WriteReference(value, stm_);
    } else {
        WriteContents(value, false); // `open` may be invalid after this
    }
}

void ObjectWriter::BreakLine() {
    PSPutCR(stm_);
    if (stm_->procs->tell) lineStart_ = RTStmTell(stm_);
}

bool ObjectWriter::IsLineLong() const { return stm_->procs->tell && RTStmTell(stm_) - lineStart_ >= 65; }

} // namespace

void LumObjWrite(LumObj obj, RTStm* stm) {
    LumDoc* doc = HasEntry(obj) ? LumObjGetDoc(obj) : nullptr;
    if (LumObjIs(obj, kLumStream)) LumStreamCorrectLength(obj);
    bool toTempFile = doc && stm == doc->temp.Writer();
    int32_t start = stm->procs->tell ? RTStmTell(stm) : 0;
    bool hasRawStrings = doc && stm == doc->saving.stm && doc->saving.rawStrings;
    LumKey key = doc ? LumObjGetCryptKey(doc, obj, stm, start) : LumKey();
    ObjectWriter(stm, toTempFile, hasRawStrings, key).Write(obj);
    if (!toTempFile && LumObjIs(obj, kLumStream)) LumObjUnload(obj);
}

void LumObjWriteRef(LumObj obj, RTStm* stm) {
    if (LumObjIsIndirect(obj)) {
        WriteReference(obj, stm);
    } else {
        LumObjWrite(obj, stm);
    }
}

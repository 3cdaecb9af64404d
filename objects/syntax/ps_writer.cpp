// Writes objects as PostScript data. Indirect objects are written out wherever they are referred to. So
// circular references are cut, and the number of objects is limited.
#include "filters/filters.h"
#include "objects/containers.h"
#include "objects/storage/bodies.h"
#include "objects/storage/store.h"
#include "objects/streams/stream_data.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/writer.h"

#include <cstdio>
#include <unordered_set>
#include <vector>

using namespace objects;

namespace {

// An object counts again each time it is written. Without a limit, 20 levels of arrays that each
// refer twice to the next would grow to about 2^20 objects, a million, from a tiny file.
constexpr int32_t kMaxObjects = 200000;

// Walks through nested objects with its own stack instead of recursion, so deep nesting does not
// use up the call stack. WriteOne opens an array or dictionary, and Continue advances the
// innermost one by a step until `open_` is empty.
class PSWriter {
public:
    PSWriter(RTStm* stm, int32_t level, bool raw) : stm_(stm), level_(level), raw_(raw) {}

    void Write(LumObj obj) {
        WriteOne(obj);
        while (!open_.empty()) Continue();
    }

private:
    struct Open {
        LumObj obj;
        bool isDict;
        // Index into the slots. In a dictionary, names and values alternate, so it advances by
        // two.
        int32_t next = 0;
    };

    void WriteOne(LumObj obj);
    void WriteData(LumObj stream);
    void Begin(LumObj obj, bool isDict);
    void Continue();

    RTStm* stm_;
    int32_t level_;
    bool raw_;
    int32_t written_ = 0;
    std::vector<Open> open_;
    std::unordered_set<uint32_t> openIndirect_; // the words of the indirect objects in `open_`
};

// Writes an object, but only the opening bracket of an array or dictionary. The function Continue writes the
// rest.
void PSWriter::WriteOne(LumObj obj) {
    if (++written_ > kMaxObjects) Raise(kErrorTooManyElements);
    switch (LumObjGetType(obj)) {
    case kLumNull: return PSWriteCString(stm_, "null ");
    case kLumInteger: return PSWriteIntSpace(stm_, LumIntegerValue(obj));
    case kLumFixed: return PSWriteDoubleSpace(stm_, LumDoubleValue(obj));
    case kLumBoolean: return PSWriteCString(stm_, LumBooleanValue(obj) ? "true " : "false ");
    case kLumName: return PSWriteName(stm_, LumNameValue(obj), raw_, false);
    case kLumString: {
        LumHold hold(obj);
        int32_t length;
        const uint8_t* bytes = LumStringValue(obj, &length);
        return WritePSStr(stm_, bytes, length, raw_);
    }
    case kLumDict: return Begin(obj, true);
    case kLumArray: return Begin(obj, false);
    case kLumStream: return WriteData(obj);
    }
}

void PSWriter::WriteData(LumObj stream) {
    // ASCII85 strings exist only from PostScript level 2 on, so level 1 gets hexadecimal digits.
    bool isHex = level_ < 2;
    PSWriteCString(stm_, isHex ? " <\r" : " <~\r");
    RTStmPtr data(LumStreamOpenStm(stream, kDataDecoded));
    RTStm* encoder = isHex ? ASCIIHexEncodeStmOpen(stm_) : ASCII85EncodeStmOpen(stm_);
    // Errors are caught here so that the encoder is closed in that case too.
    RTErrorCode error = RTTry([&] {
        uint8_t buffer[4096];
        while (int32_t count = RTStmRead(buffer, 1, sizeof buffer, data.get()))
            PSWriteBytes(encoder, buffer, count);
    });
    RTErrorCode closeError = RTStmClose2(encoder, stm_);
    // The error from copying comes first, because a failure to close may just be its consequence.
    if (error || closeError) Raise(error ? error : closeError);
}

void PSWriter::Begin(LumObj obj, bool isDict) {
    // `insert` reports false if the object is already open further out. If array 7 contains a
    // reference to itself, the result is `[null ]`. Direct objects do not enter the set.
    const bool isInItself = LumObjIsIndirect(obj) && !openIndirect_.insert(obj.word).second;
    if (isInItself) return PSWriteCString(stm_, "null ");
    PSWriteCString(stm_, isDict ? "<<" : "[");
    open_.push_back({obj, isDict});
}

// Writes the next element or entry of the innermost open array or dictionary, or its closing bracket.
void PSWriter::Continue() {
    Open& open = open_.back();
    auto& slots = *static_cast<LumSlots*>(LumObjGetBody(open.obj, open.isDict ? kLumDict : kLumArray));
    if (open.next >= slots.count) {
        PSWriteCString(stm_, open.isDict ? ">> " : "]");
        // Once closed, the object may be written again, so two references side by side are both
        // written out. This must come before pop_back, which destroys what `open` refers to.
        if (LumObjIsIndirect(open.obj)) openIndirect_.erase(open.obj.word);
        open_.pop_back();
        return;
    }
    LumObj first = slots[open.next], value = open.isDict ? slots[open.next + 1] : first;
    if (open.next > 0) PSPutCR(stm_);
    // Advance before WriteOne, which can add to `open_` and move its elements. After that call
    // `open` may no longer be valid.
    open.next += open.isDict ? 2 : 1;
    if (open.isDict) PSWriteName(stm_, LumNameValue(first), raw_, true);
    WriteOne(value);
}

} // namespace

void LumObjWritePS(LumObj obj, RTStm* stm, int32_t level, RTBool raw) {
    // A new writer for each call starts with a count of zero and no open objects.
    PSWriter(stm, level, raw).Write(obj);
}

void LumObjGetPSName(LumObj obj, char buffer[kPSNameSize], RTBool withSlash) {
    // An indirect object with the ID 7 gives `/N7`, or `N7` without the slash. The letter keeps
    // direct and indirect objects with equal IDs apart.
    std::snprintf(buffer, kPSNameSize, "%s%s%d", withSlash ? "/" : "", LumObjIsIndirect(obj) ? "N" : "D",
                  int(LumObjGetID(obj)));
}

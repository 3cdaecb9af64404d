#include "objects/streams/stream_length.h"

#include "objects/containers.h"
#include "objects/files/byte_window.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/scanner.h"
#include "support/error.h"
#include "support/files/stream.h"

#include <algorithm>

using namespace objects;

namespace {

constexpr std::string_view kEnd = "endstream";
constexpr int32_t kLookAhead = 64;

bool IsSpace(char character) { return uint8_t(character) <= ' '; }
bool IsLineEnd(char character) { return character == '\r' || character == '\n'; }

// Drops white space and returns how much there was.
size_t SkipSpace(std::string_view* text) {
    size_t count = size_t(std::ranges::find_if_not(*text, IsSpace) - text->begin());
    text->remove_prefix(count);
    return count;
}

// Whether a keyword that was found is the end, and not a part of the data: it is a line of its
// own, or the object ends behind it.
bool IsEnd(char before, std::string_view behind) {
    if (IsLineEnd(before) && (behind.empty() || IsLineEnd(behind[0]))) return true;
    SkipSpace(&behind);
    return behind.starts_with("endobj");
}

bool StartsWithEnd(std::string_view text) {
    SkipSpace(&text);
    return text.starts_with(kEnd);
}

} // namespace

int32_t LumStatedLength(LumObj dict) {
    int32_t length = -1;
    RTTryRead([&] {
        LumObj value = LumDictGet(dict, atom::Length);
        if (LumObjIs(value, kLumInteger)) length = LumIntegerValue(value);
    });
    return length;
}

bool LumDataEndsAt(RTStm* stm, int32_t position) {
    const int32_t before = RTStmTell(stm);
    const AtExit restore([&] { RTStmSeek(stm, before, 0); });
    char behind[kLookAhead];
    RTStmSeek(stm, position, 0);
    return StartsWithEnd({behind, size_t(RTStmRead(behind, 1, kLookAhead, stm))});
}

int32_t LumFindStreamEnd(ByteWindow& window, int32_t statedLength) {
    int32_t start = window.Position();
    if (statedLength >= 0 && statedLength <= INT32_MAX - start) {
        window.Seek(start + statedLength);
        if (StartsWithEnd(window.Ahead(kLookAhead))) return statedLength;
        window.Seek(start);
    }
    for (char before = '\n';;) {
        std::string_view ahead = window.Ahead(kLookAhead);
        if (ahead.size() < kEnd.size()) return -1;
        size_t place = ahead.find(kEnd);
        // A keyword at the end of the window is looked at again when more is there.
        size_t last = ahead.size() < kLookAhead ? ahead.size() : ahead.size() - kLookAhead + 1;
        if (place >= last) {
            before = ahead[last - 1];
            window.Skip(last);
            continue;
        }
        if (place > 0) before = ahead[place - 1];
        window.Skip(place);
        if (IsEnd(before, ahead.substr(place + kEnd.size()))) return window.Position() - start;
        window.Skip(kEnd.size());
        before = kEnd.back();
    }
}

void LumCorrectLength(LumObj dict, RTStm* stm, int32_t start) {
    int32_t before = RTStmTell(stm);
    AtExit restore([&] { RTStmSeek(stm, before, 0); });
    int32_t stated = LumStatedLength(dict);
    if (stated >= 0 && stated <= INT32_MAX - start && LumDataEndsAt(stm, start + stated)) return;
    ByteWindow window(stm, start);
    int32_t length = LumFindStreamEnd(window, -1);
    if (length < 0) length = std::max(RTStmGetLength(stm) - start, 0);
    LumDictPut(dict, atom::Length, LumDirectInteger(length));
}

void LumStreamCheckLength(LumObj stream) {
    LumDoc* doc = LumObjGetDoc(stream);
    LumStreamBody body = *static_cast<LumStreamBody*>(LumObjGetBody(stream, kLumStream));
    if (body.place != LumDataPlace::File) return;
    bool wasDirty = doc->dirty; // it means the same as before
    LumCorrectLength(body.dict, doc->stm, body.start);
    doc->dirty = wasDirty;
}

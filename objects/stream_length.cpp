#include "objects/stream_length.h"

#include "objects/containers.h"
#include "objects/parser.h"
#include "support/error.h"
#include "support/stream.h"

#include <string_view>

namespace {

// -1 when the dictionary has no number there, or one that cannot be read.
int64_t StatedLength(LumObj dict) {
    int64_t length = -1;
    RTErrorCode error = RTTry([&] {
        LumObj value = LumDictGet(dict, atom::Length);
        if (LumObjIs(value, kLumInteger)) length = LumIntegerValue(value);
    });
    if (error == kErrorNotThereYet) Raise(error);
    return length;
}

bool IsEndstreamAt(RTStm* stm, int64_t position) {
    if (position > INT32_MAX) return false;
    RTStmSeek(stm, int32_t(position), 0);
    LumToken token;
    LumStmGetTokenTolerant(stm, true, &token, nullptr);
    return token.kind == kTokenWord && std::string_view(token.text) == "endstream";
}

// Whether a line of its own says "endstream".
bool IsEndstreamLine(RTStm* stm) {
    for (char expected : std::string_view("endstream")) {
        int character = RTStmGetc(stm);
        if (character != expected) {
            RTStmUnGetc(character, stm);
            return false;
        }
    }
    int next = RTStmGetc(stm);
    RTStmUnGetc(next, stm);
    return next < 0 || next == '\r' || next == '\n';
}

} // namespace

void LumCorrectLength(LumObj dict, RTStm* stm, int32_t start) {
    int64_t stated = StatedLength(dict);
    if (stated >= 0 && IsEndstreamAt(stm, start + stated)) return;
    RTStmSeek(stm, start, 0);
    int32_t line = start;
    while (!IsEndstreamLine(stm)) {
        if (!LumStmSkipLine(stm)) Raise(kSyntaxStreamEnds);
        line = RTStmTell(stm);
    }
    LumDictPut(dict, atom::Length, LumDirectInteger(line - start));
}

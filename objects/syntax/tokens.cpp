// Reads tokens outside objects: in object headers, trailers and cross-reference sections.
#include "objects/syntax/parser.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/files/stream.h"
#include "support/names.h"

namespace {

// Returns the atom of a name or keyword. It is not retained, so compare it at once. No atom is created for an
// unknown keyword, because damaged data can contain any number of them.
RTAtom AtomOf(const LumToken& token) {
    if (token.kind != kTokenWord) return kNoAtom;
    if (token.text[0] == '/') return RTAtomFromName(token.text + 1);
    RTAtom keyword;
    RTAtomExistsForString(token.text, &keyword);
    return keyword;
}

} // namespace

int32_t LumStmGetPlainToken(RTStm* stm, LumToken* token, RTAtom* name) {
    int32_t skipped = LumScanToken(stm, true, nullptr, 0, token);
    if (name) *name = AtomOf(*token);
    return skipped;
}

int32_t LumStmGetTokenTolerant(RTStm* stm, RTBool skipComments, LumToken* token, RTAtom* name) {
    int32_t skipped = 0;
    RTErrorCode error = RTTry([&] {
        skipped = LumScanToken(stm, skipComments, nullptr, 0, token);
        if (name) *name = AtomOf(*token);
    });
    if (error && !IsSyntaxError(error)) Raise(error);
    if (error) {
        *token = {};
        if (name) *name = kNoAtom;
    }
    return skipped;
}

bool LumStmSkipLine(RTStm* stm) {
    int character = RTStmGetc(stm);
    if (character < 0) return false;
    while (character >= 0 && character != '\r' && character != '\n') character = RTStmGetc(stm);
    while (character == '\r' || character == '\n') character = RTStmGetc(stm);
    RTStmUnGetc(character, stm);
    return true;
}

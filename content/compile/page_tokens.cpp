// Reads content streams token by token for plug-ins.
#include "content/compile/page_tokens.h"

#include <algorithm>
#include <cstring>

namespace {

// Receives a string token in pieces. Stores the first bytes of the string in `token`, and passes each piece
// to `procedure`, which may be null.
struct StringText {
    PDPageToken* token;
    PDPageStringProc procedure;
    RTWord clientData;

    void Add(const LumToken& piece) {
        if (procedure && piece.length > 0) procedure(piece.text, piece.length, clientData);
        if (token->length < PDPageToken::kTextSize) {
            const int32_t room = PDPageToken::kTextSize - token->length;
            memcpy(token->text + token->length, piece.text, size_t(std::min<int32_t>(piece.length, room)));
        }
        token->length += piece.length;
    }
};

void AddPiece(LumToken* piece, RTWord clientData) { reinterpret_cast<StringText*>(clientData)->Add(*piece); }

} // namespace

int32_t PDPageStmGetToken(RTStm* stm, int32_t flags, PDPageStringProc string, RTWord clientData,
                          PDPageToken* token) {
    *token = PDPageToken();
    StringText text = {token, string, clientData};
    LumToken scanned;
    const int32_t start = RTStmTell(stm);
    LumScanToken(stm, flags & kPDTokenSkipComments, AddPiece, reinterpret_cast<RTWord>(&text), &scanned);
    token->kind = scanned.kind;
    token->value = scanned.value;
    if (scanned.kind == kTokenString) {
        text.Add(scanned);
    } else if (scanned.kind == kTokenWord) {
        token->length = scanned.length;
        memcpy(token->text, scanned.text, size_t(std::min(token->length, PDPageToken::kTextSize - 1)));
    }
    return RTStmTell(stm) - start;
}

// Reads a content stream token by token, for plug-ins. The program itself uses a content machine
// (content/machine.h).
#pragma once

#include "objects/syntax/scanner.h"
#include "support/files/stream.h"

struct PDPageToken {
    static constexpr int kTextSize = 256;

    LumTokenKind kind = kTokenEnd;
    int32_t value = 0;         // the value of a number
    char text[kTextSize] = ""; // the first bytes of a text; a word always ends with a zero byte
    int32_t length = 0;        // the length of the whole text
};

// Called by PDPageStmGetToken for each piece of a string token. Long strings have several pieces.
using PDPageStringProc = void (*)(const void* bytes, int32_t length, RTWord clientData);

inline constexpr int32_t kPDTokenSkipComments = 1;

// Reads a token from `stm`. Returns the number of bytes read, or 0 at the end of the stream. `flags` is
// kPDTokenSkipComments or 0. If the token is a string, all its bytes are passed to `string`, which may be
// null.
VELX_API int32_t PDPageStmGetToken(RTStm* stm, int32_t flags, PDPageStringProc string, RTWord clientData,
                                   PDPageToken* token);

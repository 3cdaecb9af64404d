// For plug-ins; the program itself reads pages with a content machine (content/machine.h).
//
// A content stream token by token, for clients that interpret it themselves.
#pragma once

#include "objects/syntax/scanner.h"
#include "support/files/stream.h"

struct PDPageToken {
    static constexpr int kTextSize = 256;

    LumTokenKind kind = kTokenEnd;
    int32_t value = 0;         // of a number
    char text[kTextSize] = ""; // the beginning; of a word always with a zero after it
    int32_t length = 0;        // of the whole text
};

// Receives a string in pieces.
using PDPageStringProc = void (*)(const void* bytes, int32_t length, RTWord clientData);

inline constexpr int32_t kPDTokenSkipComments = 1;

// Returns how many bytes were read, 0 at the end. The flags are kPDTokenSkipComments or 0. The
// string procedure may be null.
VELX_API int32_t PDPageStmGetToken(RTStm* stm, int32_t flags, PDPageStringProc string, RTWord clientData,
                                   PDPageToken* token);

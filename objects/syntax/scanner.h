// The scanner for PDF syntax, used for files and for page contents.
//
// It allocates no memory: the caller gets a long string piece by piece.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <array>

struct RTStm;

enum LumTokenKind : int32_t {
    kTokenEnd = 0, // the end of the data
    kTokenInteger = 1,
    kTokenFixed = 2,
    kTokenWord = 4, // a name with its slash, a keyword, or a delimiter: << >> [ ] { } ) >
    kTokenString = 5,
};

struct LumToken {
    static constexpr int kMaxPiece = 511;

    LumTokenKind kind = kTokenEnd;
    int32_t value = 0;        // the value of an integer, or of a number with a point as 16.16
    char text[kMaxPiece + 1]; // ends with a zero byte, which `length` doesn't count
    int16_t length = 0;
    void* client = nullptr; // free for the caller's LumTokenPieceProc
};

// Called for each part of a long string except the last one. The token's text then has the next 511 bytes.
// When LumScanToken returns, the token's text has the last part.
using LumTokenPieceProc = void (*)(LumToken* token, RTWord clientData);

// Reads one token, and returns the number of bytes that were skipped before it. If `skipComments` is not set,
// the first word of a comment, such as "%%EOF", is a token, and the rest is read like any other text.
//
// `piece` is called for the parts of a long string. If it is null, only the last part is returned. Raises
// kSyntaxOpenString, kSyntaxLongToken, kSyntaxHexString or kSyntaxZeroInName if the syntax is damaged.
VELX_API int32_t LumScanToken(RTStm* stm, RTBool skipComments, LumTokenPieceProc piece, RTWord clientData,
                              LumToken* token);

// --- Character classes -----------------------------------------------------

inline constexpr uint8_t kCharDelimiter = 0x01; // ends a name, number or keyword
inline constexpr uint8_t kCharSpace = 0x02;
inline constexpr uint8_t kCharHexDigit = 0x04;
inline constexpr uint8_t kCharOctalDigit = 0x08;
inline constexpr uint8_t kCharLineEnd = 0x10; // ends a comment
inline constexpr uint8_t kCharInteger = 0x20; // can be part of an integer
inline constexpr uint8_t kCharReal = 0x40;    // can be part of a number with a point
inline constexpr uint8_t kCharAlone = 0x80;   // is a token by itself, or begins a string

extern const std::array<uint8_t, 257> kLumCharClasses;

// Returns the classes of a byte, or of the end of the data (-1).
inline uint8_t LumCharClass(int character) { return kLumCharClasses[size_t(character + 1)]; }

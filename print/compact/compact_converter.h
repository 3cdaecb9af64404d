// Turns compact fonts (CFF) into Type 1 font programs, with their hints.
//
//     CFFConvState* state;
//     if (CFFConvOpen(data, length, &state, Write, Allocate, 2046, clientData) == kCFFDone) {
//         error = CFFConvWriteType1(state, 0, 4, false, true, 1);
//         CFFConvClose(&state);
//     }
//
// It does not depend on the rest of the system. After an error the output is unusable. The names and
// texts of a font come out as data, whatever they contain.
#pragma once

#include <cstddef>
#include <cstdint>

struct CFFConvState;

enum CFFError : uint8_t {
    kCFFDone = 0,
    kCFFTooShort = 1, // or a structure runs past the end
    kCFFStackFull = 2,
    kCFFFewOperands = 3,
    kCFFLooseOperands = 4, // at the end of a dictionary
    kCFFKeyOrder = 5,      // a key of FontInfo behind one of the font's dictionary
    kCFFNoSuchProgram = 6,
    kCFFNoMemory = 7,
    kCFFVersion = 9,
    kCFFOffsetSize = 10,
    kCFFBadEntry = 11, // of an INDEX
    kCFFBadCharStrings = 12,
    kCFFNoCharStrings = 13, // also a font whose glyphs have numbers and no names
    kCFFBadOperator = 14,
    kCFFNestedTooDeep = 15,
    kCFFNameCut = 16,
    kCFFLongReal = 17,
    kCFFManyStems = 18,
    kCFFBadType = 19,
    kCFFNotExpert = 20, // a glyph that the expert encoding does not have
};

using CFFWriteProc = void (*)(const uint8_t* bytes, uint16_t count, bool isEncrypted, void* clientData);
// Allocates if the block is null, and frees if the size is 0. Returns whether it succeeded.
using CFFAllocateProc = bool (*)(void** block, size_t size);

// The caller keeps ownership of the data, which must outlive the state. No write gets more bytes than
// `chunkSize`; 0 means 4096.
CFFError CFFConvOpen(const uint8_t* data, size_t length, CFFConvState** state, CFFWriteProc write,
                     CFFAllocateProc allocate, uint16_t chunkSize, void* clientData);
CFFError CFFConvClose(CFFConvState** state);

// The format has no order of keys, and most producers mix them. After this there is no kCFFKeyOrder.
void CFFConvAcceptAnyKeyOrder(CFFConvState* state);

CFFError CFFConvGetFontCount(const CFFConvState* state, int* count);
CFFError CFFConvGetFontName(const CFFConvState* state, int font, char* buffer, size_t size);

// `lenIV` is the number of bytes before each encrypted glyph, or -1 for plain ones. With the type 2 the
// glyphs stay as they are, in a font of that type.
CFFError CFFConvWriteType1(CFFConvState* state, int font, int lenIV, bool hex, bool eexec,
                           int charStringType);

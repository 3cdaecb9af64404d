// Converts compact fonts (CFF) to Type 1 font programs, including their hints.
//
//     CFFConvState* state;
//     if (CFFConvOpen(data, length, &state, Write, Allocate, 2046, clientData) == kCFFDone) {
//         error = CFFConvWriteType1(state, 0, 4, false, true, 1);
//         CFFConvClose(&state);
//     }
//
// If a function returns an error, the output is unusable. Special characters are escaped or replaced, so a
// font cannot add PostScript of its own.
#pragma once

#include <cstddef>
#include <cstdint>

struct CFFConvState;

enum CFFError : uint8_t {
    kCFFDone = 0,
    kCFFTooShort = 1, // or a structure extends beyond the end of the data
    kCFFStackFull = 2,
    kCFFFewOperands = 3,
    kCFFLooseOperands = 4, // a dictionary ends with operands and no operator
    kCFFKeyOrder = 5,      // a key of FontInfo follows a key of the font dictionary
    kCFFNoSuchProgram = 6,
    kCFFNoMemory = 7,
    kCFFVersion = 9,
    kCFFOffsetSize = 10,
    kCFFBadEntry = 11, // an invalid entry of an INDEX structure
    kCFFBadCharStrings = 12,
    kCFFNoCharStrings = 13, // or the glyphs have numbers instead of names
    kCFFBadOperator = 14,
    kCFFNestedTooDeep = 15,
    kCFFNameCut = 16,
    kCFFLongReal = 17,
    kCFFManyStems = 18,
    kCFFBadType = 19,
    kCFFNotExpert = 20, // a glyph that the expert encoding does not have
};

using CFFWriteProc = void (*)(const uint8_t* bytes, uint16_t count, bool isEncrypted, void* clientData);
// Allocates and frees memory. If `size` is 0, frees `*block`. Otherwise allocates `size` bytes and stores
// their address in `*block`, which is null before. Returns whether it succeeded.
using CFFAllocateProc = bool (*)(void** block, size_t size);

// Opens a compact font. `data` must stay valid until CFFConvClose. `write` gets at most `chunkSize` bytes at
// once, or 4096 if `chunkSize` is 0.
CFFError CFFConvOpen(const uint8_t* data, size_t length, CFFConvState** state, CFFWriteProc write,
                     CFFAllocateProc allocate, uint16_t chunkSize, void* clientData);
CFFError CFFConvClose(CFFConvState** state);

// Makes CFFConvWriteType1 accept the keys of a font's dictionary in any order, instead of returning
// kCFFKeyOrder.
void CFFConvAcceptAnyKeyOrder(CFFConvState* state);

CFFError CFFConvGetFontCount(const CFFConvState* state, int* count);
CFFError CFFConvGetFontName(const CFFConvState* state, int font, char* buffer, size_t size);

// Writes one font as a Type 1 font program. `lenIV` is the number of extra bytes before each encrypted glyph
// program, or -1 if these are not encrypted. A `charStringType` of 2 leaves the glyph programs unconverted.
CFFError CFFConvWriteType1(CFFConvState* state, int font, int lenIV, bool hex, bool eexec,
                           int charStringType);

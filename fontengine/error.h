// How the font engine reports failures.
//
// Functions such as FEBuildCharBitmap return 0 for success and a negative FEResult otherwise. A failure deep
// inside a glyph build is raised as an FEError. The scalers catch it and return an FEResult instead. Most
// errors of lower layers pass through the engine, for example if font data has not arrived yet. So everything
// that a build changes must be held by guards.
#pragma once

#include "support/error.h"

enum FEResult : int {
    kFEDone = 0,
    kFEFailed = -1,          // for example, the glyph's program is malformed
    kFEBadPath = -2,         // the inside of the outline cannot be determined, or an argument is invalid
    kFENoMemory = -4,        // not enough memory, a too complex glyph, or missing TrueType data
    kFENoShapeRoom = -5,     // the run-length shape would be too large or too complex
    kFENoBitmapRoom = -6,    // the bitmap would be too large
    kFEClipped = -7,         // painted, but a part of the shape was outside the bitmap
    kFENoGlyph = -8,         // the glyph cannot be produced
    kFETooLarge = -9,        // too many pixels per em for a bitmap
    kFEMatrixTooLarge = -10, // coordinates would leave the 16.16 range
    kFENoProgram = -11,      // the charstring of the glyph is missing
    kFEBadTranslation = -12, // the translation in the matrix is too large
    kFECollect = -13,        // the glyph is built; call FEEngine::Collect before the next one
    kFEReady = -14,          // the state of an FETransform that can be used for a build
    kFEWrongState = -15,     // a result was not collected, or a build is running
};

// The codes of an FEError. In the Type 1 scaler, the code kFEErrorBase + n stands for the FEResult -n, which
// the scaler's functions then return.
//
// The TrueType scaler also has codes of its own (TTSErrorCode). After most errors, its functions return
// kFENoGlyph.
inline constexpr int kFEErrorBase = 256;
inline constexpr int kFEErrorMalformed = kFEErrorBase - kFEFailed;
inline constexpr int kFEErrorNoRoom = kFEErrorBase - kFENoMemory;
inline constexpr int kFEErrorOverride = kFEErrorBase - kFEMatrixTooLarge;

struct FEError {
    int code;
    const char* text;
};

[[noreturn]] void FERaise(int code, const char* text = "");

// Calls `work` and returns its result. If `work` raises an FEError or runs out of memory, the FEResult for
// this failure is returned. Other errors are raised again.
template <class Work> int FETry(Work&& work) {
    int result = kFENoMemory;
    RTErrorCode error = RTTry([&] {
        try {
            result = work();
        } catch (const FEError& failure) {
            result = kFEErrorBase - failure.code;
        }
    });
    if (error && error != kErrorOutOfMemory) Raise(error);
    return error ? kFENoMemory : result;
}

// Reports a broken invariant of the engine to the procedure that was set with FESetInternalErrorProc.
void FEInternalError();
using FEInternalErrorProc = void (*)(int code);
void FESetInternalErrorProc(FEInternalErrorProc procedure);

// How the font engine reports failures.
//
// The engine's functions return 0 for success and a negative FEResult otherwise. A failure deep inside a
// glyph build is raised as an FEError. The scalers catch it and return the FEResult that belongs to it. Only
// the classes that read the tables of a font let their callers catch it. Errors of lower layers pass through
// the engine, for example if font data has not arrived yet. So everything that a build changes must be held
// by guards.
#pragma once

#include "support/error.h"

enum FEResult : int {
    kFEDone = 0,
    kFEFailed = -1,          // the glyph's program is malformed, or font data is missing
    kFEBadPath = -2,         // the inside of the outline cannot be determined, or an argument is invalid
    kFENoMemory = -4,        // not enough memory, or the glyph is too complex
    kFENoShapeRoom = -5,     // the run-length shape would be too large or too complex
    kFENoBitmapRoom = -6,    // the bitmap would be too large
    kFEClipped = -7,         // painted, but a part of the shape was outside the bitmap
    kFENoGlyph = -8,         // the glyph cannot be produced
    kFETooLarge = -9,        // too many pixels per em for a bitmap
    kFEMatrixTooLarge = -10, // coordinates would leave the 16.16 range
    kFENoProgram = -11,      // the charstring of the glyph is missing
    kFEBadTranslation = -12, // the translation in the matrix is too large
    kFECollect = -13,        // the glyph is built; FEEngine::Collect returns the result
    kFEReady = -14,          // the state of an FETransform that can be used for a build
    kFEWrongState = -15,     // a result was not collected, or a build is running
};

// The codes of an FEError. The code kFEErrorBase + n stands for the FEResult with the value -n. The TrueType
// scaler also has codes of its own, which are in TTSErrorCode.
inline constexpr int kFEErrorBase = 256;
inline constexpr int kFEErrorMalformed = kFEErrorBase - kFEFailed;
inline constexpr int kFEErrorNoRoom = kFEErrorBase - kFENoMemory;
inline constexpr int kFEErrorOverride = kFEErrorBase - kFEMatrixTooLarge;

struct FEError {
    int code;
    const char* text;
};

[[noreturn]] void FERaise(int code, const char* text = "");

// Calls `work`, which builds something, and returns its result. If `work` raises an FEError or runs out of
// memory, the FEResult for this failure is returned. Other errors are raised again.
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

// Informs the user that an invariant of the engine is broken. The caller then skips the operation. The
// message is shown by the procedure that was set with FESetInternalErrorProc.
void FEInternalError();
using FEInternalErrorProc = void (*)(int code);
void FESetInternalErrorProc(FEInternalErrorProc procedure);

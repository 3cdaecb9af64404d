// How the font engine reports failure.
//
// Its operations return 0 for success and a negative FEResult otherwise. What fails
// deep inside a glyph build is raised as an FEError, an exception of the engine's own
// that never leaves it: the scaler turns the code into a result. Errors of the layers
// below (RTError: out of memory, font data that has not arrived yet) pass through, so
// everything that a build changes is held by guards.
#pragma once

#include "support/error.h"

enum FEResult : int {
    kFEDone = 0,
    kFEFailed = -1,          // malformed program, missing font data
    kFEBadPath = -2,         // the outline does not close, or the scaler refused it
    kFENoMemory = -4,        // more memory or more complexity than a glyph may have
    kFENoShapeRoom = -5,     // a run shape cannot grow
    kFENoBitmapRoom = -6,    // a bitmap cannot grow
    kFEClipped = -7,         // painted, but part of the shape lay outside the bitmap
    kFENoGlyph = -8,         // the glyph cannot be produced
    kFETooLarge = -9,        // too many pixels per em for a bitmap
    kFEMatrixTooLarge = -10, // coordinates would leave the 16.16 range
    kFENoProgram = -11,      // a charstring or subroutine is missing
    kFEBadTranslation = -12, // only translations by parts of a pixel are taken
    kFECollect = -13,        // built; FEEngine::Collect gives the result
    kFEReady = -14,
    kFEWrongState = -15, // a result was not collected, or a build is running
};

// Codes of FEError. 256 to 273 stand for the results 0 to -17; the TrueType scaler has
// codes of its own from 257 up, see there.
inline constexpr int kFEErrorBase = 256;
inline constexpr int kFEErrorMalformed = kFEErrorBase - kFEFailed;
inline constexpr int kFEErrorNoRoom = kFEErrorBase - kFENoMemory;
inline constexpr int kFEErrorOverride = kFEErrorBase - kFEMatrixTooLarge;

struct FEError {
    int code;
    const char* text;
};

[[noreturn]] void FERaise(int code, const char* text = "");

// Runs a build and returns its result. An FEError and missing memory become results too;
// other errors of the layers below are raised again.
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

// A broken invariant inside the engine. It is shown to the user through the procedure
// that the font services install, and the operation is skipped.
void FEInternalError();
using FEInternalErrorProc = void (*)(int code);
void FESetInternalErrorProc(FEInternalErrorProc procedure);

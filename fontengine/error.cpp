/*
 * Throws the engine's errors, and passes broken invariants to one settable procedure, or drops
 * them if none is set.
 */
#include "fontengine/error.h"

namespace {
FEInternalErrorProc internalErrorProc = nullptr;
}

void FERaise(int code, const char* text) { throw FEError{code, text}; }

void FEInternalError() {
    if (internalErrorProc) internalErrorProc(0);
}

void FESetInternalErrorProc(FEInternalErrorProc procedure) { internalErrorProc = procedure; }

// Reading what a stranger has written.
//
// What is wrong in a file is dropped, or reported in the reader's own terms. Missing memory and
// data that hasn't arrived yet are no faults of the file: they are always raised as they are, so
// that the question can be asked again.
// Internal to docmodel.
#pragma once

#include "support/error.h"

constexpr bool PDIsFaultOfFile(RTErrorCode error) {
    return error != kErrorOutOfMemory && error != kErrorFramesFull && RTErrorArea(error) != 10;
}

// False when the file is to blame for a failure.
template <class Read> bool PDTryRead(Read&& read) {
    const RTErrorCode error = RTTry(read);
    if (error && !PDIsFaultOfFile(error)) Raise(error);
    return error == 0;
}

template <class Read> void PDReadOrRaise(RTErrorCode code, Read&& read) {
    if (!PDTryRead(read)) Raise(code);
}

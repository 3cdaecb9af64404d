// Reads untrusted data, and reports any damage by an error code that fits the operation.
// Internal to docmodel.
#pragma once

#include "support/error.h"

// Calls `read`, and raises `code` if the data is damaged. Other errors are passed on unchanged.
template <class Read> void PDReadOrRaise(RTErrorCode code, Read&& read) {
    if (RTTryRead(read)) Raise(code);
}

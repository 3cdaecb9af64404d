// Reading untrusted data, for operations that report damage in their own terms.
// Internal to docmodel.
#pragma once

#include "support/error.h"

// Raises `code` in place of any error of damaged data.
template <class Read> void PDReadOrRaise(RTErrorCode code, Read&& read) {
    if (RTTryRead(read)) Raise(code);
}

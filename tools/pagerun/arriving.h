// Simulates a file that arrives over a slow network. The next piece of requested data arrives when a function
// waits for it, or calls DeliverNextPiece.
#pragma once

#include "support/files/file.h"

// Opens a file whose data arrives piece by piece. Only one such file can be open at a time.
RTFile* OpenArriving(RTPathName path);

// Delivers the next piece of requested data to the file. Returns false if all requested data had arrived
// before.
bool DeliverNextPiece();

// Calls `work`, and calls it again while it fails because data has not arrived yet. Raises any other error.
template <class Work> void InsistOn(Work&& work) {
    RTErrorCode error;
    while ((error = RTTry(work)) == kErrorNotThereYet) DeliverNextPiece();
    if (error) Raise(error);
}

// Simulates a file that arrives over a slow network. The next piece of the requested data arrives when a
// function waits for it, or when DeliverNextPiece is called.
#pragma once

#include "support/files/file.h"

// Opens a file whose data arrives piece by piece. Only one such file can be open at a time.
RTFile* OpenArriving(RTPathName path);

// Delivers the next piece of the data that was requested from the file of OpenArriving. Returns false if no
// requested data is left.
bool DeliverNextPiece();

// Calls `work` again and again until it no longer fails because data of the file has not arrived yet. Raises
// any other error.
template <class Work> void InsistOn(Work&& work) {
    RTErrorCode error;
    while ((error = RTTry(work)) == kErrorNotThereYet) DeliverNextPiece();
    if (error) Raise(error);
}

// A file that arrives over time, as over a slow network: the next piece of what was asked for
// comes when a read waits for it, or when somebody calls for it here.
#pragma once

#include "support/files/file.h"

// One at a time.
RTFile* OpenArriving(RTPathName path);

// False when nothing was asked for.
bool DeliverNextPiece();

// Does something that needs data of the file, as often as it takes.
template <class Work> void InsistOn(Work&& work) {
    RTErrorCode error;
    while ((error = RTTry(work)) == kErrorNotThereYet) DeliverNextPiece();
    if (error) Raise(error);
}

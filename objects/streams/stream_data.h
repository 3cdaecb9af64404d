// The data of stream objects.
//
// It is never held in memory as a whole: it is read from where it is stored, through the
// stream's filters. Any number of streams can be open on one file and be read in turns.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

enum LumDataForm : int32_t {
    kDataStored = 0,     // byte for byte
    kDataDeciphered = 1, // but still encoded
    kDataDecoded = 2,
};

// Opens the data for reading; the caller closes the stream with RTStmClose. It ends where
// the data ends. Data that the dictionary places in an outside file (F) comes from there;
// kErrorNoSuchFile when there is no such file.
VELX_API RTStm* LumStreamOpenStm(LumObj stream, int32_t form);

// The decoded data, for callers that keep all of it in memory: it ends early, as if damaged, if it is
// unreasonably large compared to the stored data.
RTStm* LumStreamOpenToKeep(LumObj stream);

// Reads up to `size` bytes of the decoded data and returns how many there were.
VELX_API int32_t LumStreamGetData(LumObj stream, void* buffer, int32_t size);

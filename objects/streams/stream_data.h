// The data of stream objects.
//
// It is never in memory as a whole, but is read from the file through the filters of the stream object. Any
// number of streams can be open on one file, and can be read in any order.
#pragma once

#include "objects/object.h"
#include "support/files/stream.h"

enum LumDataForm : int32_t {
    kDataStored = 0,     // as in the file
    kDataDeciphered = 1, // decrypted, but still encoded
    kDataDecoded = 2,
};

// Opens the data of a stream object for reading. Close the returned stream with RTStmClose. If the dictionary
// names an external file (F), the data comes from that file. Raises kErrorNoSuchFile if it does not exist.
VELX_API RTStm* LumStreamOpenStm(LumObj stream, int32_t form);

// Opens the decoded data of a stream object for a caller that keeps all of it in memory. If the decoded data
// is unreasonably large compared to the stored data, it ends early, as if it were damaged.
RTStm* LumStreamOpenToKeep(LumObj stream);

// Reads up to `size` bytes of a stream object's decoded data, and returns their number.
VELX_API int32_t LumStreamGetData(LumObj stream, void* buffer, int32_t size);

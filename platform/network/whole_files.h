// Reading, replacing and extending a file in one step, by its drive path.
#pragma once

#include "platform/network/network.h"

namespace platform::network {

// ERROR_MORE_DATA if the file has more than `most` bytes; those are read all the same.
VELX_TYPE APIRET ReadWholeFile(Text path, size_t most, std::string* bytes);

// A failure leaves the file as it was. Both make one that is missing.
VELX_TYPE APIRET ReplaceWholeFile(Text path, Text bytes);
VELX_TYPE APIRET AppendToFile(Text path, Text bytes);

} // namespace platform::network

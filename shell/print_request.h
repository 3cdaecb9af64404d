// What the shell adds to a request to print: the platform record of UIDocPrintParams.
#pragma once

#include <cstdint>

namespace shell {

struct PrintRequest {
    uint32_t size = sizeof(PrintRequest);
    char printer[256] = {}; // empty: the default one
};

} // namespace shell

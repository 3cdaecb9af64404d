// Titles and notes of documents, as texts that can be shown.
#pragma once

#include "support/types.h"

#include <string>

namespace viewer {

struct HostText {
    std::string text;     // in the host's code page
    int32_t encoding = 0; // the host's multibyte encoding when the text needs that, else 0
};

// PDAnnotGetTitle, PDBookmarkGetTitle and their kin.
using TextGetter = int32_t (*)(LumObj owner, char* buffer, int32_t size);

// Every line ends with a carriage return, whichever way the document ends it.
HostText ReadHostText(TextGetter get, LumObj owner);
// All on one line: control characters become spaces.
HostText ReadHostTitle(TextGetter get, LumObj owner);

} // namespace viewer

// Converts titles and notes of documents to texts that can be shown on the screen.
#pragma once

#include "support/types.h"

#include <string>

namespace viewer {

// A text from a document, converted for the screen.
struct HostText {
    std::string text;     // in the system's encoding
    int32_t encoding = 0; // PDGetHostEncoding() if the document has the text in Unicode, otherwise 0
};

// A function that reads a text of `owner`, such as PDAnnotGetTitle.
using TextGetter = int32_t (*)(LumObj owner, char* buffer, int32_t size);

// Returns a text of `owner` that may have several lines. Line breaks become carriage returns.
HostText ReadHostText(TextGetter get, LumObj owner);
// Returns a text of `owner` as a single line, with spaces for line breaks and other control characters.
HostText ReadHostTitle(TextGetter get, LumObj owner);

} // namespace viewer

// Opens a document for a command of pagerun, and closes everything at the end.
//
//     const Opened opened(arguments);
//     PDDocGetNumPages(opened.doc) ...
#pragma once

#include "docmodel/docmodel_api.h"
#include "tools/pagerun/command.h"

// Starts the core. The destructor closes all documents, and shuts the core down.
class Core {
public:
    Core();
    ~Core();
    Core(const Core&) = delete;
    Core& operator=(const Core&) = delete;
};

RTPathPtr PathOf(const std::string& hostPath);

// Returns the visible part of a page, without rounding it to whole points.
FixedRect ExactCropBox(PDPage* page);

// Opens the file that is named by the first word of `arguments`. If `arriving` is true, its data arrives
// piece by piece (see arriving.h).
PDDoc* OpenDocument(const Arguments& arguments, bool arriving = false);

class Opened : Core {
public:
    explicit Opened(const Arguments& arguments, bool arriving = false)
        : doc(OpenDocument(arguments, arriving)) {}

    // Returns the index of the page whose number is `word`. Raises an error if there is no such page.
    int32_t PageIndex(const std::string& word) const;

    // A range of pages. The user types it as "3", "3-5", or "3-" for all pages from 3 on.
    struct Range {
        int32_t first, last; // indices
    };
    Range PageRange(const std::string& text) const;

    // Prints a message for each page in the range that stays blank, because it cannot be read or has an
    // unsupported size. Returns kFailed if there is such a page.
    int ComplainOfBlank(Range pages) const;

    // Returns the problems that the core has found in the document so far. The core remembers only the first
    // three.
    std::vector<std::string> Problems() const;

    PDDoc* const doc;
};

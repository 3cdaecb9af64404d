// A document for a command: starts the core and opens the file, with the password that the user
// gave; closes everything at the end.
//
//     const Opened opened(arguments);
//     PDDocGetNumPages(opened.doc) ...
#pragma once

#include "docmodel/docmodel_api.h"
#include "tools/pagerun/command.h"

// The core, started. At its end it closes what is still open.
class Core {
public:
    Core();
    ~Core();
    Core(const Core&) = delete;
    Core& operator=(const Core&) = delete;
};

RTPathPtr PathOf(const std::string& hostPath);

// The visible part of the page, not rounded to whole points.
FixedRect ExactCropBox(PDPage* page);

// The file of the first word; it can arrive over time (arriving.h).
PDDoc* OpenDocument(const Arguments& arguments, bool arriving = false);

class Opened : Core {
public:
    explicit Opened(const Arguments& arguments, bool arriving = false)
        : doc(OpenDocument(arguments, arriving)) {}

    // From the number of a page as the user typed it. Gives up when there is no such page.
    int32_t PageIndex(const std::string& word) const;

    // From "3", "3-5", or "3-" for all from there.
    struct Range {
        int32_t first, last; // indices
    };
    Range PageRange(const std::string& text) const;

    // Complains of those pages that are blank because they can't be read, or for their size. They have no
    // words either. Returns kFailed if there are any.
    int ComplainOfBlank(Range pages) const;

    // The problems that the core has found in the document so far; it keeps the first three.
    std::vector<std::string> Problems() const;

    PDDoc* const doc;
};

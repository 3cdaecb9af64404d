// A document for a command: starts the core and opens the file, with the password that the user
// gave; closes everything at the end.
//
//     const Opened opened(arguments);
//     PDDocGetNumPages(opened.doc) ...
#pragma once

#include "docmodel/docmodel_api.h"
#include "tools/pagerun/command.h"

class Opened {
public:
    // The file of the first word; it can arrive over time (arriving.h).
    explicit Opened(const Arguments& arguments, bool arriving = false);
    ~Opened();
    Opened(const Opened&) = delete;
    Opened& operator=(const Opened&) = delete;

    PDDoc* doc = nullptr;
};

// Prints a file by running the viewer with its printing switches.
// Internal to launcher/docclass.
#pragma once

#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/programs.h"

#include <memory>

namespace docclass {

inline constexpr char kClassName[] = "DocClass";

struct PrintRequest {
    std::optional<PROGDETAILS> program; // the program associated with the file, if there is one
    std::shared_ptr<const PrintsDocument> document;
    std::string queue;
};

// Queues the request and returns at once. A separate thread prints the files one after the other. If the
// desktop's own thread waited for the viewer, the viewer could not ask the desktop for anything. A failure
// shows a message box.
void PrintSoon(PrintRequest request);

} // namespace docclass

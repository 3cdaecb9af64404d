// Prints a file by running the viewer with its printing switches.
// Internal to launcher/docclass.
#pragma once

#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/programs.h"

#include <memory>

namespace docclass {

inline constexpr char kClassName[] = "DocClass";

struct PrintRequest {
    std::optional<PROGDETAILS> program; // empty if none is associated with the file
    std::shared_ptr<const PrintsDocument> document;
    std::string queue;
};

// Returns at once. The files are printed one after the other on a thread of their own, since the viewer may
// ask the shell for something while it is waited for. A failure shows a message box.
void PrintSoon(PrintRequest request);

} // namespace docclass

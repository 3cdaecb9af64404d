// The file in a message, and in the command that it offers.
#pragma once

#include "viewer/base/types.h"

#include <string>

namespace shell {

// Messages about a document can begin with its name, "NAME.pdf", and end with a command that makes a copy of
// it: OLD.pdf is what that reads, and NEW.pdf what it writes. Puts the real names there, in a command those
// of the host, quoted for a shell: the copy lies beside the original, and replaces no file. Without a
// document the file is the one that was opened last. Below a command, a line tells how to copy it
// (MB_COMMAND); it is also written to the standard error output, alone, because the rest can contain names
// from the document.
std::string WithFileNames(std::string message, UIDoc* document, bool* hasCommand);

void NoteOpenedFiles(); // from now on

} // namespace shell

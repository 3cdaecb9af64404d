// The file in a message, and in the command that it offers.
#pragma once

#include "viewer/base/types.h"

#include <string>

namespace shell {

// Messages about a document name it "NAME.pdf", and commands that make a copy of it read OLD.pdf and write
// NEW.pdf. Puts the real names there, in a command those of the host, quoted for a shell: the copy lies
// beside the original, and replaces no file. Without a document the file is the one that was opened last. A
// message with a command also goes to the standard error output.
std::string WithFileNames(std::string message, UIDoc* document);

void NoteOpenedFiles(); // from now on

} // namespace shell

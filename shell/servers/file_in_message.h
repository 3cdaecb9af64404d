// Inserts the names of a document's file into messages to the user.
#pragma once

#include "viewer/base/types.h"

#include <string>

namespace shell {

// Inserts the real file names into a message about a document. The message can begin with "NAME.pdf", which
// stands for the document's name. It can end with a command that makes a copy of the file. In the command,
// "OLD.pdf" stands for the file, and "NEW.pdf" for the copy. They are replaced by host paths, quoted for a
// shell. The copy gets an unused name, normally in the same folder. If the document is not a file of this
// machine, or its drive does not answer, the command does not change. If `document` is null, the file is the
// one that was opened last.
//
// Sets `*hasCommand` to whether there is a command. If there is one, adds a line that tells the user how to
// copy the command (MB_COMMAND). If the command has got host paths, also writes it to the standard error
// output. The rest of the message is not written there, because it can contain names from the document.
std::string WithFileNames(std::string message, UIDoc* document, bool* hasCommand);

// Must be called once when the viewer starts, so that WithFileNames knows which file was opened last.
void NoteOpenedFiles();

} // namespace shell

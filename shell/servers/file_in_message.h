// Inserts the names of a document's file into messages to the user.
#pragma once

#include "viewer/base/types.h"

#include <string>

namespace shell {

// Inserts the real file names into a message about a document. If `document` is null, the message is about
// the file that was opened last.
//
// The message can begin with "NAME.pdf", which stands for the document's name. It can end with a command that
// copies the file "OLD.pdf" to "NEW.pdf". These two names are replaced by host paths, quoted for a shell. The
// copy gets an unused name. If the document is not a file of this machine, or its drive does not answer, the
// command does not change.
//
// Sets `*hasCommand` to whether there is a command. If there is one, adds a line that tells the user how to
// copy the command to the clipboard (see MB_COMMAND). Also writes a command with host paths to the standard
// error output, but not the rest of the message, which can contain names from the document.
std::string WithFileNames(std::string message, UIDoc* document, bool* hasCommand);

// Makes the shell remember the name of the file that the viewer has last tried to open. If a file cannot be
// opened, WithFileNames inserts this name into the message about it. Call this once when the viewer starts.
void NoteOpenedFiles();

} // namespace shell

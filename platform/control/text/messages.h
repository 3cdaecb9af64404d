// Error messages by number, from message files, and details about the last failed call.
//
// A message file is text in the process code page, a message a line: "SYS0002: The system cannot...".
// It is looked for by its name, along DPATH, and in \OS2\SYSTEM of the boot drive. What the file OSO001.MSG
// lacks, or has in another format, is taken from the system's own messages.
#pragma once

#include "platform/control/return_codes.h"

#include <string>
#include <vector>

inline constexpr char kSystemMessageFile[] = "OSO001.MSG";

// The message with its identifier in front and CR LF at its end; "%1" to "%9" stand for the inserts.
// Number 0 is bare: the letters for yes, no, abort, retry and ignore, with blanks between them.
// ERROR_FILE_NOT_FOUND, ERROR_MR_MID_NOT_FOUND.
VELX_API APIRET DosGetMessage(const std::vector<std::string>& inserts, uint32_t number, const char* file,
                              std::string* message);

struct ERRINFO {
    uint32_t idError;
    std::vector<std::string> messages; // the service that failed, and what went wrong
};
// Of the last error of this thread, even after WinGetLastError has taken its number. Reading clears it.
// Returns false if there is no error, or no information about it.
VELX_API bool WinGetErrorInfo(ERRINFO* info);

namespace platform {

// The system's messages as the text of a message file.
VELX_TYPE std::string SystemMessages();

} // namespace platform

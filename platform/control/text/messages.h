// Returns error messages from message files by their numbers, and details about the last failed call.
//
// A message file is a text file in the process code page, with one message on each line, such as "SYS0002:
// The system cannot...". The file is looked for under its name as given, in the folders of DPATH, and in
// \OS2\SYSTEM on the boot drive. If OSO001.MSG is missing, lacks a message or has another format, the
// system's built-in message is used.
#pragma once

#include "platform/control/return_codes.h"

#include <string>
#include <vector>

inline constexpr char kSystemMessageFile[] = "OSO001.MSG";

// Returns the message `number` from a message file. It begins with its identifier and ends with CR LF. "%1"
// to "%9" in the message are replaced by the inserts. Message 0 has neither identifier nor CR LF, but the
// letters for yes, no, abort, retry and ignore, with blanks between them. Returns ERROR_FILE_NOT_FOUND if
// there is no such file, and ERROR_MR_MID_NOT_FOUND if it lacks the message.
VELX_API APIRET DosGetMessage(const std::vector<std::string>& inserts, uint32_t number, const char* file,
                              std::string* message);

struct ERRINFO {
    uint32_t idError;
    std::vector<std::string> messages; // the service that failed, and what went wrong
};
// Returns details about the last error of this thread, but only once for each error. WinGetLastError is
// independent of this. Returns false if there are no details.
VELX_API bool WinGetErrorInfo(ERRINFO* info);

namespace platform {

// Returns the system's built-in messages as the text of a message file.
VELX_TYPE std::string SystemMessages();

} // namespace platform

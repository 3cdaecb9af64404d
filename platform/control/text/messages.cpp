/*
 * Supplies the texts for error numbers in two separate ways. DosGetMessage looks for a numbered
 * line in a message file, falls back to a built-in table if the system's own file lacks it, and
 * puts the caller's inserts into the text. The built-in table is first written out in the format
 * of such a file, so that one function reads both. WinGetErrorInfo takes a recorded error and
 * looks it up in the tables of windows, profiles and the desktop.
 */
#include "platform/control/text/messages.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/last_error.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <sstream>

namespace platform {

namespace {

struct Numbered {
    uint32_t number;
    const char* text;
};

// A text can have places for inserts, such as %1, which DosGetMessage fills. SystemMessages prints
// the numbers with four digits.
constexpr Numbered kSystemMessages[] = {
    {0, "Y N A R I"},
    {ERROR_INVALID_FUNCTION, "The function is not correct."},
    {ERROR_FILE_NOT_FOUND, "The system cannot find the file specified."},
    {ERROR_PATH_NOT_FOUND, "The system cannot find the path specified."},
    {ERROR_TOO_MANY_OPEN_FILES, "Too many files are open."},
    {ERROR_ACCESS_DENIED, "Access is denied."},
    {ERROR_INVALID_HANDLE, "The handle is not valid."},
    {ERROR_NOT_ENOUGH_MEMORY, "There is not enough memory."},
    {ERROR_BAD_ENVIRONMENT, "The environment is not correct."},
    {ERROR_BAD_FORMAT, "The file is not a program that can be run."},
    {ERROR_INVALID_DRIVE, "The system cannot find the drive specified."},
    {18, "There are no more files."},
    {ERROR_WRITE_PROTECT, "The medium is write-protected."},
    {ERROR_NOT_READY, "The drive is not ready."},
    {ERROR_NOT_DOS_DISK, "The medium is not formatted."},
    {ERROR_GEN_FAILURE, "The device does not work as it should."},
    {ERROR_SHARING_VIOLATION, "The file is in use by another process."},
    {ERROR_INVALID_PARAMETER, "A parameter is not correct."},
    {ERROR_TOO_MANY_SEM_REQUESTS, "The semaphore has been requested too often."},
    {ERROR_SEM_OWNER_DIED, "The owner of the semaphore has ended."},
    {ERROR_BROKEN_PIPE, "The other end of the pipe has been closed."},
    {ERROR_BUFFER_OVERFLOW, "The buffer is too small."},
    {ERROR_DISK_FULL, "There is not enough space on the disk."},
    {ERROR_SEM_TIMEOUT, "The time to wait for the semaphore has run out."},
    {ERROR_INVALID_NAME, "The name holds a character that is not allowed."},
    {ERROR_WAIT_NO_CHILDREN, "There is no child process to wait for."},
    {ERROR_CHILD_NOT_COMPLETE, "The child process has not ended yet."},
    {ERROR_LABEL_TOO_LONG, "The volume label has more than 11 characters."},
    {ERROR_BUSY, "The resource is in use."},
    {ERROR_ALREADY_EXISTS, "The name exists already."},
    {ERROR_SEM_NOT_FOUND, "There is no semaphore of that name."},
    {206, "The file name is too long."},
    {ERROR_BAD_PIPE, "The pipe is in the wrong state."},
    {ERROR_PIPE_BUSY, "All instances of the pipe are busy."},
    {ERROR_NO_DATA, "The pipe has no data."},
    {ERROR_PIPE_NOT_CONNECTED, "Nobody is at the other end of the pipe."},
    {ERROR_MORE_DATA, "More data is available."},
    {ERROR_DUPLICATE_NAME, "The name is in use."},
    {ERROR_NOT_OWNER, "The thread does not own the semaphore."},
    {ERROR_INVALID_PROCID, "There is no process with that number."},
    {ERROR_MR_MID_NOT_FOUND, "The message file has no message %1."},
    {ERROR_QUE_NAME_NOT_EXIST, "There is no queue of that name."},
    {ERROR_INVALID_ADDRESS, "The address is not valid."},
    {ERROR_TIMEOUT, "The time to wait has run out."},
};

// The error numbers of windows, profiles and the desktop. They are repeated here, because this folder must
// not include queue.h, profile.h and objects.h, which define them.
constexpr Numbered kWindowErrors[] = {
    {1, "The window does not exist"},
    {2, "The thread has no message queue"},
    {3, "A parameter is not correct"},
    {4, "The handle is not valid"},
    {5, "The bitmap is in use"},
    {6, "A metafile keeps pictures only"},
    {0x20F8, "The region is a clip region"},
};
// The numbers of the three error tables must not overlap, because WinGetErrorInfo names the
// service by the first table that has the number.
constexpr Numbered kProfileErrors[] = {
    {0x1301, "The profile is not open"},     {0x1302, "There is no such application or key"},
    {0x1303, "The buffer is too small"},     {0x1304, "The file is missing, or no profile"},
    {0x1305, "The file cannot be written"},  {0x1306, "The file is damaged"},
    {0x1307, "A name or value is too long"},
};
constexpr Numbered kDesktopErrors[] = {
    {0x1700, "The class is protected"},
    {0x1701, "The class is unknown, or its library does not work"},
    {0x1707, "The shell does not answer"},
    {0x1709, "The object refuses the request"},
    {0x1711, "The profiles cannot be written"},
    {0x1712, "The location is no folder"},
    {0x1713, "The buffer is too small"},
    {0x1714, "The object was not found"},
    {0x1718, "The object exists already"},
    {0x1719, "The flags are not valid"},
    {0x1720, "The identifier is not valid"},
};

// An identifier is three letters, four digits, a colon and a space, so 9 characters. `sizeof` also
// counts the terminating zero, hence the - 1.
constexpr size_t kLettersOfIdentifier = 3, kIdentifierLength = sizeof "SYS0000: " - 1;

// A file at the given name has priority over the data path and the system directory of the boot
// drive. DosGetMessage takes an empty result as not found.
std::string FindMessageFile(const std::string& name) {
    if (FileExists(name)) return name;
    return SearchPath(DataPath() + ';' + BootDrive() + ":\\OS2\\SYSTEM", name);
}

// Returns the line with its identifier but without its line end, or an empty text if there is
// none. A file that could not be opened has no lines and gives the same result.
std::string LineOf(std::istream&& file, uint32_t number) {
    char digits[16];
    // The three letters are left out, because they differ between message files. For 2, this is
    // "0002: ".
    snprintf(digits, sizeof digits, "%04u: ", number);
    // The digits must first occur right after the three letters, so the same digits later in a
    // message do not count. Cutting at '\r' removes the rest of a CR LF line end, of which getline
    // takes only the LF.
    for (std::string line; std::getline(file, line);)
        if (line.find(digits) == kLettersOfIdentifier) return line.substr(0, line.find('\r'));
    return "";
}

// Replaces %1 to %9 in a single pass, so a percent sign within an insert is not replaced again. A
// place without an insert stays in the text: with two inserts, "%3" remains "%3".
std::string WithInserts(const std::string& text, const std::vector<std::string>& inserts) {
    std::string filled;
    for (size_t at = 0; at < text.size(); at++) {
        // A '%' at the very end reads the terminating zero of the string. That, and other
        // characters below '1', give a negative difference, which becomes a huge index and fails
        // the test below.
        const size_t index = text[at] == '%' ? size_t(text[at + 1] - '1') : inserts.size();
        // The limit of 9 matters with more than nine inserts: ':' follows '9' in ASCII, so "%:"
        // would otherwise give the index 9 and take the tenth insert.
        if (index < std::min<size_t>(inserts.size(), 9))
            filled += inserts[index], at++;
        else
            filled += text[at];
    }
    return filled;
}

} // namespace

// Writes the built-in table in the format of a message file, which LineOf expects.
std::string SystemMessages() {
    std::string lines;
    for (const auto& [number, text] : kSystemMessages) {
        char identifier[16];
        snprintf(identifier, sizeof identifier, "SYS%04u: ", number);
        lines += std::string(identifier) + text + "\r\n";
    }
    return lines;
}

} // namespace platform

using namespace platform;

APIRET DosGetMessage(const std::vector<std::string>& inserts, uint32_t number, const char* file,
                     std::string* message) {
    const std::string path = FindMessageFile(file);
    const bool isSystems = strcasecmp(file, kSystemMessageFile) == 0;
    // Only the system's own messages can do without a file, because they are built in.
    if (path.empty() && !isSystems) return ERROR_FILE_NOT_FOUND;
    // If the path has no host path, the empty name opens no file, and `line` is empty.
    std::string line = path.empty() ? "" : LineOf(std::ifstream(HostPath(path).value_or("")), number);
    // For the system's file, a line with nothing after its identifier counts as missing too, and
    // the built-in text replaces it.
    if (line.size() <= kIdentifierLength && isSystems)
        line = LineOf(std::istringstream(SystemMessages()), number);
    // `message` is left unchanged on failure. Message 0 is returned without its identifier,
    // inserts or line end; the others keep the identifier and get a CR LF.
    if (line.empty()) return ERROR_MR_MID_NOT_FOUND;
    *message = number == 0 ? line.substr(kIdentifierLength) : WithInserts(line, inserts) + "\r\n";
    return NO_ERROR;
}

// Returns false and leaves `info` unchanged if no table has the number.
bool WinGetErrorInfo(ERRINFO* info) {
    // Fetched once, before the search, so that all three tables are compared with the same error.
    const uint32_t error = TakeErrorForInfo();
    // A generic lambda, because the tables are arrays of different lengths and so of different
    // types.
    const auto describe = [&](const char* service, const auto& errors) {
        const Numbered* found = std::ranges::find(errors, error, &Numbered::number);
        if (found != std::end(errors)) *info = {error, {service, found->text}};
        return found != std::end(errors);
    };
    // The `||` ends the search at the first table that has the number.
    return describe("Windows", kWindowErrors) || describe("Profiles", kProfileErrors) ||
           describe("Desktop", kDesktopErrors);
}

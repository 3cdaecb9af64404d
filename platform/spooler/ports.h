// The destinations of jobs: the folder C:\PRINTED, and the printers of the host.
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/spooler.h"

#include <optional>

namespace platform::spooler {

inline constexpr char kFolderPort[] = "FILE";
inline constexpr char kFolder[] = "C:\\PRINTED";
inline constexpr std::string_view kHostPort = "HOST:"; // followed by the printer's name

// The folder as the user would look for it on the host.
std::string FolderForUser();

// Texts are in the code page. The name is one that the code page can express.
struct HostPrinter {
    std::string name, description;
    bool isDefault;
};
// None without a print system; nothing at all if that does not answer soon.
std::optional<std::vector<HostPrinter>> HostPrinters();

// Sends the complete data of a job, which lies in a file of the host. Returns what went wrong, if anything.
std::optional<std::string> SendToPort(const std::string& port, const PrintJobInfo& job,
                                      const std::string& hostPath);

} // namespace platform::spooler

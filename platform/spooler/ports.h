// The destinations of jobs: the folder C:\PRINTED, and the printers of the host (host_printers.h).
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/spooler.h"

#include <atomic>
#include <optional>

namespace platform::spooler {

inline constexpr char kFolderPort[] = "FILE";
inline constexpr char kFolder[] = "C:\\PRINTED";

// The folder as the user would look for it on the host.
std::string FolderForUser();

// Sends the complete data of a job, which is in a file of the host. Returns what went wrong, if anything: an
// empty text if the job was canceled. Only jobs for a printer of the host take long enough for that.
std::optional<std::string> SendToPort(const std::string& port, const PrintJobInfo& job,
                                      const std::string& hostPath, const std::atomic<bool>* isCanceled);

} // namespace platform::spooler

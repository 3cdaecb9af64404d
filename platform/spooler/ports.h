// The ports to which jobs are sent: the folder C:\PRINTED, and the printers of the host (host_printers.h).
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/spooler.h"

#include <atomic>
#include <optional>

namespace platform::spooler {

inline constexpr char kFolderPort[] = "FILE";
inline constexpr char kFolder[] = "C:\\PRINTED";

// Returns the host path of the folder C:\PRINTED as a text for the user, in which "~" stands for the home
// folder.
std::string FolderForUser();

// Sends a job, whose data is in the file `hostPath`. Returns nullopt on success. On failure, returns a text
// that tells the user the reason. The text is empty if the job was canceled. Only jobs for a printer of the
// host can be canceled.
std::optional<std::string> SendToPort(const std::string& port, const PrintJobInfo& job,
                                      const std::string& hostPath, const std::atomic<bool>* isCanceled);

} // namespace platform::spooler

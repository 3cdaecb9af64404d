// The printers of the host, which are managed by the host's print system.
//
// A print server can accept a connection and never answer, so every call that needs the server runs on a
// thread of its own, and the caller can stop waiting for it.
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/printer.h"

#include <atomic>
#include <optional>

namespace platform::spooler {

inline constexpr std::string_view kHostPort = "HOST:"; // followed by the printer's name

// A printer of the host. Its texts are in the code page. A text that the code page cannot express is replaced
// by an alias (shown_names.h).
struct HostPrinter {
    std::string name, description;
    bool isDefault = false;
    // The number of the paper that the user has set for the printer. Empty if the user has set none, or if
    // its size is not known.
    std::optional<size_t> ownPaper;
    // The number of the printer's usual paper. Empty if the print system does not know this paper.
    std::optional<size_t> usualPaper;
    PaperMargins margins;
};

// Returns the printers of the host. The list is empty if no connection to a print system can be made. If the
// request fails or is not answered in time, returns the printers of the last answer, or nullopt if there are
// none.
std::optional<std::vector<HostPrinter>> HostPrinters();

// Returns the printer at a port as HostPrinters has last found it, or nullopt if HostPrinters has found none.
std::optional<HostPrinter> LastKnownPrinter(const std::string& port);

// Sends a job to a printer of the host. Returns nullopt on success. On failure, returns a text that tells the
// user the reason. The text is empty if the job was canceled.
std::optional<std::string> SendToHost(const std::string& printer, const PrintJobInfo& job,
                                      const std::string& title, const std::string& hostPath,
                                      const std::atomic<bool>* isCanceled);

} // namespace platform::spooler

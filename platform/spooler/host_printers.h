// The printers of the host, which its print system knows.
//
// A print server can accept a connection and never answer, and looking for a network printer takes as long as
// the network likes. So every call that needs the server runs on a thread of its own, which the caller can
// leave behind.
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/printer.h"

#include <atomic>
#include <optional>

namespace platform::spooler {

inline constexpr std::string_view kHostPort = "HOST:"; // followed by the printer's name

// Texts are in the code page, with aliases for what it cannot express (shown_names.h).
struct HostPrinter {
    std::string name, description;
    bool isDefault = false;
    // The paper that the user has set for the printer or that it usually has, if Papers() lists it.
    std::optional<size_t> paper;
    PaperMargins margins;
};

// Empty if the host has no print system. No list at all if that has never answered in time.
std::optional<std::vector<HostPrinter>> HostPrinters();

// Of the printer at a port, as HostPrinters has last seen it.
PaperMargins MarginsOf(const std::string& port);

// Returns what went wrong, if anything: an empty text if the job was canceled.
std::optional<std::string> SendToHost(const std::string& printer, const PrintJobInfo& job,
                                      const std::string& title, const std::string& hostPath,
                                      const std::atomic<bool>* isCanceled);

} // namespace platform::spooler

/*
 * Delivers a finished job to the place that its port names, and reports a failure as a text for
 * the user. A job for the folder is copied under a temporary name and then renamed to the first
 * free name made from its title. A job for a printer of the host is passed to SendToHost with the
 * title cleaned in the same way.
 */
#include "platform/spooler/ports.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/spooler/host_printers.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/system_texts.h"

#include <cstring>
#include <filesystem>
#include <strings.h>
#include <unistd.h>

namespace platform::spooler {

namespace fs = std::filesystem;

namespace {

// Makes a file name from the title of a job. The title comes from the document, so it must not select another
// folder or a hidden file.
std::string FileNameOf(const std::string& title) {
    // Counted in characters. In UTF-8 they take up to 240 bytes, which leaves room for a number
    // and an ending within the usual limit of 255 bytes.
    constexpr size_t kLongest = 60;
    constexpr std::u32string_view kUnfit = U"/\\:*?\"<>|\x7F";
    std::string name;
    for (char32_t character : ShownText(title).substr(0, kLongest)) {
        const bool isUnfit = character < ' ' || kUnfit.find(character) != kUnfit.npos;
        AppendUtf8(&name, isUnfit ? U'_' : character);
    }
    // Prevents a doubled ending: "Plan.PDF" becomes "Plan", to which SendToFolder adds its own
    // ending.
    if (name.size() > 4 && strcasecmp(name.c_str() + name.size() - 4, ".pdf") == 0)
        name.resize(name.size() - 4);
    // If the name consists of nothing but these characters, the search returns npos and the whole
    // name is erased.
    name.erase(0, name.find_first_not_of(". -"));
    return name.empty() ? ToUtf8(SystemText(kTextUntitled)) : name;
}

// Writes a job to the folder C:\PRINTED under a new name. The file appears only when it is complete.
std::optional<std::string> SendToFolder(const PrintJobInfo& job, const std::string& hostPath) {
    const fs::path folder = HostPath(kFolder).value_or("");
    const fs::path partial = folder / (".job" + std::to_string(job.id));
    std::error_code error;
    fs::create_directories(folder, error);
    if (!error) error.assign(CopyHostFile(hostPath, partial), std::generic_category());
    const char* ending = FindDriver(job.driverName) == Driver::Raster ? ".pdf" : ".ps";
    // Tries "Plan.pdf", then "Plan 2.pdf" and so on, as long as the name is taken. Any other error
    // ends the loop.
    for (int number = 1; !error; number++) {
        const fs::path path =
            folder / (FileNameOf(job.document) + (number > 1 ? " " + std::to_string(number) : "") + ending);
        const int failure = RenameToFree(partial, path);
        if (!failure) return std::nullopt;
        if (failure != EEXIST) error.assign(failure, std::generic_category());
    }
    unlink(partial.c_str());
    return FromUtf8(error.message());
}

} // namespace

std::string FolderForUser() {
    const std::string folder = HostPath(kFolder).value_or("");
    const char* home = getenv("HOME");
    // The added slash keeps the folder /home/abc from matching the home /home/ab. An empty HOME is
    // excluded, because every absolute path would match it.
    const bool isAtHome = home && strlen(home) > 1 && folder.starts_with(home + std::string("/"));
    return FromUtf8(isAtHome ? "~" + folder.substr(strlen(home)) : folder);
}

std::optional<std::string> SendToPort(const std::string& port, const PrintJobInfo& job,
                                      const std::string& hostPath, const std::atomic<bool>* isCanceled) {
    if (strcasecmp(port.c_str(), kFolderPort) == 0) return SendToFolder(job, hostPath);
    if (port.starts_with(kHostPort))
        return SendToHost(port.substr(kHostPort.size()), job, FileNameOf(job.document), hostPath, isCanceled);
    return SystemText(kTextNoPrinter);
}

} // namespace platform::spooler

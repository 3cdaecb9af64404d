#include "platform/spooler/ports.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/modules/late_library.h"
#include "platform/control/text/code_page.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <cups/cups.h>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <mutex>
#include <thread>

namespace platform::spooler {

namespace fs = std::filesystem;

namespace {

// --- The folder ----------------------------------------------------------------

// The title comes from the document, so it must not select another folder or hide the file.
std::string FileNameOf(const std::string& title) {
    constexpr size_t kLongest = 60;
    constexpr std::u32string_view kUnfit = U"/\\:*?\"<>|\x7F";
    std::string name;
    for (char32_t character : ShownText(title).substr(0, kLongest)) {
        const bool isUnfit = character < ' ' || kUnfit.find(character) != kUnfit.npos;
        AppendUtf8(&name, isUnfit ? U'_' : character);
    }
    if (name.size() > 4 && strcasecmp(name.c_str() + name.size() - 4, ".pdf") == 0)
        name.resize(name.size() - 4);
    name.erase(0, name.find_first_not_of(". -"));
    return name.empty() ? ToUtf8(SystemText(kTextUntitled)) : name;
}

// The file appears whole, under a name that nothing has yet.
std::optional<std::string> SendToFolder(const PrintJobInfo& job, const std::string& hostPath) {
    const fs::path folder = HostPath(kFolder).value_or("");
    const fs::path partial = folder / (".job" + std::to_string(job.id));
    std::error_code error;
    fs::create_directories(folder, error);
    if (!error) fs::copy_file(hostPath, partial, fs::copy_options::overwrite_existing, error);
    // The job is deleted when its file is there, which a power failure must not empty.
    const Descriptor copy(open(partial.c_str(), O_RDONLY | O_CLOEXEC));
    if (!error && fsync(*copy) != 0) error.assign(errno, std::generic_category());
    const char* ending = FindDriver(job.driverName) == Driver::Raster ? ".pdf" : ".ps";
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

// --- The host's printers ---------------------------------------------------------

constinit LateLibrary cups("libcups.so.2");
LATE_FUNCTION(cups, cupsAddOption);
LATE_FUNCTION(cups, cupsEncryption);
LATE_FUNCTION(cups, cupsFreeDests);
LATE_FUNCTION(cups, cupsFreeOptions);
LATE_FUNCTION(cups, cupsGetDests2);
LATE_FUNCTION(cups, cupsGetNamedDest);
LATE_FUNCTION(cups, cupsGetOption);
LATE_FUNCTION(cups, cupsLastErrorString);
LATE_FUNCTION(cups, cupsPrintFile2);
LATE_FUNCTION(cups, cupsServer);
LATE_FUNCTION(cups, cupsSetPasswordCB2);
LATE_FUNCTION(cups, httpClose);
LATE_FUNCTION(cups, httpConnect2);
LATE_FUNCTION(cups, httpSetTimeout);
LATE_FUNCTION(cups, ippPort);

using Connection = std::unique_ptr<http_t, void (*)(http_t*)>;

// Null when the host has no print system or it does not answer. Later calls fail when they get no answer for
// that many seconds.
Connection Connect(double patience) {
    constexpr int kPatience = 3000; // milliseconds, until the connection is made
    Connection connection(nullptr, [](http_t* http) { httpClose(http); });
    if (!cups.Load()) return connection;
    // The library would ask for a password on the terminal, where the user may not notice it.
    cupsSetPasswordCB2(
        [](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; },
        nullptr);
    connection.reset(
        httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, kPatience, nullptr));
    if (connection)
        httpSetTimeout(
            connection.get(), patience, [](http_t*, void*) { return 0; }, nullptr);
    return connection;
}

int CopiesOf(const std::string& processorParameters) {
    constexpr std::string_view kKey = "COP=";
    const size_t at = processorParameters.find(kKey);
    if (at == std::string::npos) return 1;
    return int(std::clamp<long>(strtol(processorParameters.c_str() + at + kKey.size(), nullptr, 10), 1,
                                kMostCopies));
}

std::optional<std::string> SendToHost(const std::string& printer, const PrintJobInfo& job,
                                      const std::string& hostPath) {
    constexpr double kPatience = 60;
    const Connection connection = Connect(kPatience);
    if (!connection) return SystemText(kTextNoPrintSystem);
    cups_option_t* options = nullptr;
    int count =
        cupsAddOption("copies", std::to_string(CopiesOf(job.processorParameters)).c_str(), 0, &options);
    count = cupsAddOption("collate", "true", count, &options);
    count = cupsAddOption("media", Decode(job.driverData).GetPaper().name, count, &options);
    // What else the user has set for the printer on the host, such as both sides of the paper.
    if (cups_dest_t* settings = cupsGetNamedDest(connection.get(), ToUtf8(printer).c_str(), nullptr)) {
        for (const cups_option_t& option : std::span(settings->options, size_t(settings->num_options)))
            if (!cupsGetOption(option.name, count, options))
                count = cupsAddOption(option.name, option.value, count, &options);
        cupsFreeDests(1, settings);
    }
    const int number = cupsPrintFile2(connection.get(), ToUtf8(printer).c_str(), hostPath.c_str(),
                                      FileNameOf(job.document).c_str(), count, options);
    cupsFreeOptions(count, options);
    if (number > 0) return std::nullopt;
    const char* problem = cupsLastErrorString();
    return problem ? FromUtf8(problem) : SystemText(kTextJobRefused);
}

} // namespace

std::string FolderForUser() {
    const std::string folder = HostPath(kFolder).value_or("");
    const char* home = getenv("HOME");
    const bool isAtHome = home && strlen(home) > 1 && folder.starts_with(home + std::string("/"));
    return FromUtf8(isAtHome ? "~" + folder.substr(strlen(home)) : folder);
}

static std::vector<HostPrinter> ReadHostPrinters() {
    constexpr double kPatience = 10;
    std::vector<HostPrinter> printers;
    const Connection connection = Connect(kPatience);
    if (!connection) return printers;
    cups_dest_t* all = nullptr;
    const int count = cupsGetDests2(connection.get(), &all);
    for (const cups_dest_t& printer : std::span(all, size_t(count))) {
        bool isExact = false;
        const std::string name = FromUtf8(printer.name, &isExact);
        if (printer.instance || !isExact) continue;
        const char* info = cupsGetOption("printer-info", printer.num_options, printer.options);
        printers.push_back({name, info && *info ? FromUtf8(info) : name, printer.is_default != 0});
    }
    cupsFreeDests(count, all);
    return printers;
}

// Windows wait for the answer, but a server may accept a connection and say nothing. So a thread asks, and
// no call waits for a question that an earlier one has already waited for in vain.
std::optional<std::vector<HostPrinter>> HostPrinters() {
    constexpr std::chrono::milliseconds kPatience(1500);
    struct Question {
        std::mutex mutex;
        std::condition_variable answered;
        bool isOpen = false, isLate = false;
        std::vector<HostPrinter> printers;
    };
    static auto* question = new Question; // the thread may outlast the program's end
    std::unique_lock lock(question->mutex);
    if (!question->isOpen) {
        question->isOpen = true, question->isLate = false;
        std::thread([] {
            std::vector<HostPrinter> printers = ReadHostPrinters();
            std::lock_guard done(question->mutex);
            question->printers = std::move(printers);
            question->isOpen = false;
            question->answered.notify_all();
        }).detach();
    }
    if (!question->isLate) question->answered.wait_for(lock, kPatience, [] { return !question->isOpen; });
    question->isLate = question->isOpen;
    return question->isOpen ? std::nullopt : std::optional(question->printers);
}

std::optional<std::string> SendToPort(const std::string& port, const PrintJobInfo& job,
                                      const std::string& hostPath) {
    if (strcasecmp(port.c_str(), kFolderPort) == 0) return SendToFolder(job, hostPath);
    if (port.starts_with(kHostPort)) return SendToHost(port.substr(kHostPort.size()), job, hostPath);
    return SystemText(kTextNoPrinter);
}

} // namespace platform::spooler

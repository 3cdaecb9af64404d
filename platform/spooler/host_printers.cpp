#include "platform/spooler/host_printers.h"

#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/modules/late_library.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"
#include "platform/spooler/apart.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/system_texts.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <cups/cups.h>
#include <cups/pwg.h>
#include <fstream>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <strings.h>
#include <thread>

namespace platform::spooler {

namespace {

constinit LateLibrary cups("libcups.so.2");
LATE_FUNCTION(cups, cupsAddOption);
LATE_FUNCTION(cups, cupsCancelJob2);
LATE_FUNCTION(cups, cupsCreateJob);
LATE_FUNCTION(cups, cupsDoRequest);
LATE_FUNCTION(cups, cupsEncryption);
LATE_FUNCTION(cups, cupsFinishDocument);
LATE_FUNCTION(cups, cupsFreeDests);
LATE_FUNCTION(cups, cupsFreeOptions);
LATE_FUNCTION(cups, cupsGetDefault2);
LATE_FUNCTION(cups, cupsGetDests2);
LATE_FUNCTION(cups, cupsGetNamedDest);
LATE_FUNCTION(cups, cupsGetOption);
LATE_FUNCTION(cups, cupsLastErrorString);
LATE_FUNCTION(cups, cupsServer);
LATE_FUNCTION(cups, cupsSetPasswordCB2);
LATE_FUNCTION(cups, cupsStartDocument);
LATE_FUNCTION(cups, cupsWriteRequestData);
LATE_FUNCTION(cups, httpClose);
LATE_FUNCTION(cups, httpConnect2);
LATE_FUNCTION(cups, httpSetTimeout);
LATE_FUNCTION(cups, ippAddStrings);
LATE_FUNCTION(cups, ippDelete);
LATE_FUNCTION(cups, ippFindAttribute);
LATE_FUNCTION(cups, ippFirstAttribute);
LATE_FUNCTION(cups, ippGetCollection);
LATE_FUNCTION(cups, ippGetInteger);
LATE_FUNCTION(cups, ippGetName);
LATE_FUNCTION(cups, ippGetString);
LATE_FUNCTION(cups, ippNewRequest);
LATE_FUNCTION(cups, ippNextAttribute);
LATE_FUNCTION(cups, ippPort);
LATE_FUNCTION(cups, pwgMediaForPPD);
LATE_FUNCTION(cups, pwgMediaForPWG);

using Connection = std::unique_ptr<http_t, void (*)(http_t*)>;

// Connects to the host's print system. Returns null if this fails or takes too long. Later calls on this
// connection fail if they get no answer for `patience` seconds.
Connection Connect(double patience) {
    constexpr int kPatience = 3000; // milliseconds, until the connection is made
    Connection connection(nullptr, [](http_t* http) { httpClose(http); });
    if (!cups.Load()) return connection;
    // Without this callback, the library would ask for a password on the terminal.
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

// --- Paper -----------------------------------------------------------------------

constexpr char kMedia[] = "media", kOldMedia[] = "PageSize";

int Points(int64_t hundredthsOfMillimeter) { return int((hundredthsOfMillimeter * 72 + 2539) / 2540); }

std::optional<size_t> PaperOfSize(int width, int length) { // in hundredths of a millimeter
    constexpr int kTolerance = 2;
    for (size_t i = 0; i < Papers().size(); i++)
        if (abs(Points(width) - Papers()[i].width) <= kTolerance &&
            abs(Points(length) - Papers()[i].height) <= kTolerance)
            return i;
    const auto rounded = [](int size) { return int32_t((int64_t(size) * 72 + 1270) / 2540); };
    return OtherPaper(rounded(width), rounded(length));
}

// Finds the paper size for a printer option such as "A4", "A4.Borderless", "iso_a4_210x297mm,manual",
// "Custom.54x101mm" or "w154h286" (in points).
std::optional<size_t> PaperNamed(const char* option) {
    if (!option) return std::nullopt;
    const std::string name(option, strcspn(option, ",")), stem = name.substr(0, name.find('.'));
    if (const pwg_media_t* media = pwgMediaForPWG(name.c_str()))
        return PaperOfSize(media->width, media->length);
    for (size_t i = 0; i < Papers().size(); i++)
        if (strcasecmp(stem.c_str(), Papers()[i].name) == 0) return i;
    for (const std::string& each : {name, stem})
        if (const pwg_media_t* media = pwgMediaForPPD(each.c_str()))
            return PaperOfSize(media->width, media->length);
    int32_t width, height;
    if (sscanf(name.c_str(), "w%5dh%5d", &width, &height) == 2) return OtherPaper(width, height);
    return std::nullopt;
}

// Returns the printer option for a size that Papers() does not contain.
std::string CustomMedia(const Paper& paper) {
    return "Custom." + std::to_string(paper.width) + "x" + std::to_string(paper.height);
}

const char* MediaOption(int count, cups_option_t* options) {
    const char* media = cupsGetOption(kMedia, count, options);
    return media ? media : cupsGetOption(kOldMedia, count, options);
}

struct UsualPaper {
    std::optional<size_t> paper;
    PaperMargins margins;
};

UsualPaper ReadPaper(ipp_t* media) {
    const auto number = [](ipp_t* collection, const char* name) {
        ipp_attribute_t* found = ippFindAttribute(collection, name, IPP_TAG_INTEGER);
        return found ? ippGetInteger(found, 0) : 0;
    };
    const auto margin = [&](const char* name) { return Points(std::clamp(number(media, name), 0, 10000)); };
    ipp_attribute_t* sizes = ippFindAttribute(media, "media-size", IPP_TAG_BEGIN_COLLECTION);
    ipp_t* size = sizes ? ippGetCollection(sizes, 0) : nullptr;
    return {size ? PaperOfSize(number(size, "x-dimension"), number(size, "y-dimension")) : std::nullopt,
            {margin("media-left-margin"), margin("media-bottom-margin"), margin("media-right-margin"),
             margin("media-top-margin")}};
}

// Returns the usual paper of each printer, by the printer's name, or nullopt if there is no answer. This
// paper must be requested from the print system, because the options of a printer contain a paper only if
// somebody has set one.
std::optional<std::map<std::string, UsualPaper>> UsualPapers(http_t* connection) {
    constexpr const char *kName = "printer-name", *kPaper = "media-col-default";
    constexpr const char* kWanted[] = {kName, kPaper};
    ipp_t* request = ippNewRequest(IPP_OP_CUPS_GET_PRINTERS);
    ippAddStrings(request, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                  int(std::size(kWanted)), nullptr, kWanted);
    const std::unique_ptr<ipp_t, void (*)(ipp_t*)> answer(cupsDoRequest(connection, request, "/"),
                                                          [](ipp_t* ipp) { ippDelete(ipp); });
    if (!answer) return std::nullopt;
    std::map<std::string, UsualPaper> papers;
    std::string printer;
    UsualPaper paper;
    for (ipp_attribute_t* next = ippFirstAttribute(answer.get()); next;
         next = ippNextAttribute(answer.get())) {
        const std::string name = ippGetName(next) ? ippGetName(next) : "";
        if (name.empty()) printer.clear(), paper = {}; // a nameless attribute separates two printers
        if (const char* text = ippGetString(next, 0, nullptr); text && name == kName) printer = text;
        if (name == kPaper) paper = ReadPaper(ippGetCollection(next, 0));
        if (!printer.empty()) papers[printer] = paper;
    }
    return papers;
}

// --- The list ----------------------------------------------------------------------

// Marks the default printer. The library does not do so if the printer's options were set before it became
// the default. An environment variable can also name a default printer. If that printer does not exist, the
// default of the print server is used.
void MarkDefault(http_t* connection, std::span<cups_dest_t> printers) {
    const auto isMarked = [](const cups_dest_t& printer) { return printer.is_default != 0; };
    if (std::ranges::any_of(printers, isMarked)) return;
    const char* found = cupsGetDefault2(connection);
    const std::string standard = found ? found : "";
    for (cups_dest_t& printer : printers)
        printer.is_default =
            standard ==
            (printer.instance ? std::string(printer.name) + "/" + printer.instance : printer.name);
    if (std::ranges::any_of(printers, isMarked)) return;
    for (cups_dest_t& printer : printers) {
        const char* type = cupsGetOption("printer-type", printer.num_options, printer.options);
        printer.is_default = type && strtoul(type, nullptr, 10) & CUPS_PRINTER_DEFAULT;
    }
}

std::optional<std::vector<HostPrinter>> ReadHostPrinters() {
    constexpr double kPatience = 10;
    std::vector<HostPrinter> printers;
    const Connection connection = Connect(kPatience);
    if (!connection) return printers;
    auto papers = UsualPapers(connection.get());
    if (!papers) return std::nullopt;
    cups_dest_t* all = nullptr;
    const int count = cupsGetDests2(connection.get(), &all);
    MarkDefault(connection.get(), std::span(all, size_t(count)));
    for (const cups_dest_t& printer : std::span(all, size_t(count))) {
        const std::string name = TextShownAs(printer.name);
        const std::optional<size_t> ownPaper = PaperNamed(MediaOption(printer.num_options, printer.options));
        // This entry is a named set of options for the previous printer in the list. It is ignored unless it
        // is the default.
        if (printer.instance) {
            if (!printer.is_default || printers.empty() || printers.back().name != name) continue;
            printers.back().isDefault = true;
            if (ownPaper) printers.back().ownPaper = ownPaper;
            continue;
        }
        const UsualPaper& usual = (*papers)[printer.name];
        const char* info = cupsGetOption("printer-info", printer.num_options, printer.options);
        printers.push_back({name, info && *info ? TextShownAs(info) : name, printer.is_default != 0, ownPaper,
                            usual.paper, usual.margins});
    }
    cupsFreeDests(count, all);
    return printers;
}

// --- Sending -----------------------------------------------------------------------

// Returns the options that the user has set for a printer. A user can store several named sets of options for
// a printer, and choose one of them as the default. If the default is a set for `printer`, returns that set.
cups_dest_t* SettingsOf(http_t* connection, const std::string& printer) {
    cups_dest_t* standard = cupsGetNamedDest(connection, nullptr, nullptr);
    if (standard && printer == standard->name) return standard;
    if (standard) cupsFreeDests(1, standard);
    return cupsGetNamedDest(connection, printer.c_str(), nullptr);
}

int CopiesOf(const std::string& processorParameters) {
    constexpr std::string_view kKey = "COP=";
    const size_t at = processorParameters.find(kKey);
    if (at == std::string::npos) return 1;
    return int(std::clamp<long>(strtol(processorParameters.c_str() + at + kKey.size(), nullptr, 10), 1,
                                kMostCopies));
}

class HostJob {
public:
    HostJob(const PrintJobInfo& job, std::string title, const std::string& hostPath)
        : title_(std::move(title)), file_(hostPath, std::ios::binary),
          copies_(CopiesOf(job.processorParameters)), paper_(Decode(job.driverData).paper) {}
    ~HostJob() {
        if (options_) cupsFreeOptions(count_, options_);
    }
    HostJob(const HostJob&) = delete;

    void Send(const std::string& printer) {
        const Connection connection = Connect(kPatience / 1000);
        if (!connection) {
            problem = SystemText(kTextNoPrintSystem);
            return;
        }
        const bool isKnown = CollectOptions(connection.get(), printer);
        if (isGivenUp) return;
        lastAnswer_ = Milliseconds();
        const int job =
            file_ ? cupsCreateJob(connection.get(), printer.c_str(), title_.c_str(), count_, options_) : 0;
        if (job > 0 && SendFile(connection.get(), printer.c_str(), job) && !isGivenUp) return;
        if (job <= 0 && !isKnown) {
            // The library's own reason would be "No such file or directory", as if the document were missing.
            const Connection again = Connect(kPatience / 1000);
            problem = SystemText(again && UsualPapers(again.get()) ? kTextPrinterGone : kTextNoPrintSystem);
            return;
        }
        const char* reason = cupsLastErrorString();
        problem =
            file_.is_open() && reason && *reason ? Quoted(FromUtf8(reason)) : SystemText(kTextJobRefused);
        if (job > 0) cupsCancelJob2(connection.get(), printer.c_str(), job, 0);
    }

    // Whether the print system has not answered for too long. The library's own time limits are not enough,
    // because the library can wait for an answer several times.
    bool IsSilent() const { return Milliseconds() - lastAnswer_ > kPatience; }

    std::atomic<bool> isGivenUp = false;
    std::optional<std::string> problem;

private:
    static constexpr int kPatience = 30'000; // milliseconds

    void Add(const char* name, const char* value) { count_ = cupsAddOption(name, value, count_, &options_); }

    // Whether the job is for the printer's usual paper. The paper's name is then left out, so that the
    // printer uses its usual kind of paper. Its name in this program stands only for a size, and a printer
    // can have several kinds of labels of one size.
    bool IsUsualPaper(http_t* connection, const std::string& printer) const {
        auto papers = UsualPapers(connection);
        return papers && (*papers)[printer].paper == paper_;
    }

    // Collects the options to send with the job: those of the job itself, and those that the user has set for
    // the printer on the host. If both contain the same paper, sends the name that the user's options have
    // for it, because this name can also select a tray. Returns whether the print system knows the printer.
    bool CollectOptions(http_t* connection, const std::string& printer) {
        Add("copies", std::to_string(copies_).c_str());
        Add("collate", "true");
        cups_dest_t* settings = SettingsOf(connection, printer);
        const char* media = settings ? MediaOption(settings->num_options, settings->options) : nullptr;
        if (PaperNamed(media) == paper_)
            Add(kMedia, media);
        else if (paper_ < Papers().size())
            Add(kMedia, Papers()[paper_].name);
        else if (!IsUsualPaper(connection, printer))
            Add(kMedia, CustomMedia(PaperOf(paper_)).c_str());
        if (!settings) return false;
        for (const cups_option_t& option : std::span(settings->options, size_t(settings->num_options)))
            if (!cupsGetOption(option.name, count_, options_) && strcmp(option.name, kMedia) != 0 &&
                strcmp(option.name, kOldMedia) != 0)
                Add(option.name, option.value);
        cupsFreeDests(1, settings);
        return true;
    }

    bool SendFile(http_t* connection, const char* printer, int job) {
        const bool isRaw = cupsGetOption("raw", count_, options_);
        http_status_t status = cupsStartDocument(connection, printer, job, title_.c_str(),
                                                 isRaw ? CUPS_FORMAT_RAW : CUPS_FORMAT_AUTO, 1);
        char data[64 << 10];
        while (status == HTTP_STATUS_CONTINUE && file_ && !isGivenUp) {
            file_.read(data, sizeof data);
            if (file_.gcount()) status = cupsWriteRequestData(connection, data, size_t(file_.gcount()));
            lastAnswer_ = Milliseconds();
        }
        return status == HTTP_STATUS_CONTINUE && file_.eof() && !isGivenUp &&
               cupsFinishDocument(connection, printer) < IPP_STATUS_REDIRECTION_OTHER_SITE;
    }

    const std::string title_;
    std::ifstream file_;
    const int copies_;
    const size_t paper_;
    int count_ = 0;
    cups_option_t* options_ = nullptr;
    std::atomic<uint64_t> lastAnswer_ = Milliseconds();
};

// The request for the list of the host's printers. After a caller has waited in vain, later callers get the
// printers of the last answer at once, until the print system has answered.
struct Question {
    std::mutex mutex;
    std::condition_variable answered;
    bool isOpen = false, isLate = false;
    std::optional<std::vector<HostPrinter>> printers;

    bool HasPrinters() const { return printers && !printers->empty(); }

    void Ask() {
        std::optional<std::vector<HostPrinter>> found = ReadHostPrinters();
        const std::lock_guard done(mutex);
        if (found) isLate = false;
        if (found || !HasPrinters()) printers = std::move(found);
        isOpen = false;
        answered.notify_all();
    }
};

Question& TheQuestion() {
    static auto& question = *new Question; // the thread may still run when the program ends
    return question;
}

} // namespace

std::optional<std::vector<HostPrinter>> HostPrinters() {
    constexpr std::chrono::milliseconds kPatience(1500);
    Question& question = TheQuestion();
    std::unique_lock lock(question.mutex);
    if (!question.isOpen) {
        question.isOpen = true;
        std::thread([&] { question.Ask(); }).detach();
    }
    if (!question.isLate) question.answered.wait_for(lock, kPatience, [&] { return !question.isOpen; });
    question.isLate |= question.isOpen;
    return question.isOpen && !question.HasPrinters() ? std::nullopt : question.printers;
}

std::optional<HostPrinter> LastKnownPrinter(const std::string& port) {
    Question& question = TheQuestion();
    const std::lock_guard lock(question.mutex);
    for (const HostPrinter& each : question.printers.value_or(std::vector<HostPrinter>()))
        if (port == std::string(kHostPort) + each.name) return each;
    return std::nullopt;
}

std::optional<std::string> SendToHost(const std::string& printer, const PrintJobInfo& job,
                                      const std::string& title, const std::string& hostPath,
                                      const std::atomic<bool>* isCanceled) {
    // `printer` may contain an alias that this process does not know yet. HostPrinters reads the names of all
    // printers. After that, this process knows their aliases.
    if (printer.find('~') != printer.npos && !AliasLength(printer)) HostPrinters();
    const auto sending = std::make_shared<HostJob>(job, title, hostPath);
    const auto hasCanceled = [=] { return isCanceled && *isCanceled; };
    const bool isDone = RunApart([=, name = ShownUtf8(printer)] { sending->Send(name); },
                                 [=] { return !hasCanceled() && !sending->IsSilent(); });
    if (isDone) return sending->problem;
    sending->isGivenUp = true;
    return hasCanceled() ? "" : SystemText(kTextNoPrintSystem);
}

} // namespace platform::spooler

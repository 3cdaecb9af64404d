#include "companions/browser/page.h"

#include "companions/browser/address/address.h"
#include "companions/browser/host_browser.h"
#include "companions/browser/printing.h"
#include "companions/browser/proportions.h"
#include "companions/browser/texts.h"
#include "platform/control/processes/processes.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"
#include "platform/control/text/web_server.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"

#include <utility>

namespace browser {
namespace {

// --- All pages -----------------------------------------------------------------------------

constexpr char kClockClass[] = "BrowserClock";
// The timers, and their periods in milliseconds. kTimer lets downloads and pages make progress. kQuitTimer
// wakes the message loop during a shutdown. It is a separate timer, because the message loop restarts it
// after each message. If the loop restarted kTimer, it would delay the downloads that are still needed.
constexpr uint32_t kTimer = 1, kAtOnce = 1, kWhileWaiting = 5;
constexpr uint32_t kQuitTimer = 2, kWhileQuitting = 50;

std::list<Page> pages;
// Files that were passed to helper programs. They are kept, because nothing tells when a helper has finished.
std::list<NamedCopy> helpersFiles;
HWND clock = 0;

void ChooseMainWindow() { platform::SetMainWindow(pages.size() == 1 ? pages.front().Frame() : 0); }

// Lets all transfers and pages make progress. A timer calls this function, so that user input and painting
// come first: they are handled before timers.
void AdvanceAll() {
    static bool isAdvancing = false;
    // A plug-in can show a message box, whose message loop calls this function while it is running.
    if (std::exchange(isAdvancing, true)) return;
    for (const uint32_t timer : {kTimer, kQuitTimer}) WinStopTimer(clock, timer);
    AdvanceTransfers();
    bool hasDone = false;
    for (Page& page : pages) hasDone |= page.Advance();
    if (pages.remove_if([](const Page& page) { return page.IsClosed(); })) ChooseMainWindow();
    if (pages.empty()) WinPostMsg(clock, WM_QUIT, 0, 0);
    if (hasDone || std::ranges::any_of(pages, &Page::IsBusy))
        WinStartTimer(clock, kTimer, hasDone ? kAtOnce : kWhileWaiting);
    isAdvancing = false;
}

MRESULT ClockProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_TIMER) AdvanceAll();
    return WinDefWindowProc(window, message, mp1, mp2);
}

// Chooses the plug-in by the MIME type. If the type is missing or says nothing, as application/octet-stream,
// chooses the plug-in by the file name.
PlugIn* PlugInFor(const Download& download) {
    const std::string& type = download.Type();
    if (!type.empty() && !type.ends_with("/octet-stream")) return PlugInForType(type);
    return PlugInForName(download.URL().substr(0, download.URL().find_first_of("?#")));
}

} // namespace

void AdvanceSoon() { WinStartTimer(clock, kTimer, kAtOnce); }

void OpenPage(const std::string& typed, const std::optional<Embedding>& embedding) {
    if (WinRegisterClass(kClockClass, ClockProc, 0, 0))
        clock = WinCreateWindow(HWND_OBJECT, kClockClass, "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    pages.emplace_back(NamedByPerson(typed), embedding);
    ChooseMainWindow();
}

bool ViewerShowsDocument() {
    return std::ranges::any_of(pages, &Page::ShowsDocument) &&
           WinStartTimer(clock, kQuitTimer, kWhileQuitting);
}

void CloseAllPages() {
    pages.clear();
    helpersFiles.clear();
}

// --- One page ------------------------------------------------------------------------------

Page::Page(const std::string& url, const std::optional<Embedding>& embedding) {
    MakeWindows();
    GoTo(url, Fetch({url}));
    lastTried_.embedding = embedding;
    if (next_) next_->visit.embedding = embedding;
}

Page::~Page() {
    object_.reset();
    WinDestroyWindow(frame_);
}

void Page::Tell(const std::string& message) {
    message_ = message;
    ShowStatus();
}

// Tells the user why a request was refused. The reason appears in the status line, and also in a message box
// if the page shows a document or a text.
void Page::Refuse(const std::string& reason) {
    Tell(reason);
    if (!IsEmpty()) WinPostMsg(client_, kMessageRefused, 0, 0);
}

void Page::GoTo(const std::string& url, DownloadPtr download) {
    if (!download) {
        const std::optional<std::string> address = AddressForHost(url);
        return address ? HandToHost(*address) : Refuse(Text(kTextNotFetched, Escaped(url)));
    }
    lastTried_ = {.url = url, .wasPosted = download->Asked().body.has_value()};
    next_ = {lastTried_, download, history_.size()};
    Tell("");
    AdvanceSoon();
}

const Page::Visit& Page::VisitAt(size_t place) const {
    return place < history_.size() ? history_[place] : lastTried_;
}

std::optional<size_t> Page::PlaceBefore() const {
    for (size_t place = history_.size() - !history_.empty(); place-- > 0;)
        if (CanRevisit(place)) return place;
    return std::nullopt;
}

// Loads an address of the history again. Never loads an address to which data was posted, because that would
// submit the data twice.
void Page::Revisit(size_t place) {
    if (!CanRevisit(place)) return;
    const Visit visit = VisitAt(place);
    GoTo(visit.url, Fetch({visit.url}));
    if (next_) next_->visit = visit, next_->place = place;
}

bool Page::IsPossible(Command command) const {
    switch (command) {
    case kPrint: return object_ != nullptr;
    case kBack: return PlaceBefore().has_value();
    case kReload: return CanRevisit(history_.size() - !history_.empty());
    case kStop: return IsBusy();
    default: return true;
    }
}

void Page::Obey(Command command) {
    if (!IsPossible(command)) return;
    switch (command) {
    case kNoCommand: break;
    case kOpen: WinPostMsg(client_, kMessageAskForAddress, 0, 0); break;
    case kPrint: Print(); break;
    case kBack: Revisit(*PlaceBefore()); break;
    case kReload: Revisit(history_.size() - !history_.empty()); break;
    case kStop:
        if (!std::exchange(next_, std::nullopt)) object_->Stop();
        Tell(Text(kTextStopped));
        break;
    case kClose: isClosed_ = true;
    }
}

bool Page::Advance() {
    const Command command = std::exchange(command_, kNoCommand);
    Obey(command);
    bool hasDone = command != kNoCommand;
    if (next_ && !isClosed_) hasDone |= Arrive();
    if (object_ && !isClosed_) hasDone |= object_->Advance();
    if (object_ && hasDone && history_.back().embedding && !proportion_ &&
        (proportion_ = ProportionOf(download_.get())) > 0)
        object_->Place(ObjectPlace());

    // If the download has failed, an error message replaces the document. A part of the document that is
    // already visible stays, unless the document has changed on the server.
    if (object_ && download_->Failed() &&
        (download_->Failed() == Download::kChanged || !object_->ShowsSomething())) {
        history_.back().saved = object_->Close();
        object_.reset();
        Tell(Explanation(*download_));
    }
    ShowStatus();
    return hasDone || command_ != kNoCommand;
}

// --- Answers, by their types -------------------------------------------------------------------

static constexpr int64_t kLongestText = 256 << 10; // number of bytes of a text that are shown

// Handles what has arrived from the address that is being loaded, for example by showing the document.
// Returns false if more data must arrive first.
bool Page::Arrive() {
    Download& download = *next_->download;
    download.Advance();
    if (!download.Failed() && !download.HasAnswer()) return false;
    PlugIn* plugIn = download.Failed() ? nullptr : PlugInFor(download);
    const std::string& type = download.Type();
    const std::string helper = plugIn ? "" : HelperForType(type);
    const bool wasPosted = next_->visit.wasPosted;
    const bool isText = wasPosted && helper.empty() && type.starts_with("text/");
    const bool hasAll = download.IsComplete() || (isText && download.Received() >= kLongestText);
    if (!download.Failed() && !plugIn && (wasPosted || !helper.empty()) && !hasAll) return false;

    Next next = *std::exchange(next_, std::nullopt);
    if (download.Failed())
        Refuse(Explanation(download));
    else if (plugIn)
        ShowByPlugIn(std::move(next), plugIn);
    else if (!helper.empty())
        HandToHelper(&download, helper);
    else if (wasPosted && download.Length() == 0)
        Tell(Text(kTextDone));
    else if (isText)
        ShowAsText(std::move(next));
    else if (type == "application/pdf" || !IsOnTheWeb(download.URL()))
        Refuse(Text(kTextNoPlugIn, platform::OneLine(type.empty() ? download.URL() : type)));
    else if (wasPosted)
        Refuse(Text(kTextUnknownType, Escaped(type)));
    else
        HandToHost(Escaped(next.visit.url));
    return true;
}

void Page::Leave(Next* next) {
    if (object_) {
        if (const std::string saved = object_->Close(); !saved.empty()) history_.back().saved = saved;
        object_.reset();
    }
    if (next->place < history_.size()) next->visit = history_[next->place];
    history_.resize(next->place);
    history_.push_back(next->visit);
    download_ = next->download;
    proportion_ = 0;
    WinShowWindow(textField_, false);
    // The title shows the address from which the answer has come. After a redirection, this may be another
    // address than the requested one.
    const std::string address = IsOnTheWeb(download_->URL()) ? download_->URL() : next->visit.url;
    WinSetWindowText(frame_, (Text(kTextTitle) + " - " + Escaped(platform::ShownAddress(address))).c_str());
    Tell("");
}

// Lets `plugIn` show the next document. After a redirection, the plug-in gets the new address of the
// document, but with the fragment ("#...") of the requested address.
void Page::ShowByPlugIn(Next next, PlugIn* plugIn) {
    const bool isReturn = next.place + 1 < history_.size(); // false for a reload
    Leave(&next);
    const Visit& visit = next.visit;
    object_ = std::make_unique<Object>(static_cast<ObjectHost*>(this), plugIn);
    if (object_->Open(area_, ObjectPlace(), visit.embedding, visit.saved, isReturn)) {
        object_->Feed(WithoutFragment(download_->URL()) + visit.url.substr(WithoutFragment(visit.url).size()),
                      download_);
    } else {
        object_.reset(), download_.reset();
        Tell(Text(kTextPlugInFailed));
    }
}

void Page::ShowAsText(Next next) {
    Leave(&next);
    std::string text(size_t(kLongestText), '\0');
    text.resize(download_->Read(0, text));
    WinSetWindowText(textField_,
                     platform::FromUtf8(download_->Type() == "text/html" ? WordsOfPage(text) : text).c_str());
    WinShowWindow(textField_, true);
    download_.reset(); // stops the download, which may be endless
    Tell(Text(kTextDone));
    PassFocusOn();
}

void Page::HandToHost(const std::string& address) {
    Tell(Text(kTextHandedOn));
    OpenOnHost(address, [client = client_] { WinPostMsg(client, kMessageNoHostBrowser, 0, 0); });
}

void Page::HandToHelper(Download* download, const std::string& program) {
    const char* file = helpersFiles.emplace_back(download).Path();
    if (file) setenv(platform::kDownloadVariable, (file + (" " + Escaped(download->URL()))).c_str(), 1);
    RESULTCODES result;
    const bool isStarted =
        file && DosExecPgm(nullptr, 0, EXEC_ASYNC,
                           platform::ArgumentBlock(program, platform::QuotedArgument(file)).c_str(), nullptr,
                           &result, program.c_str()) == NO_ERROR;
    unsetenv(platform::kDownloadVariable);
    const std::string name = program.substr(program.rfind('\\') + 1);
    if (isStarted)
        Tell(Text(kTextHandedToHelper, name));
    else
        Refuse(Text(kTextHelperFailed, name));
}

void Page::Print() {
    if (history_.back().embedding) return Tell(PrintOnSheet(object_.get(), history_.back().url, proportion_));
    NPPrint request = {kNPFullPage};
    object_->Print(&request);
}

} // namespace browser

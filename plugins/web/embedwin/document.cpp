#include "plugins/web/embedwin/document.h"

#include "platform/control/bytes.h"
#include "platform/control/clock.h"
#include "platform/control/text/web_server.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "plugins/web/embedwin/file_system.h"
#include "plugins/web/support/destinations.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "shell/print/print.h"
#include "support/atom.h"
#include "support/startup.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/app_server.h"
#include "viewer/base/aux_data.h"
#include "viewer/base/idle.h"
#include "viewer/doc/printing.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <map>

namespace embedwin {
namespace {

constexpr char kWindowClass[] = "Tessa External Window";
// This message makes a document's window call Work. It has no parameters, because any process could post it
// with false ones.
constexpr uint32_t kWorkMessage = 6060;

std::vector<std::shared_ptr<Document>> documents;

// The views that KeepView has stored, by the fragments that it has returned. Each fragment begins with
// kViewFragment.
std::map<std::string, UIDocViewDef> pendingViews;
constexpr std::string_view kViewFragment = "#nameddest=EWHView";

void AlertError(RTErrorCode error) {
    char text[256] = "";
    UIAlertNote(RTGetErrorString(error, text, sizeof text));
}

// Passes the data of `node` to the viewer's handler for its type. Before that, adds these suffixes to the
// type, but each only if there is a handler for the longer type:
//
// - kAuxDataOfBefore, if the data may be older than the document. The reply to a submitted form never gets
//   this suffix. The address of such a reply ends with "#" and the type.
// - kAuxDataFromElsewhere, if the data comes from another server than the document.
void SendAuxData(UIDoc* doc, StreamNode& node, const StreamNode& document) {
    const bool isReply = node.Address().ends_with("#" + node.owner);
    std::string name = node.owner;
    for (const auto& [end, applies] :
         {std::pair{kAuxDataOfBefore, !isReply && node.channel->hasNewerData},
          {kAuxDataFromElsewhere, !platform::IsSameServer(document.Address(), node.Address())}})
        if (applies && UIHasAuxDataHandler(RTAtomFromString((name + end).c_str()))) name += end;
    const RTAtom type = RTAtomFromString(name.c_str());
    if (!UIHasAuxDataHandler(type)) return;
    std::string data(size_t(std::max(node.Length(), 0)), '\0');
    data.resize(size_t(node.Read(0, data.data(), int32_t(data.size()))));
    UIDocSendAuxData(doc, type, data.data(), int32_t(data.size()));
}

// Escapes the name of a destination for a URL: replaces each byte that is neither a letter nor a digit by
// "%xx".
std::string Escaped(std::string_view name) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string escaped;
    for (const char c : name) {
        const auto byte = uint8_t(c);
        if (byte < 0x80 && std::isalnum(byte))
            escaped += c;
        else
            escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return escaped;
}

// Returns the name of a destination from a URL, with each "%xx" replaced by its byte.
std::string Unescaped(std::string_view text) {
    std::string name;
    for (; !text.empty(); text.remove_prefix(1)) {
        const char* digits = text.data() + 1;
        uint8_t byte = 0;
        const bool isEscape = text[0] == '%' && text.size() > 2 &&
                              std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        name += isEscape ? char(byte) : text[0];
        if (isEscape) text.remove_prefix(2);
    }
    return name;
}

} // namespace

std::string KeepView(const UIDocViewDef& view) {
    // The time makes the fragment unique. A counter would begin again when the viewer is restarted, but the
    // browser still has the earlier fragments in its history.
    const std::string fragment = std::string(kViewFragment) + std::to_string(platform::Milliseconds());
    pendingViews.insert_or_assign(fragment, view);
    return fragment;
}

std::optional<UIDocViewDef> TakeView(std::string* address) {
    const size_t end = std::min(address->find(kViewFragment), address->size());
    const auto entry = pendingViews.extract(address->substr(end));
    address->resize(end);
    return entry ? std::optional(entry.mapped()) : std::nullopt;
}

// --- The list ----------------------------------------------------------------------------

Document::Document(EWHLink* link, EWHConnection connection)
    : channel_(std::make_shared<Channel>(link, connection)), createData_{.buttonProc = ShowAbout,
                                                                         .buttonData = WordOf(this),
                                                                         .linkProc = FollowLink} {}

EWHConnectionProcs Document::Accept(EWHLink* link, EWHConnection connection) {
    const std::weak_ptr<Document> weak = documents.emplace_back(std::make_shared<Document>(link, connection));
    const auto event = [weak](const EWHEvent& received, std::span<char> reply) {
        const std::shared_ptr<Document> document = weak.lock();
        int32_t result = kEWHFailed;
        if (!document) return result;
        document->channel_->answering++;
        RTIgnoreErrors([&] { result = EWHDispatch(received, reply, document.get()); });
        document->channel_->answering--;
        SetIdleWork(true);
        return result;
    };
    const auto ended = [weak](int32_t) {
        const std::shared_ptr<Document> document = weak.lock();
        if (!document) return;
        document->isLeaving_ = true;
        document->channel_->delivers = false;
        document->WorkSoon();
    };
    return {event, ended};
}

std::vector<std::shared_ptr<Document>> Document::All() { return documents; }

std::shared_ptr<Document> Document::Showing(UIDoc* doc) {
    const auto found = std::ranges::find(documents, doc, &Document::doc_);
    return doc && found != documents.end() ? *found : nullptr;
}

// --- The window inside the browser's -------------------------------------------------------

bool Document::RegisterWindowClass() { return WinRegisterClass(kWindowClass, WindowProc, 0, 2); }

int32_t Document::OpenWindow(HWND parent, const std::string& viewClass, const RECTL& rect) {
    static uint32_t nextId = 2222;
    if (window_ || isLeaving_ || (viewClass != kEWHEmbeddedView && viewClass != kEWHExternalView))
        return kEWHFailed;
    RECTL size;
    if (!parent || !WinQueryWindowRect(parent, &size)) return kEWHFailed;
    window_ = WinCreateWindow(parent, kWindowClass, "External Window", WS_CLIPSIBLINGS, 0, 0, size.xRight,
                              size.yTop, 0, HWND_TOP, nextId++);
    createData_.platformWindow = window_;
    viewClass_ = viewClass;
    return window_ ? SetWindow(rect) : kEWHFailed;
}

MRESULT Document::WindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const auto found = std::ranges::find(documents, window, &Document::window_);
    const std::shared_ptr<Document> document = found == documents.end() ? nullptr : *found;
    switch (document ? message : WM_NULL) {
    case kWorkMessage:
        document->workIsPosted_ = false;
        document->Work();
        return 0;
    case WM_DESTROY: // the browser has destroyed its window
        document->window_ = 0;
        document->isLeaving_ = true;
        SetIdleWork(true);
        RTIgnoreErrors([&] { document->StopDelivering(); });
        break;
    case WM_SETFOCUS: // the browser passes the focus on to this window
        if (const HWND frame = WinQueryWindow(window, QW_TOP); frame && LowWord(mp2)) WinSetFocus(frame);
        return 0;
    case WM_BUTTON1UP:
    case WM_BUTTON2DOWN: return WinPostMsg(WinQueryWindow(window, QW_PARENT), message, mp1, mp2);
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

void Document::PlaceWindow() {
    if (!rect_) return;
    const RECTL rect = *std::exchange(rect_, std::nullopt);
    const auto extent = [](int64_t from, int64_t to) {
        return int16_t(std::clamp<int64_t>(to - from, 0, INT16_MAX));
    };
    const UIRect frame = {0, 0, extent(rect.xLeft, rect.xRight), extent(rect.yBottom, rect.yTop)};
    WinSetWindowPos(window_, 0, int16_t(rect.xLeft), int16_t(rect.yBottom), frame.right, frame.bottom,
                    SWP_MOVE | SWP_SIZE);
    if (doc_) UIWindowSetFrame(UIDocGetUIWindow(doc_), &frame);
}

// --- Work --------------------------------------------------------------------------------

// Whether the viewer calls WorkAtIdle when it is idle. While no document has anything to do, this is switched
// off, because the calls need processor time.
static bool worksAtIdle = false;

void Document::SetIdleWork(bool wanted) {
    static const UIIdleProc work = PlugSupCallback(WorkAtIdle);
    if (std::exchange(worksAtIdle, wanted) == wanted) return;
    if (wanted)
        UIAppRegisterIdleProc(work, 0, 1);
    else
        UIAppUnregisterIdleProc(work, 0);
}

void Document::WorkAtIdle(RTWord) {
    for (const std::shared_ptr<Document>& document : All()) document->Work();
    if (std::ranges::all_of(documents, &Document::IsAtRest)) SetIdleWork(false);
}

bool Document::IsAtRest() const {
    return doc_ && !isLeaving_ && !storeError_ && !rect_ && !view_ && !destination_ && !printRequest_ &&
           std::ranges::all_of(StreamNode::AllOf(channel_.get()), &StreamNode::IsAtRest);
}

void Document::WorkSoon() {
    SetIdleWork(true);
    if (window_ && !std::exchange(workIsPosted_, true)) WinPostMsg(window_, kWorkMessage, 0, 0);
}

// Carries out the browser's requests. A nested call does nothing unless the document is to be closed.
void Document::Work() {
    const std::shared_ptr<Document> self = shared_from_this();
    if (isLeaving_) return RTIgnoreErrors([&] { Leave(); });
    if (std::exchange(isBusy_, true)) return;
    for (auto step :
         {&Document::PlaceWindow, &Document::TryToOpen, &Document::ApplyWishes, &Document::TendNodes})
        if (!isLeaving_) RTIgnoreErrors([&] { (this->*step)(); });
    isBusy_ = false;
    if (isLeaving_) RTIgnoreErrors([&] { Leave(); });
}

void Document::TryToOpen() {
    if (doc_ && storeError_) return TellError(std::exchange(storeError_, 0));
    if (storeError_) return GiveUp(storeError_);
    if (doc_ || !window_ || !file_ || main_->IsBroken() || !main_->CanBeOpened()) return;
    UIDocOpenParams params = {.useVisible = true,
                              .visible = true,
                              .useServerType = true,
                              .serverType = "EXTERNAL",
                              .serverCreationData = WordOf(&createData_),
                              .useViewType = true,
                              .viewType = viewClass_.c_str()};
    const RTErrorCode error =
        RTTry([&] { doc_ = UIDocOpenFromRTFileWithParams(file_.get(), main_->Address().c_str(), &params); });
    if (error == kErrorNotThereYet || error == kErrorWhilePrinting || (!doc_ && main_->IsBroken())) return;
    if (doc_) {
        if (view_) destination_.reset();
        WinShowWindow(window_, true);
        channel_->browser.ProcedureCall("docready", "");
        return;
    }
    GiveUp(error);
}

void Document::TellError(RTErrorCode error) {
    char reason[256] = "";
    if (RTErrorSeverity(error) != kSeveritySilent && error) RTGetErrorString(error, reason, sizeof reason);
    channel_->browser.ProcedureCall("status", PlugSupLoadString(kTextError) + (*reason ? " " : "") + reason);
}

// Tells the user that the document can't be shown, and leaves the browser's window.
void Document::GiveUp(RTErrorCode error) {
    if (error == kErrorTooManyOpen) AlertError(error);
    TellError(error);
    isLeaving_ = true;
}

void Document::ApplyWishes() {
    if (!doc_ || main_->IsBroken()) return;
    if (auto view = std::exchange(view_, std::nullopt)) {
        view->bringToFront = false; // the user may be working in another window
        UIDocUseViewDef(doc_, &*view);
    }
    if (const auto name = std::exchange(destination_, std::nullopt); name && doc_)
        PlugSupGoToDest(doc_, Unescaped(*name));
    if (const auto request = std::exchange(printRequest_, std::nullopt); request && doc_)
        PrintPages(*request);
}

// Completes reads, passes auxiliary data to the document once it is open, and frees unused nodes.
void Document::TendNodes() {
    for (const NodePtr& node : StreamNode::AllOf(channel_.get())) {
        node->EndReads();
        if (doc_ && node->isAuxiliary && node->state == StreamNode::kComplete) {
            node->state = StreamNode::kFinished;
            RTIgnoreErrors([&] { SendAuxData(doc_, *node, *main_); });
        }
        if (node->IsUnused() && (node->state == StreamNode::kNew || node->state == StreamNode::kFinished))
            node->Free();
    }
}

bool Document::PrintPages(const EWHPrintRequest& request) {
    UILPrintRecord record = {.render = request.render, .colors = request.colors, .height = request.height};
    request.metafile.copy(record.metafile, sizeof record.metafile - 1);
    UIDocPrintParams params = {.firstPage = -1, .psLevel = 1};
    if (request.embedded) {
        params.firstPage = params.lastPage = UIPageViewGetPageNum(UIDocGetPageView(doc_));
        params.platformRecord = &record;
        params.embedded = true;
        params.rect = {request.page.xLeft, request.page.yBottom, request.page.xRight, request.page.yTop};
    } else {
        params.interactive = !request.printOne;
        params.print = params.shrinkToFit = true;
    }
    bool isPrinted = false;
    const RTErrorCode error = RTTry([&] { isPrinted = UIDocPrintPagesWithParams(doc_, &params); });
    if (error) AlertError(error);
    return isPrinted;
}

// --- The end -----------------------------------------------------------------------------

void Document::StopDelivering() {
    channel_->delivers = false;
    if (doc_ && !std::exchange(isDead_, true)) UIDocSetDead(doc_, true);
}

void Document::BeginLeaving() {
    if (!std::exchange(isLeaving_, true))
        channel_->browser.ProcedureCall("status", PlugSupLoadString(kTextClosedByViewer));
}

void Document::DidClose() {
    doc_ = nullptr;
    BeginLeaving();
    WorkSoon();
}

// Ends the connection to the browser at once, so that the browser need not wait, and closes the document. If
// a command or a dialog is still using the document, only destroys the window, which also ends the dialog.
// The document is then closed later.
void Document::Leave() {
    const bool canClose = !isBusy_ && UIAppIsIdle() && !UIAppModalWindowIsOpen();
    if (doc_ && canClose) UIDocClose(doc_, true);
    StopDelivering();
    if (const HWND window = std::exchange(window_, 0)) WinDestroyWindow(window);
    if (std::exchange(browserWaitsForClose_, false)) channel_->browser.ClosingDone();
    EWHConnectionClose(channel_->connection);
    if (doc_ || isBusy_) return;
    file_.reset();
    for (const NodePtr& node : StreamNode::AllOf(channel_.get())) node->Free();
    std::erase(documents, shared_from_this());
}

void Document::CloseForViewer() {
    BeginLeaving();
    if (doc_) UIDocClose(doc_, true);
    Leave();
}

// --- What the viewer asks of the browser -----------------------------------------------------

// Keeps the name of the destination to which an action leads, because the viewer passes only a view to
// FollowLink.
void Document::NoteAction(PDAction action) {
    linkedName_.clear();
    RTIgnoreErrors([&] {
        const PDViewDest dest = PDActionGetDest(action);
        int32_t length = 0;
        if (LumObjGetType(dest) == kLumName)
            linkedName_ = RTAtomGetString(LumNameValue(dest));
        else if (LumObjGetType(dest) == kLumString)
            if (const uint8_t* bytes = LumStringValue(dest, &length))
                linkedName_.assign(bytes, bytes + length);
    });
}

// Lets the browser open the file to which a link leads. The link has either a view or the name of a
// destination. For either, the browser gets a fragment behind the address, which survives a redirection.
UIDoc* Document::FollowLink(RTPath* path, const RTFileSys* fileSys, UIDocViewDef* view, UIDoc* source,
                            RTWord) {
    const std::shared_ptr<Document> document = Showing(source);
    const NodePtr target = fileSys == EWHFileSys() ? StreamNode::Of(path) : nullptr;
    if (!document || !target || target->channel != document->channel_) return nullptr;
    const std::string& name = document->linkedName_;
    const std::string fragment = view ? KeepView(*view) : name.empty() ? "" : "#nameddest=" + Escaped(name);
    target->channel->browser.ProcedureCall("opendoc", target->Address() + fragment);
    return nullptr;
}

bool Document::OpenInBrowser(const std::string& url) {
    const RTPathPtr target = NewTarget(url, main_);
    return channel_->browser.ProcedureCall("opendoc", StreamNode::Of(target.get())->Address()) == 0;
}

void Document::ShowAbout(RTWord document) {
    const auto* product = AddressOf<const char>(RTGetConfiguration(RTAtomFromString("Product")));
    if (AddressOf<Document>(document)->channel_->browser.ProcedureCall("doabout",
                                                                       platform::Terminated(product)))
        UIMenuItemExecute(UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), "About")).get());
}

} // namespace embedwin

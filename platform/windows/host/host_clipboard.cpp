// On X, the program that has copied something sends it to each program that pastes it. So an invisible window
// waits for requests, on a thread and a connection of its own.
//
// Long texts and pictures are sent in pieces through a property of the receiver's window. The receiver
// deletes the property to get the next piece. An empty piece marks the end.
#include "platform/windows/host/host_clipboard.h"

#include "platform/control/clock.h"
#include "platform/control/descriptor.h"
#include "platform/windows/drawing/png_file.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/late_x11.h"

#include <X11/Xatom.h>
#include <X11/extensions/Xfixes.h>

#include <atomic>
#include <cstring>
#include <future>
#include <mutex>
#include <optional>
#include <poll.h>
#include <semaphore>
#include <sys/eventfd.h>
#include <thread>

namespace platform {

namespace {

inline constinit LateLibrary xfixes("libXfixes.so.3");
LATE_FUNCTION(xfixes, XFixesQueryExtension);
LATE_FUNCTION(xfixes, XFixesSelectSelectionInput);

// Whether this program offers a picture on the host's clipboard, or another program has replaced that
// picture.
enum class Offered { Nothing, Picture, Replaced };
std::atomic<Offered> offered{Offered::Nothing};

std::atomic<bool> hasOffered{false}; // whether this program has ever offered a text or a picture on X

bool Change(Offered from, Offered to) { return offered.compare_exchange_strong(from, to); }

// The largest number of bytes that are sent to another program at once. Longer data is sent in several
// pieces. Some programs cannot take pieces of more than 4 MB.
constexpr size_t kPiece = 1'000'000;

// How long to wait until another program has sent the text that it has put on the clipboard. A long text can
// take some seconds.
constexpr std::chrono::milliseconds kPatience{4000};

// How long to wait for a program that has not answered an earlier request yet. The program is asked again,
// because the earlier request may have been lost.
constexpr std::chrono::milliseconds kPatienceAgain{500};

// When this program ends, a clipboard manager can save what the program has copied. kNextRequest is the
// longest time to wait for each request of the manager, in milliseconds, and kLongestSave for all of them
// together.
constexpr int kNextRequest = 500;
constexpr std::chrono::seconds kLongestSave{5};

class HostClipboard {
public:
    // Returns the only object of this class, or null if there is no X server.
    static HostClipboard* Find() {
        static HostClipboard* const clipboard = [] {
            ::Display* display = x11.Load() ? XOpenDisplay(nullptr) : nullptr;
            return display ? new HostClipboard(display) : nullptr;
        }();
        return clipboard;
    }

    void Offer(std::shared_ptr<const Pixmap> picture) {
        std::lock_guard lock(mutex_);
        latest_.picture = std::move(picture), isNew_ = hasOffered = true;
        offered = Offered::Picture;
        eventfd_write(*wake_, 1);
    }
    bool Offer(const std::string& text) {
        std::lock_guard lock(mutex_);
        latest_ = {text, {}}, isNew_ = hasOffered = true;
        eventfd_write(*wake_, 1);
        return !isLost_;
    }
    std::optional<std::string> Text() {
        std::lock_guard reading(reading_);
        const auto reader = std::make_shared<std::promise<std::string>>();
        std::future<std::string> text = reader->get_future();
        {
            std::lock_guard lock(mutex_);
            reader_ = reader;
            eventfd_write(*wake_, 1);
        }
        constexpr std::chrono::milliseconds kLook{100};
        for (auto waited = kLook; !isLost_; waited += kLook) {
            if (text.wait_for(kLook) == std::future_status::ready) return text.get();
            if (waited >= (isAskedAgain_ ? kPatienceAgain : kPatience)) return "";
        }
        return std::nullopt;
    }
    void Follow() {
        follows_ = true;
        eventfd_write(*wake_, 1);
    }
    void Leave() {
        leaves_ = true;
        eventfd_write(*wake_, 1);
        (void)left_.try_acquire_for(kLongestSave);
    }

private:
    struct Content {
        std::string text; // in UTF-8
        std::shared_ptr<const Pixmap> picture;
    };
    struct Property {
        Atom type = None;
        int bits = 0;
        std::string bytes; // items of 32 bits are stored as long
    };
    // A text or picture that is being sent in pieces.
    struct Transfer {
        ::Window to;
        Atom property, type;
        std::string data;
        size_t sent = 0;
    };

    // A request for the text of another program. It exists until the whole answer has arrived.
    struct Request {
        ::Window owner, window;
        uint64_t heardAt; // when the owner was asked, or has sent the last piece
        std::shared_ptr<std::promise<std::string>> reader;
        std::optional<std::string> pieces = {};
    };

    explicit HostClipboard(::Display* display) : display_(display) {
        // Errors of this connection are ignored. Otherwise, a program that ends while it pastes would cause
        // an error that also ends this program.
        static ::Display* ours;
        static XErrorHandler others;
        ours = display;
        others = XSetErrorHandler([](::Display* from, XErrorEvent* error) {
            return from == ours || !others ? 0 : others(from, error);
        });
        XSetIOErrorExitHandler(
            display, [](::Display*, void* self) { static_cast<HostClipboard*>(self)->isLost_ = true; }, this);
        std::thread(&HostClipboard::Serve, this).detach();
    }

    ::Window MakeWindow() {
        return XCreateSimpleWindow(display_, DefaultRootWindow(display_), 0, 0, 1, 1, 0, 0, 0);
    }

    void Serve() {
        window_ = MakeWindow();
        pollfd sources[] = {{ConnectionNumber(display_), POLLIN, 0}, {*wake_, POLLIN, 0}};
        while (!isLost_) {
            XEvent event;
            while (XPending(display_) && !isLost_) XNextEvent(display_, &event), Handle(event);
            if (isLost_) break;
            const int ready = poll(sources, std::size(sources), leaves_ ? kNextRequest : -1);
            if (ready == 0) left_.release(); // the clipboard manager hangs
            if (ready <= 0 || !(sources[1].revents & POLLIN)) continue;
            eventfd_t count;
            eventfd_read(*wake_, &count);
            TakeOrders();
        }
        left_.release();
    }

    void TakeOrders() {
        if (follows_ && !changeEvent_ && xfixes.Load()) {
            int errors = 0;
            if (XFixesQueryExtension(display_, &changeEvent_, &errors))
                XFixesSelectSelectionInput(display_, window_, clipboard_, XFixesSetSelectionOwnerNotifyMask);
        }
        std::lock_guard lock(mutex_);
        if (std::exchange(isNew_, false)) {
            content_ = latest_;
            XSetSelectionOwner(display_, clipboard_, window_, CurrentTime);
        }
        if (const auto reader = std::exchange(reader_, {})) Read(reader);
        if (leaves_) HandOver();
        XFlush(display_);
    }

    void Handle(const XEvent& event) {
        if (event.type == SelectionRequest) Answer(event.xselectionrequest);
        if (event.type == SelectionClear) LoseSelection();
        if (event.type == SelectionNotify && event.xselection.requestor == window_) left_.release();
        if (event.type == SelectionNotify) Receive(event.xselection);
        if (event.type == PropertyNotify && event.xproperty.state == PropertyDelete)
            SendPiece(event.xproperty);
        if (event.type == PropertyNotify && event.xproperty.state == PropertyNewValue)
            ReceivePiece(event.xproperty);
        if (event.type == DestroyNotify) Forget(event.xdestroywindow.window);
        if (changeEvent_ && event.type == changeEvent_ + XFixesSelectionNotify) HostClipboardChanged();
    }

    // Handles the loss of the clipboard to another program. The event can be older than what this program has
    // copied last. So this function does nothing if this program owns the clipboard now.
    void LoseSelection() {
        std::lock_guard lock(mutex_);
        if (XGetSelectionOwner(display_, clipboard_) == window_) return;
        content_ = {};
        if (!isNew_) Change(Offered::Picture, Offered::Replaced);
    }

    // --- What others paste --------------------------------------------------------------------

    bool Put(::Window to, Atom property, Atom type, int bits, const void* data, size_t count) {
        XChangeProperty(display_, to, property, type, bits, PropModeReplace,
                        static_cast<const unsigned char*>(data), int(count));
        return true;
    }

    bool Convert(::Window to, Atom target, Atom property) {
        const bool isText = std::ranges::find(texts_, target) != std::end(texts_);
        if (target == targets_) {
            // Xfce's clipboard manager loses the first kind it copies. So SAVE_TARGETS, without data, is
            // listed before the text and the picture.
            std::vector<Atom> kinds = {targets_, multiple_, saveTargets_};
            if (!content_.text.empty()) kinds.insert(kinds.end(), std::begin(texts_), std::end(texts_));
            if (content_.picture) kinds.push_back(png_);
            return Put(to, property, XA_ATOM, 32, kinds.data(), kinds.size());
        }
        if (target == saveTargets_) return Put(to, property, Named("NULL"), 32, nullptr, 0);
        std::string data;
        if (isText) data = content_.text;
        if (target == png_ && content_.picture) data = EncodePng(*content_.picture);
        if (data.empty()) return false;
        if (data.size() <= kPiece) return Put(to, property, target, 8, data.data(), data.size());
        Watch(to);
        std::erase_if(transfers_,
                      [&](const Transfer& one) { return one.to == to && one.property == property; });
        const long size = long(data.size());
        transfers_.push_back({to, property, target, std::move(data)});
        return Put(to, property, incr_, 32, &size, 1);
    }

    void SendPiece(const XPropertyEvent& event) {
        const auto found = std::ranges::find_if(transfers_, [&](const Transfer& one) {
            return one.to == event.window && one.property == event.atom;
        });
        if (found == transfers_.end()) return;
        const size_t size = std::min(found->data.size() - found->sent, kPiece);
        Put(found->to, found->property, found->type, 8, found->data.data() + found->sent, size);
        found->sent += size;
        if (!size) transfers_.erase(found);
        XFlush(display_);
    }

    // Answers a request for several kinds of data. `property` contains pairs: a kind of data, and the
    // property that receives it. If a kind is not available, the second half of its pair becomes None.
    bool ConvertSeveral(::Window to, Atom property) {
        const Property list = Get(to, property, false);
        std::vector<Atom> pairs(list.bits == 32 ? list.bytes.size() / sizeof(Atom) : 0);
        std::memcpy(pairs.data(), list.bytes.data(), pairs.size() * sizeof(Atom));
        for (size_t i = 0; i + 1 < pairs.size(); i += 2)
            if (!Convert(to, pairs[i], pairs[i + 1])) pairs[i + 1] = None;
        return Put(to, property, list.type, 32, pairs.data(), pairs.size());
    }

    void Answer(const XSelectionRequestEvent& request) {
        const Atom property = request.property ? request.property : request.target;
        const bool done = request.target == multiple_ ? ConvertSeveral(request.requestor, property)
                                                      : Convert(request.requestor, request.target, property);
        XEvent answer = {};
        answer.xselection = {.type = SelectionNotify,
                             .requestor = request.requestor,
                             .selection = request.selection,
                             .target = request.target,
                             .property = done ? property : None,
                             .time = request.time};
        XSendEvent(display_, request.requestor, false, 0, &answer);
        XFlush(display_);
    }

    void HandOver() {
        const bool hasAny = !content_.text.empty() || content_.picture;
        if (!hasAny || !XGetSelectionOwner(display_, manager_)) return left_.release();
        XConvertSelection(display_, manager_, saveTargets_, None, window_, CurrentTime);
    }

    // --- What we paste ------------------------------------------------------------------------

    // Requests the text from the program that owns the clipboard.
    //
    // Each request has a window of its own, so that a late answer is not mistaken for the answer to another
    // request. The window exists until the answer arrives, because many programs end when they answer a
    // window that is gone. A program that still owes an answer gets no request for some time.
    void Read(const std::shared_ptr<std::promise<std::string>>& reader) {
        const ::Window owner = XGetSelectionOwner(display_, clipboard_);
        if (owner == window_) return reader->set_value(content_.text);
        const uint64_t now = Milliseconds();
        const auto last = std::find_if(requests_.rbegin(), requests_.rend(),
                                       [&](const Request& one) { return one.owner == owner; });
        isAskedAgain_ = last != requests_.rend();
        if (!owner || (isAskedAgain_ && now - last->heardAt < uint64_t(kPatience.count())))
            return reader->set_value("");
        const ::Window window = MakeWindow();
        requests_.push_back({owner, window, now, reader});
        Watch(window), Watch(owner);
        XConvertSelection(display_, clipboard_, utf8_, utf8_, window, CurrentTime);
    }

    std::vector<Request>::iterator RequestOf(::Window window) {
        return std::ranges::find(requests_, window, &Request::window);
    }

    void Receive(const XSelectionEvent& event) {
        const auto request = RequestOf(event.requestor);
        if (request == requests_.end()) return; // any program can send this event without a request
        const Property answer = event.property ? Get(request->window, event.property, true) : Property();
        if (answer.type == incr_)
            request->pieces.emplace();
        else
            Finish(request, answer.type == utf8_ ? answer.bytes : "");
    }

    void ReceivePiece(const XPropertyEvent& event) {
        const auto request = RequestOf(event.window);
        if (request == requests_.end() || !request->pieces) return;
        const Property piece = Get(request->window, event.atom, true);
        *request->pieces += piece.bytes, request->heardAt = Milliseconds();
        if (piece.bytes.empty()) Finish(request, *request->pieces);
    }

    void Finish(std::vector<Request>::iterator request, const std::string& text) {
        request->reader->set_value(text.c_str()); // without the null that some programs add
        XDestroyWindow(display_, request->window);
        requests_.erase(request);
    }

    // Ends all transfers to a window that was closed, and all requests to it. Otherwise they could continue
    // with the wrong program, because the X server can give the number of the window to another program.
    void Forget(::Window window) {
        std::erase_if(transfers_, [&](const Transfer& one) { return one.to == window; });
        for (size_t i = requests_.size(); i-- > 0;)
            if (requests_[i].owner == window) Finish(requests_.begin() + ptrdiff_t(i), "");
    }

    void Watch(::Window window) { XSelectInput(display_, window, PropertyChangeMask | StructureNotifyMask); }

    Property Get(::Window window, Atom name, bool deletes) {
        Property property;
        unsigned long count = 0, left = 0;
        unsigned char* data = nullptr;
        XGetWindowProperty(display_, window, name, 0, INT32_MAX / 4, deletes, AnyPropertyType, &property.type,
                           &property.bits, &count, &left, &data);
        const size_t item = property.bits == 32 ? sizeof(long) : size_t(property.bits) / 8;
        if (data) property.bytes.assign(reinterpret_cast<char*>(data), count * item), XFree(data);
        return property;
    }

    Atom Named(const char* name) const { return XInternAtom(display_, name, false); }

    ::Display* const display_;
    const Atom clipboard_ = Named("CLIPBOARD"), targets_ = Named("TARGETS"), multiple_ = Named("MULTIPLE"),
               incr_ = Named("INCR"), png_ = Named("image/png"), utf8_ = Named("UTF8_STRING"),
               manager_ = Named("CLIPBOARD_MANAGER"), saveTargets_ = Named("SAVE_TARGETS");
    const Atom texts_[4] = {utf8_, Named("text/plain;charset=utf-8"), Named("text/plain"), Named("TEXT")};
    const Descriptor wake_{eventfd(0, EFD_CLOEXEC)};
    std::atomic<bool> follows_{false}, leaves_{false}, isLost_{false}, isAskedAgain_{false};
    std::counting_semaphore<> left_{0};
    std::mutex reading_, mutex_;
    // The next three members are protected by `mutex_`.
    Content latest_;
    bool isNew_ = false;
    std::shared_ptr<std::promise<std::string>> reader_;

    // Only the thread of this clipboard uses the following members.
    ::Window window_ = 0;
    Content content_;
    std::vector<Transfer> transfers_;
    std::vector<Request> requests_;
    int changeEvent_ = 0; // the number of the first event of the extension XFixes, or 0
};

} // namespace

void OfferHostPicture(std::shared_ptr<const Pixmap> picture) {
    if (HostClipboard* clipboard = HostClipboard::Find()) clipboard->Offer(std::move(picture));
}

bool PutTextOnX(const std::string& utf8) {
    HostClipboard* clipboard = HostClipboard::Find();
    return clipboard && clipboard->Offer(utf8);
}

std::optional<std::string> TextOnX() {
    HostClipboard* clipboard = HostClipboard::Find();
    return clipboard ? clipboard->Text() : std::nullopt;
}

void LeaveHostClipboard() {
    if (HostClipboard* clipboard = hasOffered ? HostClipboard::Find() : nullptr) clipboard->Leave();
}

void ForgetHostPicture() { offered = Offered::Nothing; }
bool HostPictureWasReplaced() { return Change(Offered::Replaced, Offered::Nothing); }

void FollowHostClipboard() {
    if (HostClipboard* clipboard = HostClipboard::Find()) clipboard->Follow();
}

} // namespace platform

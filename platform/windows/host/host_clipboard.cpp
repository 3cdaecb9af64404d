// X has no clipboard of its own: the program that has copied something answers the requests of those that
// paste it. So a window that nobody sees waits for them, on a thread and a connection of its own.
#include "platform/windows/host/host_clipboard.h"

#include "platform/control/descriptor.h"
#include "platform/windows/drawing/png_file.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/late_x11.h"

#include <X11/Xatom.h>
#include <X11/extensions/Xfixes.h>

#include <atomic>
#include <mutex>
#include <poll.h>
#include <sys/eventfd.h>
#include <thread>

namespace platform {

namespace {

inline constinit LateLibrary xfixes("libXfixes.so.3");
LATE_FUNCTION(xfixes, XFixesQueryExtension);
LATE_FUNCTION(xfixes, XFixesSelectSelectionInput);

// The picture that we offered last.
enum class Offered { Nothing, Picture, Replaced };
std::atomic<Offered> offered{Offered::Nothing};

bool Change(Offered from, Offered to) { return offered.compare_exchange_strong(from, to); }

class HostClipboard {
public:
    // Null without an X server.
    static HostClipboard* Find() {
        static HostClipboard* const clipboard = [] {
            ::Display* display = x11.Load() ? XOpenDisplay(nullptr) : nullptr;
            return display ? new HostClipboard(display) : nullptr;
        }();
        return clipboard;
    }

    void Offer(std::shared_ptr<const Pixmap> picture) {
        std::lock_guard lock(mutex_);
        next_ = std::move(picture);
        offered = Offered::Picture;
        eventfd_write(*wake_, 1);
    }
    void Follow() {
        follows_ = true;
        eventfd_write(*wake_, 1);
    }

private:
    explicit HostClipboard(::Display* display) : display_(display) {
        // A program that ends while it pastes must not take this one along.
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

    void Serve() {
        window_ = XCreateSimpleWindow(display_, DefaultRootWindow(display_), 0, 0, 1, 1, 0, 0, 0);
        pollfd sources[] = {{ConnectionNumber(display_), POLLIN, 0}, {*wake_, POLLIN, 0}};
        while (!isLost_) {
            XEvent event;
            while (XPending(display_) && !isLost_) XNextEvent(display_, &event), Handle(event);
            if (isLost_ || poll(sources, std::size(sources), -1) < 0 || !(sources[1].revents & POLLIN))
                continue;
            eventfd_t count;
            eventfd_read(*wake_, &count);
            TakeOrders();
        }
    }

    void TakeOrders() {
        if (follows_ && !changeEvent_ && xfixes.Load()) {
            int errors = 0;
            if (XFixesQueryExtension(display_, &changeEvent_, &errors))
                XFixesSelectSelectionInput(display_, window_, clipboard_, XFixesSetSelectionOwnerNotifyMask);
        }
        std::lock_guard lock(mutex_);
        if (!next_) return;
        picture_ = std::exchange(next_, {});
        XSetSelectionOwner(display_, clipboard_, window_, CurrentTime);
        XFlush(display_);
    }

    void Handle(const XEvent& event) {
        if (event.type == SelectionRequest) Answer(event.xselectionrequest);
        if (event.type == SelectionClear) LoseSelection();
        if (changeEvent_ && event.type == changeEvent_ + XFixesSelectionNotify) HostClipboardChanged();
    }

    // The news can be older than our latest picture.
    void LoseSelection() {
        std::lock_guard lock(mutex_);
        if (XGetSelectionOwner(display_, clipboard_) == window_) return;
        picture_.reset();
        if (!next_) Change(Offered::Picture, Offered::Replaced);
    }

    // What is longer than a request can be is refused.
    void Answer(const XSelectionRequestEvent& request) {
        const Atom kinds[] = {targets_, png_};
        const size_t longest = size_t(XExtendedMaxRequestSize(display_)) * 4 - 100;
        const Atom property = request.property ? request.property : request.target;
        const auto put = [&](Atom type, int bits, const void* data, size_t count) {
            XChangeProperty(display_, request.requestor, property, type, bits, PropModeReplace,
                            static_cast<const unsigned char*>(data), int(count));
        };
        XEvent answer = {};
        answer.xselection = {.type = SelectionNotify,
                             .requestor = request.requestor,
                             .selection = request.selection,
                             .target = request.target,
                             .property = property,
                             .time = request.time};
        if (request.target == targets_)
            put(XA_ATOM, 32, kinds, std::size(kinds));
        else if (const std::string png = request.target == png_ && picture_ ? EncodePng(*picture_) : "";
                 !png.empty() && png.size() <= longest)
            put(png_, 8, png.data(), png.size());
        else
            answer.xselection.property = None;
        XSendEvent(display_, request.requestor, false, 0, &answer);
        XFlush(display_);
    }

    ::Display* const display_;
    const Atom clipboard_ = XInternAtom(display_, "CLIPBOARD", false),
               targets_ = XInternAtom(display_, "TARGETS", false),
               png_ = XInternAtom(display_, "image/png", false);
    const Descriptor wake_{eventfd(0, EFD_CLOEXEC)};
    std::atomic<bool> follows_{false}, isLost_{false};
    std::mutex mutex_;
    std::shared_ptr<const Pixmap> next_; // with the mutex; the rest belongs to the thread

    ::Window window_ = 0;
    std::shared_ptr<const Pixmap> picture_;
    int changeEvent_ = 0; // the number of the first event about changes
};

} // namespace

void OfferHostPicture(std::shared_ptr<const Pixmap> picture) {
    if (HostClipboard* clipboard = HostClipboard::Find()) clipboard->Offer(std::move(picture));
}

void ForgetHostPicture() { offered = Offered::Nothing; }
bool HostPictureWasReplaced() { return Change(Offered::Replaced, Offered::Nothing); }

void FollowHostClipboard() {
    if (HostClipboard* clipboard = HostClipboard::Find()) clipboard->Follow();
}

} // namespace platform

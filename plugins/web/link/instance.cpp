/*
 * Joins a browser object to the viewer over one connection. Calls to the viewer go through the
 * stub to Send, and the viewer's events come through Receive to EWHDispatch. Both paths share the
 * flags that tell whether an event is being handled or the connection is closing.
 */
#include "plugins/web/link/instance.h"

#include "platform/control/clock.h"

#include <utility>

EWHInstance::EWHInstance(EWHBrowserSide* browser, std::function<void(int32_t)> ended)
    : browser_(browser), ended_(std::move(ended)),
      viewer_([this](EWHEvent event, std::string* reply) { return Send(std::move(event), reply); }) {}

int32_t EWHInstance::Open(EWHLink* link) {
    link_ = link;
    const EWHConnectionProcs procs = {[this](const EWHEvent& event, std::span<char> reply) {
                                          return reply.empty() ? Receive(event) : kEWHFailed;
                                      },
                                      [this](int32_t reason) {
                                          // Setting the flag here makes a later Close, including
                                          // the destructor's, return at once.
                                          if (!std::exchange(closing_, true)) ended_(reason);
                                      }};
    if (const int32_t error = EWHConnectionOpen(link, procs, &connection_)) return error;
    return viewer_.NewInstance();
}

// Waits up to a minute for the viewer to close the document. If the viewer calls a procedure of the browser
// during this time, the viewer is still working, and gets a second minute.
void EWHInstance::Close() {
    constexpr uint64_t kPatience = 60'000; // milliseconds
    constexpr uint32_t kBetweenLooks = 300;
    if (std::exchange(closing_, true)) return;
    // Uses a stub of its own, because Send already refuses calls now that `closing_` is set.
    if (EWHViewerStub(EWHSenderFor(connection_)).Closing() == 0) {
        const uint64_t start = platform::Milliseconds();
        // The limit is computed anew in each round but counts from the same start, so a call from
        // the viewer raises it from 60 to 120 seconds in total.
        while (!peerHasClosed_ && EWHIsConnected(connection_) &&
               platform::Milliseconds() - start < (calledWhileClosing_ ? 2 : 1) * kPatience)
            EWHAwaitMessages(link_, kBetweenLooks);
    }
    EWHConnectionClose(connection_);
}

int32_t EWHInstance::Send(EWHEvent event, std::string* reply) {
    return closing_ || dispatching_ ? kEWHErrorBusy
                                    : EWHSendDataWithReply(connection_, std::move(event), reply);
}

int32_t EWHInstance::Receive(const EWHEvent& event) {
    if (closing_) {
        peerHasClosed_ |= event.Type() == ewh::Key("CCLS");
        // While closing, only the first "PRC " event reaches the browser. Others are accepted
        // without being handled.
        if (peerHasClosed_ || event.Type() != ewh::Key("PRC ") || std::exchange(calledWhileClosing_, true))
            return 0;
    }
    // A counter, because events can nest, and the end of an inner one must not unblock Send for
    // the outer one.
    dispatching_++;
    const int32_t result = EWHDispatch(event, browser_);
    dispatching_--;
    return result;
}

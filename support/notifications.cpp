/*
 * Keeps a list of listeners for each notification and calls them when it is sent. The macro below
 * turns each entry of the notification list into a BROADCAST function, which hands its arguments
 * to Broadcast. Broadcast walks a copy of the list from the newest listener to the oldest, while
 * registration and removal change the list itself. A counter for each thread tells whether a
 * listener or another scope is active.
 */
#include "support/notifications.h"

#include "support/error.h"

#include <algorithm>
#include <vector>

namespace {

struct Listener {
    void* procedure;
    RTExtension* owner;
    RTWord clientData;
    // Tells apart listeners whose other fields are equal, such as one that was removed and then
    // registered again.
    uint64_t number; // different for each listener
};

std::vector<Listener> listeners[kNumNotifications]; // oldest first
thread_local int running = 0;                       // number of nested UIListenerScope objects

std::vector<Listener>& ListenersTo(int32_t selector) {
    if (selector < 0 || selector >= kNumNotifications) Raise(kErrorBadParameter);
    return listeners[selector];
}

// Sends a notification to its listeners: Broadcast<listener type>{number}(arguments...)
template <class Procedure> struct Broadcast {
    int32_t selector;

    template <class... Arguments> void operator()(Arguments... arguments) const {
        // A listener may change the list, which can move its elements, so the loop needs a copy.
        // Listeners added meanwhile are first called by the next broadcast.
        const std::vector<Listener> called = listeners[selector];
        for (size_t i = called.size(); i > 0; i--) {
            const Listener& listener = called[i - 1];
            const auto& present = listeners[selector];
            // Skips a listener that was removed after the copy was made.
            if (std::ranges::find(present, listener.number, &Listener::number) == present.end()) continue;
            // Outside RTIgnoreErrors, so the count covers the whole call and drops before the next
            // listener's turn.
            const UIListenerScope scope;
            RTIgnoreErrors(
                [&] { reinterpret_cast<Procedure>(listener.procedure)(arguments..., listener.clientData); });
        }
    }
};

} // namespace

#define UI_NOTIFICATION(number, name, parameters, arguments)                                                 \
    void name##BROADCAST parameters { Broadcast<UIListenerOf<k##name>::Type>{number} arguments; }
#include "support/notification_list.h"
#undef UI_NOTIFICATION

void UIExtensionMgrRegisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                        RTWord clientData) {
    static uint64_t count = 0;
    ListenersTo(selector).push_back({procedure, owner, clientData, count++});
}

void UIExtensionMgrUnregisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                          RTWord clientData) {
    auto& registered = ListenersTo(selector);
    auto same = std::find_if(registered.rbegin(), registered.rend(), [&](const Listener& listener) {
        return listener.procedure == procedure && listener.owner == owner &&
               listener.clientData == clientData;
    });
    // The base of a reverse iterator is one element further on, hence std::next. For the newest of
    // three listeners, base() alone would be the end of the list.
    if (same != registered.rend()) registered.erase(std::next(same).base());
}

RTBool UIListenerIsRunning() { return running > 0; }
UIListenerScope::UIListenerScope() { running++; }
UIListenerScope::~UIListenerScope() { running--; }

int32_t SetUpNotifications() { return kNumNotifications; }

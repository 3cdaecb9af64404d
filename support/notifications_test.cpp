/*
 * Tests the order in which listeners are called, the arguments they get, and what happens when
 * they fail or change the list during a broadcast. The listeners write what they receive to one
 * shared vector, which the tests clear or overwrite before they compare it. Registration objects
 * add listeners and remove them at the end of a test, so that none stays for the next one.
 */
#include "support/notifications.h"

#include "support/error.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

std::vector<RTWord> heard;

template <UINotification notification> struct Registration {
    void* procedure;
    RTWord clientData;
    Registration(typename UIListenerOf<notification>::Type listener, RTWord data)
        : procedure(UIListener<notification>(listener)), clientData(data) {
        UIExtensionMgrRegisterNotification(notification, nullptr, procedure, clientData);
    }
    ~Registration() { UIExtensionMgrUnregisterNotification(notification, nullptr, procedure, clientData); }
};

void OnChange(LumObj annot, RTAtom key, RTErrorCode error, RTWord clientData) {
    heard.insert(heard.end(), {annot.word, key, error, clientData});
}
void OnQuit(RTWord clientData) { heard.push_back(clientData); }

} // namespace

TEST(Notifications, ReachTheListenersNewestFirst) {
    heard.clear();
    Registration<kPDAnnotDidChange> first(OnChange, 1), second(OnChange, 2);
    // The client data 3 matches neither listener, so both must stay.
    UIExtensionMgrUnregisterNotification(kPDAnnotDidChange, nullptr, first.procedure, 3); // not registered
    PDAnnotDidChangeBROADCAST({0, 7}, 8, 9);
    EXPECT_EQ(heard, (std::vector<RTWord>{7, 8, 9, 2, 7, 8, 9, 1}));

    heard.clear();
    auto onReplace = [](PDDoc*, RTWord a, RTWord b, RTWord c, RTWord d, RTWord e, RTWord f, RTWord data) {
        heard = {a, b, c, d, e, f, data};
    };
    Registration<kPDDocDidReplacePages> replace(onReplace, 10);
    PDDocDidReplacePagesBROADCAST(nullptr, 1, 2, 3, 4, 5, 6);
    // The last two arguments arrive in exchanged order, 6 before 5, because the sending function
    // passes them on that way.
    EXPECT_EQ(heard, (std::vector<RTWord>{1, 2, 3, 4, 6, 5, 10}));
}

TEST(Notifications, ListenersMayFailAndComeAndGo) {
    heard.clear();
    Registration<kUIAppWillQuit> oldest(OnQuit, 1), twin(OnQuit, 1);
    Registration<kUIAppWillQuit> failing([](RTWord) { Raise(kErrorBadParameter); }, 0);
    auto change = [](RTWord) {
        // Removes `twin`, the newer of the two equal registrations. `oldest` must still be called,
        // although only its number differs.
        UIExtensionMgrUnregisterNotification(kUIAppWillQuit, nullptr, UIListener<kUIAppWillQuit>(OnQuit), 1);
        UIExtensionMgrRegisterNotification(kUIAppWillQuit, nullptr, UIListener<kUIAppWillQuit>(OnQuit), 2);
    };
    Registration<kUIAppWillQuit> changing(change, 0);
    UIAppWillQuitBROADCAST();
    // `changing` runs first, then `failing`, whose error is ignored. `twin` is gone, and the new
    // listener is not in the copy being walked, so only `oldest` adds its 1.
    EXPECT_EQ(heard, (std::vector<RTWord>{1})); // `change` has removed a listener and added a new one
    // Removes the listener that `change` added, which no Registration object owns.
    UIExtensionMgrUnregisterNotification(kUIAppWillQuit, nullptr, oldest.procedure, 2);
    EXPECT_EQ(RTTry([] { UIExtensionMgrRegisterNotification(57, nullptr, nullptr, 0); }), kErrorBadParameter);
}

// A listener can't be called if the stack of exception frames is full.
TEST(Notifications, NoListenerIsRunningAfterACallThatFailed) {
    const Registration<kUIAppWillQuit> registration(OnQuit, 1);
    // Each level holds one exception frame and sends the notification before it asks for another,
    // so the deepest broadcast finds no frame left. The error then passes up through all levels.
    const std::function<void()> nest = [&] {
        UIAppWillQuitBROADCAST();
        if (const RTErrorCode error = RTTry(nest)) Raise(error);
    };
    EXPECT_EQ(RTTry(nest), kErrorFramesFull);
    // If the failed call had left the count raised, this would stay true on this thread.
    EXPECT_FALSE(UIListenerIsRunning());
}

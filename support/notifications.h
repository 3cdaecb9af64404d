// Notifications: a client registers a listener for an event; the code that causes the event calls
// the sender of that notification.
//
//     void OnSaved(PDDoc* doc, RTErrorCode error, RTWord clientData) { ... }
//     UIExtensionMgrRegisterNotification(kPDDocDidSave, gRTExtension, UIListener<kPDDocDidSave>(OnSaved),
//     data);
//     ...
//     PDDocDidSaveBROADCAST(doc, 0);
//
// The newest listener is called first. Its errors are not passed on. Listeners may be added and
// removed while they are being called.
#pragma once

#include "platform/control/api.h"
#include "support/files/file.h"
#include "support/types.h"

struct PDDoc;
struct PDPage;
struct RTExtension;
struct RTStm;
struct UIDoc;
struct UIPageView;

// kUIAppDidInitialize = 0 and so on.
enum UINotification : int32_t {
#define UI_NOTIFICATION(number, name, parameters, arguments) k##name = number,
#include "support/notification_list.h"
#undef UI_NOTIFICATION
    kNumNotifications
};

// The senders: UIAppDidInitializeBROADCAST() and so on.
#define UI_NOTIFICATION(number, name, parameters, arguments) VELX_API void name##BROADCAST parameters;
#include "support/notification_list.h"
#undef UI_NOTIFICATION

// A listener takes what the list says, and its client data.
template <class Sender> struct UIListenerType;
template <class... Arguments> struct UIListenerType<void(Arguments...)> {
    using Type = void (*)(Arguments..., RTWord clientData);
};
template <UINotification> struct UIListenerOf;
#define UI_NOTIFICATION(number, name, parameters, arguments)                                                 \
    template <> struct UIListenerOf<k##name> : UIListenerType<void parameters> {};
#include "support/notification_list.h"
#undef UI_NOTIFICATION

// Checks a listener's type for the two functions below.
template <UINotification notification> void* UIListener(typename UIListenerOf<notification>::Type procedure) {
    return reinterpret_cast<void*>(procedure);
}

VELX_API void UIExtensionMgrRegisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                                 RTWord clientData);
// Removes the newest registration with exactly these arguments.
VELX_API void UIExtensionMgrUnregisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                                   RTWord clientData);

// Whether a listener is being called. The code that notifies it uses its arguments again afterwards.
VELX_API RTBool UIListenerIsRunning();

// Returns how many notifications there are. Listeners can register before.
VELX_API int32_t SetUpNotifications();

// Notifications about events. A client registers a procedure, the listener, for a notification. The code that
// causes the event calls the function that sends this notification:
//
//     void OnSaved(PDDoc* doc, RTErrorCode error, RTWord clientData) { ... }
//     UIExtensionMgrRegisterNotification(kPDDocDidSave, gRTExtension, UIListener<kPDDocDidSave>(OnSaved),
//                                        data);
//     ...
//     PDDocDidSaveBROADCAST(doc, 0);
//
// The listener that was registered last is called first. Errors that a listener raises are ignored. Listeners
// can be registered and removed while a notification is being sent.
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

// The numbers of the notifications, such as kUIAppDidInitialize.
enum UINotification : int32_t {
#define UI_NOTIFICATION(number, name, parameters, arguments) k##name = number,
#include "support/notification_list.h"
#undef UI_NOTIFICATION
    kNumNotifications
};

// The functions that send the notifications, such as UIAppDidInitializeBROADCAST().
#define UI_NOTIFICATION(number, name, parameters, arguments) VELX_API void name##BROADCAST parameters;
#include "support/notification_list.h"
#undef UI_NOTIFICATION

// The types of listeners, such as UIListenerOf<kPDDocDidSave>::Type. A listener has the parameters that
// notification_list.h defines for its notification, and then the client data from its registration.
template <class Sender> struct UIListenerType;
template <class... Arguments> struct UIListenerType<void(Arguments...)> {
    using Type = void (*)(Arguments..., RTWord clientData);
};
template <UINotification> struct UIListenerOf;
#define UI_NOTIFICATION(number, name, parameters, arguments)                                                 \
    template <> struct UIListenerOf<k##name> : UIListenerType<void parameters> {};
#include "support/notification_list.h"
#undef UI_NOTIFICATION

// Checks the type of a listener, and converts it to the pointer that UIExtensionMgrRegisterNotification
// takes.
template <UINotification notification> void* UIListener(typename UIListenerOf<notification>::Type procedure) {
    return reinterpret_cast<void*>(procedure);
}

VELX_API void UIExtensionMgrRegisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                                 RTWord clientData);
// Removes the listener that was registered last with exactly these arguments.
VELX_API void UIExtensionMgrUnregisterNotification(int32_t selector, RTExtension* owner, void* procedure,
                                                   RTWord clientData);

// Whether a listener is being called on this thread, or a UIListenerScope exists. As long as this is true,
// don't free objects such as documents, because the sender of the notification, or the code with the scope,
// will continue to use them.
VELX_API RTBool UIListenerIsRunning();

// Makes UIListenerIsRunning return true until the end of the scope. Use this around calls of other procedures
// of plug-ins, if the caller continues to use a document that such a procedure may close.
class VELX_TYPE UIListenerScope {
public:
    UIListenerScope();
    ~UIListenerScope();
    UIListenerScope(const UIListenerScope&) = delete;
    UIListenerScope& operator=(const UIListenerScope&) = delete;
};

// Returns the number of notifications. In spite of its name, it does not change anything.
VELX_API int32_t SetUpNotifications();

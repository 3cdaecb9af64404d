// Helpers that the bookmark pane and the thumbnail pane share.
// Internal to viewer/panes.
#pragma once

#include "docmodel/docmodel_api.h"
#include "support/extensions/extension.h"
#include "support/files/read_mode.h"
#include "support/notifications.h"
#include "viewer/doc/doc.h"

namespace viewer {

inline constexpr int32_t kPaneValueDoc = 1000; // the tag with which UIViewSetValue sets a pane's document

// Returns an object that keeps the viewer from waiting for data. While it exists, reading missing data of the
// document raises kErrorNotThereYet.
inline RTNeverWait DontWaitForData(UIDoc* doc) { return RTNeverWait(PDDocGetFile(UIDocGetPDDoc(doc))); }

// Registers a listener for a notification while this object exists. The client data of the listener is
// `owner`.
class Listening {
public:
    Listening(UINotification notification, void* procedure, void* owner)
        : notification_(notification), procedure_(procedure), owner_(reinterpret_cast<RTWord>(owner)) {
        UIExtensionMgrRegisterNotification(notification_, gRTExtension, procedure_, owner_);
    }
    ~Listening() { UIExtensionMgrUnregisterNotification(notification_, gRTExtension, procedure_, owner_); }
    Listening(const Listening&) = delete;
    Listening& operator=(const Listening&) = delete;

private:
    UINotification notification_;
    void* procedure_;
    RTWord owner_;
};

template <UINotification notification>
Listening Listen(typename UIListenerOf<notification>::Type procedure, void* owner) {
    return {notification, UIListener<notification>(procedure), owner};
}

} // namespace viewer

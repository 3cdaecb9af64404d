// What the two side panes have in common.
// Internal to viewer/panes.
#pragma once

#include "docmodel/docmodel_api.h"
#include "support/extensions/extension.h"
#include "support/files/read_mode.h"
#include "support/notifications.h"
#include "viewer/doc/doc.h"

namespace viewer {

inline constexpr int32_t kPaneValueDoc = 1000; // the value of their views that sets the document

// While the result lives, reads of data that has not arrived raise kErrorNotThereYet instead of waiting.
inline RTNeverWait DontWaitForData(UIDoc* doc) { return RTNeverWait(PDDocGetFile(UIDocGetPDDoc(doc))); }

// A listener for as long as its owner lives.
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

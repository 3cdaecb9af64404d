// Shows the wait pointer as long as this object exists.
// Internal to plugins/web/urlplug.
#pragma once

#include "viewer/base/system.h"

namespace urlplug {

class WaitCursor {
public:
    WaitCursor() { UISysSetCursor(wait_); }
    ~WaitCursor() {
        if (UISysGetCursor() == wait_) UISysSetCursor(before_);
    }
    WaitCursor(const WaitCursor&) = delete;

    // Shows the wait pointer again. Call this after handling messages, which can change the pointer.
    void Renew() const { UISysSetCursor(wait_); }

private:
    const UICursor before_ = UISysGetCursor(), wait_ = UISysGetStandardCursor(kCursorWait);
};

} // namespace urlplug

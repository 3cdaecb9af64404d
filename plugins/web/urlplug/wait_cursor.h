// Shows the wait pointer for the length of a scope.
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

    void Renew() const { UISysSetCursor(wait_); } // after messages were handled

private:
    const UICursor before_ = UISysGetCursor(), wait_ = UISysGetStandardCursor(kCursorWait);
};

} // namespace urlplug

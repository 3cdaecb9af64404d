// States of the application that last for the length of a scope.
#pragma once

#include "viewer/base/app_server.h"
#include "viewer/base/system.h"

namespace viewer {

// The wait cursor shows.
class WaitCursorScope {
public:
    WaitCursorScope() : before_(UISysGetCursor()) { UISysSetCursorID(kCursorWait, true); }
    ~WaitCursorScope() { UISysSetCursor(before_); }
    WaitCursorScope(const WaitCursorScope&) = delete;
    WaitCursorScope& operator=(const WaitCursorScope&) = delete;

private:
    UICursor before_;
};

// The application is modal, without a window of the viewer's for it.
class ModalScope {
public:
    ModalScope() { UIAppBeginModal(nullptr); }
    ~ModalScope() { UIAppEndModal(); }
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
};

} // namespace viewer

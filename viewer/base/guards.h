// Guards that change the cursor, or make the application modal, until the end of a scope.
#pragma once

#include "viewer/base/app_server.h"
#include "viewer/base/system.h"

namespace viewer {

// Shows the cursor `id` until the end of the scope.
class CursorScope {
public:
    explicit CursorScope(int32_t id) : before_(UISysGetCursor()) { UISysSetCursorID(id, true); }
    ~CursorScope() { UISysSetCursor(before_); }
    CursorScope(const CursorScope&) = delete;
    CursorScope& operator=(const CursorScope&) = delete;

private:
    UICursor before_;
};

// Makes the application modal until the end of the scope. This is for dialogs that are not a UIWindow of the
// viewer.
class ModalScope {
public:
    ModalScope() { UIAppBeginModal(nullptr); }
    ~ModalScope() { UIAppEndModal(); }
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
};

} // namespace viewer

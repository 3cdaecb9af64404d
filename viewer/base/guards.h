// States of the application that last for the length of a scope.
#pragma once

#include "viewer/base/app_server.h"
#include "viewer/base/system.h"

namespace viewer {

// A cursor shows.
class CursorScope {
public:
    explicit CursorScope(int32_t id) : before_(UISysGetCursor()) { UISysSetCursorID(id, true); }
    ~CursorScope() { UISysSetCursor(before_); }
    CursorScope(const CursorScope&) = delete;
    CursorScope& operator=(const CursorScope&) = delete;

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

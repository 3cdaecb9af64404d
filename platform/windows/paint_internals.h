// Whether and when windows are painted (paint.cpp). Call these functions with the desk's lock.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

bool UpdatesOff(const Window* window); // whether updates are off, for it or one of its parents
void PaintAtOnce(Lock& lock);          // paints the windows of this thread that have WS_SYNCPAINT

} // namespace platform

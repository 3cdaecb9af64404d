// The handler of URI actions, and a handler of links that wraps the viewer's.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

bool RegisterHandlers();
void ReleaseLinkPointer();

} // namespace urlplug

// Registers the handler of URI actions, and replaces the viewer's handler of links by one that also shows the
// addresses of web links.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

bool RegisterHandlers();
void ReleaseLinkPointer();

} // namespace urlplug

// Registers the plug-in's handler of URI actions. Also replaces the viewer's handler of links by one that
// shows the addresses of web links and calls the viewer's handler for everything else.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

bool RegisterHandlers();
void ReleaseLinkPointer();

} // namespace urlplug

// The browser without a window of its own, which the viewer's links talk to. It passes their addresses on to
// the user's own browser.
#pragma once

namespace browser {

bool StartDdeServer(); // false if there is no screen

} // namespace browser

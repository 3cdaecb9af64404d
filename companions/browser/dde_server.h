// The browser without a window of its own, which the viewer's links talk to. It hands their addresses to the
// person's own browser.
#pragma once

namespace browser {

bool StartDdeServer(); // false: there is no screen

} // namespace browser

// The user's own browser, started through the host's xdg-open.
#pragma once

#include <functional>
#include <string>

namespace browser {

// Returns at once. The address is passed as a single argument, never through a shell. If the host has no
// browser, `failed` is called, possibly later and on another thread.
void OpenOnHost(const std::string& address, std::function<void()> failed);

} // namespace browser

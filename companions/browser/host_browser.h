// The user's own browser, started through the host's xdg-open.
#pragma once

#include <functional>
#include <string>

namespace browser {

// Opens the address in the user's browser or mail program and returns at once. The address is passed as a
// single argument, never through a shell. If this fails, calls `failed`, possibly later and on another
// thread.
void OpenOnHost(const std::string& address, std::function<void()> failed);

} // namespace browser

// The person's own browser, which the host's xdg-open knows.
#pragma once

#include <functional>
#include <string>

namespace browser {

// Returns at once; the address is one argument, and no command shell of ours sees it. `failed` is called,
// maybe later and on another thread, if the host has no browser.
void OpenOnHost(const std::string& address, std::function<void()> failed);

} // namespace browser

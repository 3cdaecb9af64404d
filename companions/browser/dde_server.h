// The DDE server that runs when the browser is started without an address. It passes the addresses of the
// viewer's web links on to the user's own browser.
#pragma once

namespace browser {

bool StartDdeServer(); // returns false if there is no screen

} // namespace browser

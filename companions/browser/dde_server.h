// The DDE server that runs when the browser is started without an address. The viewer sends it the addresses
// of web links, and it passes them on to the user's own browser.
#pragma once

namespace browser {

bool StartDdeServer(); // returns false if there is no screen

} // namespace browser

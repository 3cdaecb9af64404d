// The DDE client that talks to the browser. Each request is a conversation of its own, with a verb as the
// topic and the list of arguments as the item. The browser's reply is ignored.
// Internal to plugins/web/urlplug.
#pragma once

#include <string>

namespace urlplug {

bool NetJumpDdeStart();
void NetJumpDdeStop();

bool NetJumpDdeAnswers(const char* verb); // whether the browser runs and knows the verb
// Sends a request to the browser. Returns false if that fails.
bool NetJumpDdeRequest(const char* verb, const std::string& arguments);

// Returns `text` in quotes, as one argument of a request. A quote inside becomes %22. Otherwise a link could
// add other arguments, and one argument of WWW_OpenURL names a file to write to.
std::string DdeText(std::string_view text);

} // namespace urlplug

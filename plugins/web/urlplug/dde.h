// The DDE client that talks to the browser. Each request is a conversation of its own. The topic of the
// conversation is a verb, and the item of the request is the list of the verb's arguments. The browser's
// reply is ignored.
// Internal to plugins/web/urlplug.
#pragma once

#include <string>

namespace urlplug {

bool NetJumpDdeStart();
void NetJumpDdeStop();

bool NetJumpDdeAnswers(const char* verb); // whether the browser runs and knows the verb
// Sends a request to the browser. Returns false if that was not possible, for example because the browser
// does not run.
bool NetJumpDdeRequest(const char* verb, const std::string& arguments);

// Returns `text` in quotes, as one argument of a request. A quote inside the text becomes %22. Otherwise a
// link could end its argument and add others, and one argument of WWW_OpenURL names a file to write to.
std::string DdeText(std::string_view text);

} // namespace urlplug

// The conversation with the browser. Each request is a conversation of its own, whose topic is the verb
// and whose item is the list of the arguments. The browser's reply is ignored.
// Internal to plugins/web/urlplug.
#pragma once

#include <string>

namespace urlplug {

bool NetJumpDdeStart();
void NetJumpDdeStop();

bool NetJumpDdeAnswers(const char* verb); // whether the browser runs and knows the verb
bool NetJumpDdeRequest(const char* verb, const std::string& arguments); // whether it was posted

// A text as one argument. A quote in it becomes %22: it would begin the next argument otherwise, and that
// of WWW_OpenURL is a file to write.
std::string DdeText(std::string_view text);

} // namespace urlplug

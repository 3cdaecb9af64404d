// The language library LOCALEPM, which has every text, dialog, icon and pointer of the shell.
#pragma once

#include "platform/control/modules/modules.h"

#include <string>

namespace shell {

inline constexpr int kTextApplicationTitle = 2;

bool LoadLanguage(); // at the start; false after a message that it is missing
platform::Module* LanguageModule();

// The text with a number; empty if there is none.
std::string Text(int id);

} // namespace shell

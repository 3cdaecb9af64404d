// The debug log of a plug-in: the file NAME.log in its folder, written only if the preference "Debug" in the
// section "General" is set.
#pragma once

#include "plugins/web/support/texts.h"

bool PlugSupIsDebug();

std::string PlugSupModulePath(std::string_view name = ""); // path of the plug-in's folder, or of a file in it

void PlugSupOpenLog(); // replaces the log of the previous run
void PlugSupCloseLog();
void PlugSupLogPrintf(std::string_view format, std::initializer_list<PlugSupArgument> arguments = {});

// The debug log: NAME.log beside the plug-in, written when "Debug" is set under "General".
#pragma once

#include "plugins/web/support/texts.h"

bool PlugSupIsDebug();

std::string PlugSupModulePath(std::string_view name = ""); // the plug-in's folder, or a file in it

void PlugSupOpenLog(); // starts a new one
void PlugSupCloseLog();
void PlugSupLogPrintf(std::string_view format, std::initializer_list<PlugSupArgument> arguments = {});

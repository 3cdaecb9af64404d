// Reading the CONFIG.SYS of the running system or of an install set, and writing the copy's.
#pragma once

#include "desktop/tools/sysclone/text_file.h"

namespace sysclone {

// The lines in upper case and without leading blanks, but for empty ones and those that begin with
// `remark`. Ends the run if the file cannot be read.
std::vector<std::string> ReadConfig(const std::string& path, const char* remark = "REM");

void CreateConfig(const std::string& path);
void Config_Print(const std::string& line); // ends the run if there is no room for it
void CloseConfig();

} // namespace sysclone

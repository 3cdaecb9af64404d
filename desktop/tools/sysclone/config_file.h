// Reads the CONFIG.SYS of the running system or of the installation files, and writes that of the new system.
#pragma once

#include "desktop/tools/sysclone/text_file.h"

namespace sysclone {

// Returns the lines of a CONFIG.SYS in upper case, without leading blanks, empty lines, and lines that begin
// with `remark`. If the file cannot be read, ends the program with an error.
std::vector<std::string> ReadConfig(const std::string& path, const char* remark = "REM");

void CreateConfig(const std::string& path);
void Config_Print(const std::string& line); // adds a line; ends the program if that fails
void CloseConfig();

} // namespace sysclone

// The lines that the copy takes over from the running system's CONFIG.SYS, and the files they name.
#pragma once

#include <string>

namespace sysclone {

void Process_BaseDev();
void Disk1_Drivers();   // those for CD-ROM, as far as they fit on the first of two diskettes
void Process_ConfigA(); // file systems, mouse, display, country

// Takes the line if it is about the screen's table, or the keyboard or code page that NLS does not set.
void TakeNationalLine(const std::string& line);

} // namespace sysclone

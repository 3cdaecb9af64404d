// Takes lines from the running system's CONFIG.SYS for the new system, and copies the drivers to which they
// refer.
#pragma once

#include <string>

namespace sysclone {

void Process_BaseDev();
void Disk1_Drivers();   // CD-ROM drivers, if they fit on the first of two diskettes
void Process_ConfigA(); // file systems, mouse, display, country

// Adds a line to the new CONFIG.SYS if it sets the character table of the screen, the keyboard or the code
// page. Lines for the keyboard and the code page are ignored if the user has set these with the option NLS.
void TakeNationalLine(const std::string& line);

} // namespace sysclone

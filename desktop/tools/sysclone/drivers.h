// Takes lines from the running system's CONFIG.SYS for the new system, and copies the drivers to which they
// refer.
#pragma once

#include <string>

namespace sysclone {

void Process_BaseDev();
void Disk1_Drivers();   // CD-ROM drivers, if they fit on the first of two diskettes
void Process_ConfigA(); // file systems, mouse, display, country

// Adds a line to the new CONFIG.SYS if it sets the keyboard layout, the code page, or the character table of
// the screen. If the user has chosen keyboard and code page with the option NLS, ignores the lines for these
// two.
void TakeNationalLine(const std::string& line);

} // namespace sysclone

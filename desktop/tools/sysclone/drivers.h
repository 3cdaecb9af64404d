// Takes lines from the running system's CONFIG.SYS, and copies the drivers to which they refer.
#pragma once

#include <string>

namespace sysclone {

void Process_BaseDev();
void Disk1_Drivers();   // CD-ROM drivers, if they fit on the first of two diskettes
void Process_ConfigA(); // file systems, mouse, display, country

// Adds a line to the new CONFIG.SYS if it sets the keyboard layout, the code page, or the character table of
// the screen. With the option NLS, ignores the lines for keyboard and code page.
void TakeNationalLine(const std::string& line);

} // namespace sysclone

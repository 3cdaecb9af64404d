// The modules, tools and extras of a copy.
#pragma once

namespace sysclone {

void CopyModulesOfFirstDiskette(); // those that are needed before the second can be asked for
void VDM_Dir_Init();
void Copy_Files(); // may add lines to CONFIG.SYS

} // namespace sysclone

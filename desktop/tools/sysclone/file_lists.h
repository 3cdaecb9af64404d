// Copies the modules, tools and optional files of the new system.
#pragma once

namespace sysclone {

void CopyModulesOfFirstDiskette(); // modules that are needed before the second diskette is inserted
void VDM_Dir_Init();
void Copy_Files(); // may also add lines to CONFIG.SYS

} // namespace sysclone

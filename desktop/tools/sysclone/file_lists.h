// Copies the modules, tools and optional files of the new system.
#pragma once

#include <string>
#include <vector>

namespace sysclone {

// Returns the paths of the files that the list of additions names. Leaves out those that do not exist.
std::vector<std::string> ListedFiles();

void CopyModulesOfFirstDiskette(); // modules that are needed before the second diskette is inserted
void VDM_Dir_Init();
void Copy_Files(); // may also add lines to CONFIG.SYS

} // namespace sysclone

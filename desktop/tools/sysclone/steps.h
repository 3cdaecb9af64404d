// The steps of a run, in the order in which main takes them. Each ends the run if it fails.
#pragma once

namespace sysclone {

void SetUP();                 // setup.cpp: the checks, and all that comes before the target is touched
void Setup_Target();          // target.cpp
void Install_INI_Files();     // profiles.cpp
void System_Files();          // system_files.cpp: what a machine needs before it reads CONFIG.SYS
void CopyTablesAndShell();    // system_files.cpp
void WriteConfigAndDrivers(); // config.cpp, which ends with Copy_Files of file_lists.cpp
void RemoveTemporaryFolder(); // setup.cpp

} // namespace sysclone

// The steps of SYSCLONE, in order. If a step fails, the program ends.
#pragma once

namespace sysclone {

void SetUP();                 // setup.cpp: checks and preparations, which do not change the target
void Setup_Target();          // target.cpp
void Install_INI_Files();     // profiles.cpp
void System_Files();          // system_files.cpp: the files that are needed before CONFIG.SYS is read
void CopyTablesAndShell();    // system_files.cpp
void WriteConfigAndDrivers(); // config.cpp; also copies the files that file_lists.cpp lists
void RemoveTemporaryFolder(); // setup.cpp

} // namespace sysclone

// The steps of a SYSCLONE run, in order. A step that fails ends the run.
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

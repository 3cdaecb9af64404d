// The options of a SYSCLONE run, and what it has detected about the running system.
#pragma once

#include "desktop/tools/common/command_line.h"

#include <cstdint>
#include <string>

namespace sysclone {

inline constexpr unsigned SYSCLONE_Version = 0x0926;

struct Run {
    std::string invocation;

    // The kind of the new system. With PM_Install, it has a single command window, and with WPS_Install the
    // whole desktop. If both are false, it runs in text mode.
    bool PM_Install = false, WPS_Install = false;

    char Target_Drive = 'A', Target_Drive2 = 'B';
    bool Two_Disk = false;
    bool B_Install = false; // the second diskette has a drive of its own
    bool Format_FAT = false, Format_HPFS = false, Format_NONE = false;

    bool Alt_Source = false;
    bool One_Source = false; // all installation files are in one folder, not in one per diskette
    std::string Source_Path; // ends in a backslash

    bool Help = false, SYSED_Install = false, REXX_Install = false, VDM_Install = false;
    bool VGA_Video = false, LX = false, ABIOS = false, Trace = false, Quiet = false;
    bool ALT_NLS = false;
    std::string Country = "001", KBD = "US", CodePage = "850";
    std::string Swap_Path, ALT_TEMP_Dir, File_List, Trace_File; // initially empty

    // The release of the operating system that is running. MR211 is release 2.11, and SP211 is an older
    // release that a service pack has updated to 2.11. Two flags also stand for a group of releases: GA210 is
    // set for SP200, SP211 and MR211, too, and GA300 for GA400 and GA450.
    bool GA200 = false, SP200 = false, GA210 = false, SP211 = false, MR211 = false;
    bool GA300 = false, GA400 = false, GA450 = false;
    int Major_Version = 0, Minor_Version = 0;

    std::string BOOT_Drive;                          // such as "C:\"
    bool BOOT_FSType = false, Target_FSType = false; // true for HPFS
    bool HPFS_Active = false, HPFS386_Active = false;
    std::string LIB_Path;
    std::string Alt_Mouse_Driver; // a second driver that the mouse needs; usually empty

    // The folder in which SYSCLONE was started, the folder of the program file, and the folder for temporary
    // files. Each path ends with a backslash.
    std::string startFolder, SYCLDIR, TMP_Dir = "A:\\";

    bool Graphical() const { return PM_Install || WPS_Install; }
    bool ToDiskette() const { return Target_Drive == 'A'; }
    bool SwapsDiskettes() const { return Two_Disk && !B_Install; }
};
inline Run run;

inline std::string OnDrive(char drive, const std::string& path) { return drive + (':' + path); }
inline std::string OnBoot(const std::string& path) { return OnDrive(run.BOOT_Drive[0], path); }
inline std::string OnTarget(const std::string& path) { return OnDrive(run.Target_Drive, path); }
// Returns a path on the drive that gets most of the files: the second drive if there is one, otherwise the
// target drive.
inline std::string OnLast(const std::string& path) {
    return OnDrive(run.B_Install ? run.Target_Drive2 : run.Target_Drive, path);
}
inline uint32_t DriveNumber(char drive) { return uint32_t(drive - 'A' + 1); }

// Returns the path of a file from the installation diskette with the number `diskette`.
inline std::string InSource(int diskette, const std::string& name) {
    return run.Source_Path + (run.One_Source ? "" : "DISK_" + std::to_string(diskette) + '\\') + name;
}

void Parse_Args(const std::vector<desktools::Argument>& arguments);
void PrintUsage();

} // namespace sysclone

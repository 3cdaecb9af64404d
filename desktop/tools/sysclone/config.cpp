// Writes the CONFIG.SYS of the new system, and copies the files to which its fixed lines refer.
#include "desktop/tools/sysclone/config_file.h"
#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/drivers.h"
#include "desktop/tools/sysclone/file_lists.h"
#include "desktop/tools/sysclone/steps.h"
#include "desktop/tools/sysclone/target.h"

namespace sysclone {

namespace {

// The drivers that DOS programs need. BeginDosSupport copies the first driver for which the target drive has
// room, and removes it from this list. FinishDosSupport copies the others. If the system is written to two
// diskettes in one drive, the others go to the second diskette.
std::vector<std::string> MDOS_Drivers = {"VEMM.SYS", "VXMS.SYS", "VDPMI.SYS",
                                         "VDPX.SYS", "VVGA.SYS", "VCDROM.SYS"};

void Print(std::initializer_list<std::string> lines) {
    for (const std::string& line : lines) Config_Print(line);
}

void WriteGraphicalShell() {
    Print({"PROTSHELL=\\OS2\\PMSHELL.EXE", "SET USER_INI=\\OS2\\SYCLUSER.INI",
           "SET SYSTEM_INI=\\OS2\\SYCLSYS.INI", "SET OS2_SHELL=\\OS2\\CMD.EXE",
           "SET COMSPEC=\\OS2\\CMD.EXE"});
    const std::string bar = run.GA400 ? ",DOCKLINE" : run.GA300 ? ",LAUNCHPAD" : "";
    if (run.WPS_Install) Config_Print("SET AUTOSTART=PROGRAMS,TASKLIST,FOLDERS" + bar);
    Print({run.WPS_Install ? "SET RUNWORKPLACE=\\OS2\\PMSHELL.EXE" : "SET RUNWORKPLACE=\\OS2\\CMD.EXE", "",
           "DEVICE=\\OS2\\PMDD.SYS", "MEMMAN=SWAP,PROTECT",
           "SWAPPATH=" + (run.Swap_Path.empty() ? OnTarget("\\") : run.Swap_Path) + " 512"});
}

void WriteTextShell() {
    const std::string folder = run.B_Install ? OnLast("\\OS2\\") : "\\OS2\\", shell = folder + "CMD.EXE";
    Print({"PROTSHELL=" + (run.HPFS386_Active ? folder + "BOOTSH.EXE " + shell : "\\OS2\\SYCLSHL.EXE"),
           "SET OS2_SHELL=" + shell, "", "SET COMSPEC=" + shell, "", "MEMMAN=NOSWAP,PROTECT"});
}

// Copies the lines for screen, keyboard and code page from the CONFIG.SYS of the installation files to that
// of the new system. With the option NLS, copies only the line for the screen, because this option sets the
// keyboard and the code page.
void Process_ConfigI() {
    const std::string file = run.Alt_Source     ? InSource(1, "CONFIG.SYS")
                             : run.ToDiskette() ? run.TMP_Dir + "CONFIG.TMP"
                                                : "A:\\CONFIG.SYS";
    for (const std::string& line : ReadConfig(file, "REM ")) TakeNationalLine(line);
}

std::string SearchList(const std::string& folder) {
    return (run.B_Install ? OnTarget(folder) + ';' : "") + OnLast(folder) + ';' + OnLast(DIR_OS2_MDOS);
}

void Process_Config() {
    if (run.Graphical()) {
        WriteGraphicalShell();
    } else {
        WriteTextShell();
        Process_ConfigI();
    }
    Print({"LIBPATH=.;" + SearchList(DIR_OS2_DLL) + ';', "SET PATH=" + SearchList(DIR_OS2),
           "SET DPATH=" + SearchList(DIR_OS2), "", "SET PROMPT=[$p]", "BUFFERS=30", "IOPL=YES", "",
           "SET KEYS=ON", "DISKCACHE=D,LW"});
    if (run.Graphical() && run.Help) Print({"SET HELP=" + OnTarget("\\OS2\\HELP"), ""});
    if (!run.ALT_NLS) return;
    if (run.Graphical()) Config_Print("COUNTRY=" + run.Country + ",\\COUNTRY.SYS");
    Print({"CODEPAGE=" + run.CodePage, "DEVINFO=KBD," + run.KBD + ",\\OS2\\KEYBOARD.DCP"});
}

void BeginDosSupport() {
    const std::string folder = OnLast(DIR_OS2_MDOS);
    Print({"", "PROTECTONLY=NO", "FCBS=16,8", "RMSIZE=640", "DOS=LOW,NOUMB",
           "SHELL=" + folder + "\\COMMAND.COM " + folder});
    const auto first = std::ranges::find_if(MDOS_Drivers, [](const std::string& driver) {
        return CopyToTargetIfRoom(DIR_OS2_MDOS + '\\' + driver, DIR_OS2_MDOS);
    });
    if (first == MDOS_Drivers.end()) return;
    Config_Print("DEVICE=\\OS2\\MDOS\\" + *first);
    MDOS_Drivers.erase(first);
}

void FinishDosSupport() {
    for (const std::string& driver : MDOS_Drivers) {
        Copy_IT(DIR_OS2_MDOS + '\\' + driver, OnTarget(DIR_OS2_MDOS));
        Config_Print("DEVICE=\\OS2\\MDOS\\" + driver);
    }
    VDM_Dir_Init();
}

void CopyShellFiles() {
    Copy_IT("\\OS2\\CMD.EXE", OnLast(DIR_OS2), kCompress);
    Copy_IT("\\OS2\\TESTCFG.SYS", OnTarget(DIR_OS2));
    if (run.Graphical()) {
        Copy_IT("\\OS2\\INSTALL\\SYSLEVEL.OS2", OnTarget("\\OS2\\INSTALL"));
        for (const char* name : {"VIDEO.CFG", "EEDATA_EE"})
            if (const std::string file = FindDriver(name); IsFile(file)) Copy_IT(file, OnTarget(DIR_OS2));
    } else if (!run.HPFS386_Active) {
        Copy_IT(NeedAuxiliary("SYCLSHL.EXE"), OnTarget(DIR_OS2));
    }
}

} // namespace

void WriteConfigAndDrivers() {
    // If two diskettes share one drive, the first one is no longer in the drive when the last lines of its
    // CONFIG.SYS are written. So this file is first written to the temporary folder.
    const std::string file = run.SwapsDiskettes() ? run.TMP_Dir + "CONFIG.SYS" : OnTarget("\\CONFIG.SYS");
    CreateConfig(file);
    Process_Config();
    Process_BaseDev();
    if (run.SwapsDiskettes()) {
        CopyModulesOfFirstDiskette();
        Copy_IT(NeedAuxiliary("SYCLDD.SYS"), OnTarget(DIR_OS2));
        Disk1_Drivers();
    }
    if (run.VDM_Install) BeginDosSupport();
    if (run.SwapsDiskettes()) {
        Config_Print("DEVICE=\\OS2\\SYCLDD.SYS");
        Change_Disk(2, 'A', Diskette::Target);
    }
    Config_Print("DEVICE=\\OS2\\TESTCFG.SYS");
    if (run.VDM_Install) FinishDosSupport();
    Process_ConfigA();
    CopyShellFiles();
    Copy_Files();
    CloseConfig();
    if (run.SwapsDiskettes()) {
        Change_Disk(1, 'A', Diskette::Target);
        Copy_IT(file, OnTarget("\\"));
    }
}

} // namespace sysclone

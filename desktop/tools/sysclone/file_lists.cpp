/*
 * Decides which modules, tools and listed extra files the new system gets, and hands each name to
 * the copy functions. Copy_Files takes the modules first, then the user's list, the disk checker,
 * REXX and the remaining tools, so the order matters when the target runs short of room. The
 * options and release flags in `run` select the names and must be settled before. Source paths
 * without a drive letter refer to the current drive, which therefore has to be the boot drive.
 */
#include "desktop/tools/sysclone/file_lists.h"

#include "desktop/tools/sysclone/config_file.h"
#include "desktop/tools/sysclone/copying.h"
#include "platform/attributes/file_operations.h"

namespace sysclone {

namespace {

// Takes the first word, then drops it, until nothing is left. `names` is a copy, so the caller's
// list is not changed.
template <class Visit> void ForEach(std::string names, Visit visit) {
    for (; !names.empty(); names = After(names, " ")) visit(FirstWord(names));
}

void CopyModules(const char* names, Need need = kRequired) {
    ForEach(names, [&](const std::string& name) { Copy_DLL(name, need); });
}

// Builds the set in layers: a base for both graphical kinds, then additions for the whole desktop,
// help and SYSED. With GA200 set, DSPRES, QVXDEV32 and NWIAPI are not even asked for.
void CopyGraphicalModules() {
    CopyModules(
        "DISPLAY FKA IMP MONCALLS OS2SM PMCTLS PMDRAG PMGPI PMGRE PMMLE PMSDMRI PMSHAPI PMSHLTKT PMSPL "
        "PMVIOP PMWIN PMWP PMWPMRI SOM SPL1B");
    CopyModules("QVXGPMI VIDEOCFG VIDEOPMI MINXMRI MINXOBJ QVXVGA32 SOFTDRAW TRAYBAR FFST SOMU SOMTC SOMIR "
                "BDCALL32 BDWPCLS LIBUNI PMBIDI PMMRGRES UCONV PMMERGE SEAMLESS PMSHAPIM",
                kOptional);
    if (!run.GA200) CopyModules("DSPRES QVXDEV32", kOptional);
    if (run.WPS_Install) {
        CopyModules("WPCONFIG WPCONMRI WPPRINT WPPRTMRI");
        if (!run.GA200) Copy_DLL("NWIAPI");
        CopyModules("WINCFG WCFGMRI VCFGMRI", kOptional);
    }
    if (run.Help) CopyModules("HELPMGR HPMGRMRI", kOptional);
    if (run.SYSED_Install) Copy_DLL("EHXDLMRI", kOptional);
}

void Copy_DLLs() {
    CopyModules("DOSCALL1 ANSICALL BKSCALLS BMSCALLS BVSCALLS KBDCALLS MOUCALLS MSG NLS NPXEMLTR NAMPIPES "
                "OS2CHAR QUECALLS SESMGR VIOCALLS BVHWNDW BVHVGA");
    if (run.Graphical()) CopyGraphicalModules();
    if (!run.Graphical() && run.B_Install) Copy_DLL("BVHINIT");
    if (run.VDM_Install) CopyModules("PMVDMP PMVDMH");
}

// Expects the path in upper case, as Add_Files passes it, because the test looks for ".DLL" in
// capitals. A missing file is only noted in the trace log, so one bad entry does not end the run.
void AddListedFile(const std::string& file) {
    if (!IsFile(file))
        Write_Trace("**File %s not found or Accessable**\n", file.c_str());
    else if (Contains(NameOf(file), ".DLL"))
        Copy_If_Room(file, DIR_OS2_DLL);
    else
        Copy_If_Room(file, DIR_OS2, kPlain);
}

// The first character after the blanks decides: "=" names a file, "*" starts a remark, and other
// text goes to the new CONFIG.SYS. For example, "=c:\tools\my.dll" copies C:\TOOLS\MY.DLL to the
// folder for DLLs.
void Add_Files() {
    TextC("Installing Files from Alternate File List... Please Wait");
    std::vector<std::string> lines;
    if (const APIRET code = ReadLines(run.File_List, &lines))
        Fail(kRefused, "Error Opening Alternate file List", Get_Message(code));
    for (const std::string& raw : lines) {
        const std::string line = SkipBlanks(raw);
        if (line.starts_with('='))
            AddListedFile(Upper(line.substr(1)));
        else if (!line.empty() && !line.starts_with('*'))
            Config_Print(line);
    }
}

// Without a second drive, both folders are the same, and the second pass no longer finds `from`.
// An old `to` is deleted first because DosMove does not replace an existing file.
void RenameModule(const std::string& from, const std::string& to) {
    for (const std::string& folder : {OnTarget("\\OS2\\DLL\\"), OnLast("\\OS2\\DLL\\")}) {
        if (from == to || !IsFile(folder + from)) continue;
        DosDelete((folder + to).c_str());
        if (const APIRET code = DosMove((folder + from).c_str(), (folder + to).c_str()))
            CopyFailed(code, folder + from, folder + to);
    }
}

// Installs REXX completely or not at all. Only text mode needs the starter program, and only a
// graphical system gets the utilities.
void Add_REXX() {
    TextC("Installing REXX Support Files.. Please wait");
    const std::string starter = run.Graphical() ? "" : FindAuxiliary("SYCLREXX.EXE");
    if (!run.Graphical() && starter.empty())
        return TextC("Couldn't find SYCLREXX.EXE on DPATH or current directory");

    // If a newer REXX interpreter is also installed, the files of the classic one have other names.
    const bool setAside = IsFile("\\OS2\\DLL\\CREXX.DLL");
    const std::string interpreter = setAside ? "CREXX.DLL" : "REXX.DLL";
    const std::string utilities = setAside ? "CREXUTIL.DLL" : "REXXUTIL.DLL";
    std::vector<std::string> modules = {interpreter, "REXXAPI.DLL", "REXXINIT.DLL"};
    if (run.Graphical()) modules.push_back(utilities);

    // After the first failure, `whole` stays false and nothing more is copied. The cleanup below
    // then covers the whole list, including modules that were not reached.
    bool whole = run.Graphical() || CopyToTargetIfRoom(starter, DIR_OS2);
    for (const std::string& module : modules)
        whole = whole && Copy_If_Room("\\OS2\\DLL\\" + module, DIR_OS2_DLL);
    if (!whole) {
        for (const std::string& module : modules) Delete_IT("\\OS2\\DLL\\" + module);
        return Delete_IT("\\OS2\\SYCLREXX.EXE");
    }
    if (!run.Graphical()) Config_Print("RUN=\\OS2\\SYCLREXX.EXE");
    // Gives the copies their usual names, such as CREXX.DLL to REXX.DLL. If the names are already
    // equal, nothing happens. In text mode the utilities were not copied, so that call finds no
    // file.
    RenameModule(interpreter, "REXX.DLL");
    RenameModule(utilities, "REXXUTIL.DLL");
}

// The names are relative to \OS2 and may include a folder, which the target does not keep:
// SYSTEM\LVM.MSG goes to DIR_OS2, and DLL\LVM.DLL to DIR_OS2_DLL.
void CopyTools(const char* files) {
    ForEach(files, [](const std::string& file) {
        Copy_If_Room("\\OS2\\" + file, file.ends_with(".DLL") ? DIR_OS2_DLL : DIR_OS2);
    });
}

} // namespace

std::vector<std::string> ListedFiles() {
    std::vector<std::string> lines, files;
    // A list that cannot be read counts as empty here; Add_Files is the one that ends the run for
    // it.
    if (!run.File_List.empty()) ReadLines(run.File_List, &lines);
    for (const std::string& line : lines)
        if (SkipBlanks(line).starts_with('=')) files.push_back(Upper(SkipBlanks(line).substr(1)));
    std::erase_if(files, [](const std::string& file) { return !IsFile(file); });
    return files;
}

// Matches the basic list in Copy_DLLs, except that NPXEMLTR is left out and BVHINIT is added. A
// change to one list may be needed in the other.
void CopyModulesOfFirstDiskette() {
    CopyModules("DOSCALL1 ANSICALL BKSCALLS BMSCALLS BVSCALLS KBDCALLS MOUCALLS MSG NLS NAMPIPES OS2CHAR "
                "QUECALLS VIOCALLS BVHWNDW BVHVGA BVHINIT SESMGR");
}

void VDM_Dir_Init() {
    constexpr char MDOS_Files[] =
        "VBIOS.SYS VCMOS.SYS VDMA.SYS VDSK.SYS VESA.EXE VFLPY.SYS VKBD.SYS VLPT.SYS "
        "VNPX.SYS VPIC.SYS VTIMER.SYS DOSKRNL COMMAND.COM";
    ForEach(MDOS_Files,
            [](const std::string& name) { Copy_IT(DIR_OS2_MDOS + '\\' + name, OnLast(DIR_OS2_MDOS)); });
}

void Copy_Files() {
    Copy_DLLs();
    if (!run.File_List.empty()) Add_Files();
    // The HPFS parts follow only if CHKDSK.COM itself was copied.
    if (Copy_If_Room("\\OS2\\CHKDSK.COM", DIR_OS2) && run.HPFS_Active) {
        for (const char* module : {"UHPFS.DLL", "CHKDSK32.DLL"})
            Copy_If_Room(FindModule(module), DIR_OS2_DLL);
        CopyTools("CHKDSK32.EXE");
    }
    if (run.REXX_Install) Add_REXX();
    CopyTools("TEDIT.EXE");
    CopyTools(IsFile("\\OS2\\LVM.EXE") ? "LVM.EXE DLL\\LVM.DLL SYSTEM\\LVM.MSG SYSTEM\\LVMH.MSG"
                                       : "FDISK.COM");
    CopyTools("FORMAT.COM ATTRIB.EXE SYSTEM\\OSO001.MSG");
}

} // namespace sysclone

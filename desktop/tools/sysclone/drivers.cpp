/*
 * Builds the driver lines of the new CONFIG.SYS from that of the running system, and copies the
 * files they name. Process_BaseDev handles the BASEDEV lines, and Process_ConfigA offers a line to
 * one function after another until one takes it; the rest matter only for a graphical system,
 * through Process_Full_Install. Lines go out through Config_Print, so CreateConfig must have run.
 * Flags shared by the calls keep a driver that Disk1_Drivers has added from being added again by
 * Process_ConfigA.
 */
#include "desktop/tools/sysclone/drivers.h"

#include "desktop/tools/sysclone/config_file.h"
#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/target.h"

namespace sysclone {

namespace {

constexpr uint64_t kUsualDiskette = 1'457'664; // in bytes; too small for a mouse driver

// The two CD-ROM flags stay false if there was no room, so a driver that Disk1_Drivers could not
// place is tried again in Process_ConfigA.
bool HPFS_Added = false, OS2CDROM_Loaded = false, CDFS_Loaded = false, VIO_VGA_Done = false;

std::vector<std::string> RunningConfig() { return ReadConfig(OnBoot("\\CONFIG.SYS")); }

// FileOf and ArgumentsOf split a line such as DEVICE=C:\OS2\MOUSE.SYS SERIAL=COM1 into the path and the
// arguments after it.
std::string FileOf(const std::string& line) { return FirstWord(After(line, "=")); }
std::string ArgumentsOf(const std::string& line) {
    // The result begins with a blank, so it can be appended to a path: the example above gives "
    // SERIAL=COM1".
    const std::string rest = SkipBlanks(SkipBlanks(After(line, "=")).substr(FileOf(line).size()));
    return rest.empty() ? "" : ' ' + rest;
}

bool TakeDriver(const char* statement, const std::string& line) {
    // The copy comes first, so that no line is written for a driver that found no room.
    if (!CopyToTargetIfRoom(FileOf(line), DIR_OS2)) return false;
    Config_Print(statement + ("=\\OS2\\" + NameOf(FileOf(line))) + ArgumentsOf(line));
    return true;
}

void AddDevice(const std::string& file, const std::string& arguments = "") {
    Copy_IT(file, OnTarget(DIR_OS2));
    Config_Print("DEVICE=\\OS2\\" + NameOf(file) + arguments);
}

// TakeCdRom, TakeAdapter, TakeFileSystem and Mouse_Support each handle one kind of line in CONFIG.SYS. They
// return false if they have ignored `line`.

bool TakeCdRom(const std::string& line) {
    // A CD-ROM line counts as handled even if its driver was already loaded or had no room, which
    // keeps it from the other functions.
    if (line.starts_with("DEVICE") && Contains(line, "OS2CDROM"))
        OS2CDROM_Loaded = OS2CDROM_Loaded || TakeDriver("DEVICE", line);
    else if (Contains(line, "CDFS.IFS"))
        CDFS_Loaded = CDFS_Loaded || TakeDriver("IFS", line);
    else
        return false;
    return true;
}

bool TakeAdapter(const std::string& line) {
    const bool mga = !run.VGA_Video && Contains(line, "\\KMGA");
    const bool wanted = mga || (!run.VGA_Video && Contains(line, "\\ATI")) || Contains(line, "EXT5DD");
    if (!wanted || !line.starts_with("DEVICE")) return false;
    if (TakeDriver("DEVICE", line) && mga) Config_Print("SET MGA=\\OS2");
    return true;
}

std::string FileSystemFolder() { return run.B_Install ? OnLast("\\OS2\\") : "\\OS2\\"; }

void AddHpfs(const std::string& file) {
    Copy_IT(file, OnLast(DIR_OS2));
    std::string checked;
    // With C as boot drive and D as target, both file system types set and no 2DISK, this gives
    // /AUTOCHECK:CD.
    if (run.BOOT_FSType) checked += run.BOOT_Drive[0];
    if (run.Target_FSType && !run.Two_Disk) checked += run.Target_Drive;
    Config_Print("IFS=" + FileSystemFolder() + "HPFS.IFS /CACHE:64" +
                 (checked.empty() ? "" : " /AUTOCHECK:" + checked));
}

void AddHpfs386() {
    const std::string folder = "\\QVX386FS\\", old = OnBoot(folder + "HPFS200.386");
    MakeFolder(OnTarget("\\QVX386FS"));
    for (const char* name : {"HPFS386.IFS", "HFS.MSG"}) Copy_IT(folder + name, OnLast(DIR_OS2));
    // WriteTextShell starts BOOTSH.EXE from this same folder if HPFS386_Active is set, so the two
    // places must agree.
    if (!run.Graphical()) Copy_IT(folder + "BOOTSH.EXE", OnLast(DIR_OS2));
    std::string line = "IFS=" + FileSystemFolder() + "HPFS386.IFS";
    if (IsFile(old)) {
        Write_Trace("HPFS200 = \"%s\"\n", old.c_str());
        Copy_IT(old, OnLast(DIR_OS2));
        line += ' ' + FileSystemFolder() + "HPFS200.386";
    } else {
        Copy_IT(folder + "HPFS386.INI", OnTarget(folder));
    }
    Config_Print(line);
}

bool TakeFileSystem(const std::string& line) {
    // The first HPFS or HPFS386 line wins; later IFS lines are left to the other functions.
    if (HPFS_Added || !line.starts_with("IFS=")) return false;
    if (Contains(line, "HPFS.IFS"))
        AddHpfs(FileOf(line));
    else if (Contains(line, "HPFS386.IFS"))
        AddHpfs386();
    else
        return false;
    return run.HPFS_Active = HPFS_Added = true;
}

// The first two drivers come from \OS2 of the running system, whatever path the line gives. An
// empty alternative name is excluded, because it would match any DEVICE line.
bool Mouse_Support(const std::string& line) {
    if (Contains(line, "POINTDD"))
        AddDevice("\\OS2\\POINTDD.SYS");
    else if (Contains(line, "\\MOUSE.SYS"))
        AddDevice("\\OS2\\MOUSE.SYS", ArgumentsOf(line));
    else if (!run.Alt_Mouse_Driver.empty() && line.starts_with("DEVICE") &&
             Contains(line, run.Alt_Mouse_Driver))
        AddDevice(FileOf(line), ArgumentsOf(line));
    else
        return false;
    return true;
}

void CopySupportFiles(const char* adapter, const std::string& folder, const char* pattern) {
    TextC(Format("Copying %s Support files from %s", adapter, NameOf(folder).c_str()));
    for (const std::string& name : platform::FindFiles(OnBoot(folder + '\\' + pattern))) {
        MakeFolder(OnTarget(folder));
        Copy_If_Room(folder + '\\' + name, folder, kPlain);
        Write_Trace("%s Support File = %s\n", adapter, name.c_str());
    }
}

void Process_VIO(const std::string& line) {
    if (Contains(line, "BVHXGA")) {
        AddDevice("\\OS2\\XGARING0.SYS");
        CopySupportFiles("XGA", "\\XGA$DMQS", "*.DGS");
    }
    if (Contains(line, "BVHSVGA")) {
        Copy_DLL("S3PMI", kOptional);
        Copy_If_Room("\\OS2\\SVGADATA.PMI", DIR_OS2, kPlain);
    }
    if (Contains(line, "BVHZJA")) {
        AddDevice("\\OS2\\IAOS2RFS.SYS");
        for (const char* module : {"IARFS", "ZJADEV32", "ZJAVGA32"}) Copy_DLL(module);
        CopySupportFiles("ZJA", "\\OS2\\QVXZJA", "DISPFILE.*");
    }
    Config_Print(line);
    // DEVICE(BVHVGA,BVHXGA) copies BVHVGA.DLL and then BVHXGA.DLL; a module that is not found is
    // skipped.
    for (std::string list = UpTo(After(line, "DEVICE("), ")"); !list.empty(); list = After(list, ","))
        Copy_DLL(FirstWord(UpTo(list, ",")), kOptional);
}

void Process_Full_Install(const std::string& line) {
    TakeNationalLine(line);
    if (!run.ALT_NLS && line.starts_with("COUNTRY="))
        Config_Print("COUNTRY=" + UpTo(After(line, "="), ",") + ",\\COUNTRY.SYS");
    if (line.starts_with("SET VIDEO_DEVICES"))
        Config_Print(run.VGA_Video ? "SET VIDEO_DEVICES=VIO_VGA" : line);
    // With VGA, the first SET VIO_ line is replaced and the flag stops the later ones. Otherwise
    // the flag stays false and each such line is processed.
    if (line.starts_with("SET VIO_") && !VIO_VGA_Done) {
        VIO_VGA_Done = run.VGA_Video;
        Process_VIO(run.VGA_Video ? "SET VIO_VGA=DEVICE(BVHVGA)" : line);
    }
}

} // namespace

void TakeNationalLine(const std::string& line) {
    // DEVINFO=SCR,VGA,C:\OS2\VIOTBL.DCP gives VGA.
    const std::string device = UpTo(After(line, ","), ",");
    if (line.starts_with("DEVINFO=SCR"))
        Config_Print("DEVINFO=SCR," + device +
                     (run.ToDiskette() ? ",\\OS2\\VTBL850.DCP" : ",\\OS2\\VIOTBL.DCP"));
    // Process_Config writes the keyboard and the code page itself if NLS was given.
    if (run.ALT_NLS) return;
    if (line.starts_with("DEVINFO=KBD")) Config_Print("DEVINFO=KBD," + device + ",\\OS2\\KEYBOARD.DCP");
    if (line.starts_with("CODEPAGE=")) Config_Print("CODEPAGE=" + FileOf(line));
}

void Process_BaseDev() {
    // One of the two QVX names is dropped in either case: ABIOS keeps QVX2FLPY, and its absence
    // keeps QVX1FLPY.
    const char* const unwanted[] = {"TIMER0", "XDFLOPPY", "PRINT", run.ABIOS ? "QVX1FLPY" : "QVX2FLPY"};
    for (const std::string& line : RunningConfig()) {
        if (!line.starts_with("BASEDEV=") ||
            std::ranges::any_of(unwanted, [&](const char* name) { return Contains(line, name); }))
            continue;
        Copy_IT(FindDriver(FileOf(line)), OnTarget(DIR_OS2));
        Config_Print(line);
    }
}

void Disk1_Drivers() {
    for (const std::string& line : RunningConfig()) TakeCdRom(line);
}

void Process_ConfigA() {
    // Mouse support is left out only for a single diskette, if the disk in A has at most 1,457,664
    // bytes.
    const bool withMouse = !run.ToDiskette() || run.Two_Disk || Disk_Space_Total('A') > kUsualDiskette;
    for (const std::string& line : RunningConfig()) {
        if (TakeFileSystem(line) || TakeAdapter(line) || TakeCdRom(line)) continue;
        if (withMouse && Mouse_Support(line)) continue;
        if (run.Graphical()) Process_Full_Install(line);
    }
}

} // namespace sysclone

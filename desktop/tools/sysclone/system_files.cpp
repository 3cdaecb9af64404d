// Writes the boot record, and copies the loader, the kernel, and drivers and tables that need no line in
// CONFIG.SYS.
#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/steps.h"
#include "desktop/tools/sysclone/target.h"
#include "desktop/tools/sysclone/text_file.h"
#include "platform/control/files/whole_file.h"

namespace sysclone {

namespace {

// Puts on the target what a system needs before it reads CONFIG.SYS, and later the tables, the
// country file and the graphical shell. System_Files writes the boot record first, then copies the
// loader, the kernel and the base drivers. CopyTablesAndShell adds the rest in a later step. Both
// take their choices from the shared `run`: whether the target is a diskette, whether a source
// folder was given, and whether the copy is graphical.
void WriteBootRecord() {
    if (!run.ToDiskette() && !run.Alt_Source) Change_Disk(0, 'A', Diskette::Install);
    TextC("Installing System Boot Record... Please Wait");
    // With a source folder, the program comes from there. For a diskette it comes from the
    // temporary folder, and otherwise from the diskette requested above.
    const std::string program = run.Alt_Source     ? InSource(0, "SYSINSTX.COM")
                                : run.ToDiskette() ? run.TMP_Dir + "SYSINSTX.COM"
                                                   : "A:\\SYSINSTX.COM";
    Run_IT(program, OnTarget(" ") + OnBoot(""));
}

// Writes `text` over a file's contents, from four bytes before `mark`. Does nothing unless `mark` is in the
// first quarter of the file.
void Overwrite(std::string* bytes, std::string_view mark, std::string_view text) {
    // In a file of 250 bytes with the mark at 30, the text starts at 26. A mark that is not found
    // gives npos, which fails the test against a quarter of the size. The last test keeps the
    // file's length unchanged.
    const size_t at = bytes->find(mark);
    if (at >= 4 && at < bytes->size() / 4 && at - 4 + text.size() <= bytes->size())
        bytes->replace(at - 4, text.size(), text);
}

// Copies the messages of the system loader. If two diskettes share one drive, the loader asks the user for
// the second one, so its name is written into the message.
void CopyLoaderMessages() {
    const std::string source = OnBoot("\\OS2LDR.MSG"), target = OnTarget("\\OS2LDR.MSG");
    if (!run.SwapsDiskettes()) return Copy_IT(source, target);
    std::string bytes;
    int error = platform::ReadWholeFile(source, 1 << 20, &bytes);
    // The cut leaves 18 characters of text and three of the four digits. After a failed read
    // `bytes` is empty, so both calls do nothing and the error is reported below.
    Overwrite(&bytes, "Installation", Format("SYSCLONE Version  %04X", SYSCLONE_Version).substr(0, 21));
    Overwrite(&bytes, "OS/2 Disk", "SYSCLONE Boot DISK 2");
    if (!error) error = platform::ReplaceWholeFile(target, bytes);
    if (error) CopyFailed(platform::ReturnCodeOf(error), source, target);
}

// Writes the list of patch files anew instead of copying it, and copies each file it names to
// \\OS2. Names lose leading blanks and become upper case, and empty lines are dropped: "
// patch.bio" is listed as "PATCH.BIO".
void Build_ABIOS() {
    const std::string target = OnTarget("\\OS2\\ABIOS.SYS"), source = FindDriver("ABIOS.SYS");
    TextFile list;
    std::vector<std::string> lines;
    if (const APIRET code = list.Create(target))
        Fail(kRefused, "Error Opening Target ABIOS.SYS File", Get_Message(code));
    if (!IsFile(source)) Error_Msg("Couldn't find ABIOS.SYS on BOOT Drive");
    if (const APIRET code = ReadLines(source, &lines))
        Fail(kRefused, "Error Opening Source ABIOS.SYS File", Get_Message(code));
    Write_Trace("Target ABIOS File \"%s\" Created\nSource ABIOS File \"%s\" Opened\n", target.c_str(),
                source.c_str());
    TextC("Copying ABIOS Patch Files");
    for (const std::string& line : lines) {
        const std::string name = SkipBlanks(Upper(line));
        if (name.empty()) continue;
        Copy_IT(FindDriver(name), OnTarget(DIR_OS2));
        if (const APIRET code = list.Write(name + '\n')) CopyFailed(code, source, target);
        Write_Trace("Patch File = %s\n", name.c_str());
    }
}

void CopyBaseDrivers() {
    // With ABIOS the set 02 is taken, so CLOCK02.SYS is copied in place of CLOCK01.SYS.
    const std::string ending = run.ABIOS ? "02.SYS" : "01.SYS";
    Copy_IT("\\OS2\\CLOCK" + ending, OnTarget(DIR_OS2), kCompress);
    Copy_If_Room("\\OS2\\KBD" + ending, DIR_OS2);
    Copy_IT("\\OS2\\SCREEN" + ending, OnTarget(DIR_OS2), kCompress);
    for (const std::string name : {"KBDBASE.SYS", "RESOURCE.SYS", "PNP.SYS", "ISAPNP.SNP", "PREVIOUS.DAT"})
        Copy_If_Room("\\OS2\\BOOT\\" + name, DIR_OS2, name.ends_with(".SYS") ? kCompress : kPlain);
}

// A hard disk gets the tables of the running system. A diskette gets those of the installation
// files, which are on diskette 2 for GA400 and on diskette 1 otherwise, or were put in the
// temporary folder.
void CopyKeyboardAndScreenTables() {
    for (const std::string name : {"KEYBOARD.DCP", run.ToDiskette() ? "VTBL850.DCP" : "VIOTBL.DCP"})
        Copy_IT(!run.ToDiskette() ? "\\OS2\\" + name
                : run.Alt_Source  ? InSource(run.GA400 ? 2 : 1, name)
                                  : run.TMP_Dir + name,
                OnTarget(DIR_OS2));
}

} // namespace

void System_Files() {
    WriteBootRecord();
    TextC("Installing System Files... Please Wait");
    CopyLoaderMessages();
    Copy_IT("\\OS2LDR", OnTarget("\\"));
    if (run.ABIOS) Build_ABIOS();
    TextC("Installing OS/2 Files... Please Wait");
    Copy_IT("\\OS2KRNL", OnTarget("\\"), kCompress);
    if (!run.ToDiskette() || run.GA200 || run.GA210) Copy_If_Room("\\OS2LOGO", "\\", kPlain);
    CopyBaseDrivers();
    // A text copy to a hard disk without a source folder goes on with diskette 1. WriteBootRecord
    // needed diskette 0, so this request must come after it.
    if (!run.ToDiskette() && !run.Graphical() && !run.Alt_Source) Change_Disk(1, 'A', Diskette::Install);
}

void CopyTablesAndShell() {
    if (run.Graphical() && run.Help) {
        MakeFolder(OnTarget("\\OS2\\HELP"));
        Copy_IT("\\OS2\\HELP\\HMHELP.HLP", OnTarget("\\OS2\\HELP"));
    }
    if (run.Graphical() && run.SYSED_Install) Copy_IT("\\OS2\\E.EXE", OnTarget(DIR_OS2), kCompress);
    CopyKeyboardAndScreenTables();
    // The file goes to the top folder, which is where the COUNTRY line of the new CONFIG.SYS
    // refers to it.
    Copy_IT("\\OS2\\SYSTEM\\COUNTRY.SYS", OnTarget("\\"), kCompress);
    if (!run.Graphical()) return;
    Copy_IT("\\OS2\\PMSHELL.EXE", OnTarget(DIR_OS2), kCompress);
    Copy_IT("\\OS2\\PMDD.SYS", OnTarget(DIR_OS2));
}

} // namespace sysclone

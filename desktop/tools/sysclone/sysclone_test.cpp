// Tests the program SYSCLONE on a machine with the files of a system on its boot drive.
#include "platform/control/files/drives.h"
#include "platform/profile/profile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/wait.h>
#include <utility>

namespace {

namespace fs = std::filesystem;
using Texts = std::vector<std::string>;

// Runs the built SYSCLONE as a child process against folders that stand for drives, then checks
// its exit code, its output and the files it leaves. SetUp builds a new temporary tree for each
// test, with the boot drive in c, the installation diskettes in set and a hard disk in d. Run
// feeds key strokes through a pipe and swaps diskettes by renaming folders when the program asks
// for them. It ejects the last diskette at its end, so tests then find each medium under its own
// name. Follow reads the new CONFIG.SYS as a booting system would and checks the files behind it.
constexpr int kHardDisk = 20'000'000, kDiskette = 1'457'664;

// Each pair is a folder on the boot drive and its files. SetUp writes each file's own name as its
// contents, so a test can tell which file a copy came from. PRINT01.SYS and CDFS.IFS are named in
// kConfig but not here, because their lines must drop out of the new CONFIG.SYS.
const std::pair<const char*, const char*> kSystem[] = {
    {"", "OS2LDR OS2KRNL OS2LOGO"},
    {"OS2",
     "CMD.EXE PMSHELL.EXE E.EXE KEYBOARD.DCP VIOTBL.DCP CHKDSK.COM TEDIT.EXE FDISK.COM HPFS.IFS ATI0.SYS"},
    {"OS2/BOOT",
     "CLOCK01.SYS CLOCK02.SYS SCREEN01.SYS SCREEN02.SYS KBD01.SYS PMDD.SYS TESTCFG.SYS QVX1FLPY.ADD "
     "QVX2FLPY.ADD OS2DASD.DMD OS2CDROM.DMD POINTDD.SYS MOUSE.SYS PCLOGIC.SYS PATCH.BIO"},
    {"OS2/SYSTEM", "COUNTRY.SYS"},
    {"OS2/HELP", "HMHELP.HLP"},
    {"OS2/INSTALL", "SYSLEVEL.OS2"},
    {"OS2/MDOS",
     "VEMM.SYS VXMS.SYS VDPMI.SYS VDPX.SYS VVGA.SYS VCDROM.SYS VBIOS.SYS VCMOS.SYS VDMA.SYS VDSK.SYS "
     "VESA.EXE VFLPY.SYS VKBD.SYS VLPT.SYS VNPX.SYS VPIC.SYS VTIMER.SYS DOSKRNL COMMAND.COM"},
    {"MORE", "BVHSVGA.DLL WIDE32.DLL"},
};
// Names without the ending .DLL. The literals are joined, so each one but the last needs its final
// blank, or two names would merge into one.
constexpr char kModules[] =
    "DOSCALL1 ANSICALL BKSCALLS BMSCALLS BVSCALLS KBDCALLS MOUCALLS MSG NLS NPXEMLTR NAMPIPES OS2CHAR "
    "QUECALLS "
    "SESMGR VIOCALLS BVHWNDW BVHVGA BVHINIT DISPLAY FKA IMP MONCALLS OS2SM PMCTLS PMDRAG PMGPI PMGRE PMMLE "
    "PMSDMRI PMSHAPI PMSHLTKT PMSPL PMVIOP PMWIN PMWP PMWPMRI SOM SPL1B WPCONFIG WPCONMRI WPPRINT WPPRTMRI "
    "NWIAPI PMVDMP PMVDMH QVXVGA32 CREXX CREXUTIL REXXAPI REXXINIT";
// Mixes cases that the translation must handle: lower case, a repeated IFS line, leading blanks,
// drive letters, and drivers that do not exist.
constexpr char kConfig[] = R"(ifs=c:\os2\hpfs.ifs /cache:2048 /autocheck:c
IFS=C:\OS2\HPFS.IFS
LIBPATH=.;C:\MORE;
SET PATH=C:\OS2;C:\ATITOOLS
REMDEVICE=C:\OS2\BOOT\POINTDD.SYS
BASEDEV=QVX1FLPY.ADD
BASEDEV=QVX2FLPY.ADD
BASEDEV=PRINT01.SYS
  BASEDEV=OS2DASD.DMD /v
DEVICE=C:\OS2\BOOT\OS2CDROM.DMD /Q
IFS=C:\OS2\BOOT\CDFS.IFS /Q
DEVICE=C:\OS2\ATI0.SYS
DEVICE=C:\OS2\BOOT\POINTDD.SYS
DEVICE=C:\OS2\BOOT\PCLOGIC.SYS SERIAL=COM1
DEVICE=C:\OS2\BOOT\MOUSE.SYS TYPE=PCLOGIC$
COUNTRY=049,C:\OS2\SYSTEM\COUNTRY.SYS
CODEPAGE=850,437
DEVINFO=KBD,GR,C:\OS2\KEYBOARD.DCP
DEVINFO=SCR,VGA,C:\OS2\BOOT\VIOTBL.DCP
SET VIDEO_DEVICES=VIO_SVGA
SET VIO_SVGA=DEVICE(BVHVGA,BVHSVGA)
)";

// Turns each separator into a line end and then reads line by line. Empty pieces are dropped, so
// "\r\n" counts as one break. A line end splits the text whatever the separators are.
Texts Words(std::string text, std::string_view separators = " ") {
    std::ranges::replace_if(
        text, [&](char c) { return separators.find(c) != separators.npos; }, '\n');
    Texts words;
    std::istringstream stream(text);
    for (std::string word; std::getline(stream, word);)
        if (!word.empty()) words.push_back(word);
    return words;
}

class Sysclone : public testing::Test {
protected:
    void SetUp() override {
        std::string name = fs::temp_directory_path() / "syscloneXXXXXX";
        // mkdtemp writes the final name into the buffer it gets, so the string must be one that
        // can change.
        top = mkdtemp(name.data());
        for (const auto& [folder, files] : kSystem)
            for (const std::string& file : Words(files)) Put(fs::path("c") / folder / file, file);
        for (const std::string& module : Words(kModules)) Put("c/OS2/DLL/" + module + ".DLL", module);
        Put("c/CONFIG.SYS", kConfig);
        // CopyLoaderMessages looks for "Installation" (at byte 4) and "OS/2 Disk" (at byte 30).
        // The 200 dots bring the file to 250 bytes, because a mark counts only in the first
        // quarter, here before byte 62.
        Put("c/OS2LDR.MSG", "OS/2Installation..........Put OS/2 Disk 1 in......" + std::string(200, '.'));
        // Folder a exists only while Insert has a diskette in the drive.
        Put("c/MACHINE.CFG", "drive A ../a\nA removable\ndrive D ../d\n");
        for (const char* number : {"0", "1", "2"})
            Medium("set/DISK_" + std::string(number), kDiskette, "DISK " + std::string(number));
        fs::copy(PROGRAMS "/sysinstx", top / "set/DISK_0/SYSINSTX.COM");
        // US and EGA differ from GR and VGA in kConfig, so a test can see which CONFIG.SYS a
        // setting was taken from.
        Put("set/DISK_1/CONFIG.SYS",
            "codepage=850\r\ndevinfo=kbd,us,keyboard.dcp\r\ndevinfo=scr,ega,vtbl850.dcp\r\n");
        for (const char* table : {"KEYBOARD.DCP", "VTBL850.DCP"}) Put(fs::path("set/DISK_2") / table, table);
        Medium("d", kHardDisk);
        // A child may end before it has read its input. Without this, the next write to the pipe
        // would kill the test program instead of just failing.
        std::signal(SIGPIPE, SIG_IGN);
    }
    void TearDown() override { fs::remove_all(top); }

    // Replaces the file's contents unless `mode` is std::ios::app. Missing folders are created.
    void Put(const fs::path& file, const std::string& text, std::ios::openmode mode = {}) {
        fs::create_directories((top / file).parent_path());
        std::ofstream(top / file, std::ios::out | mode) << text;
    }
    // Gives an empty string for a file that does not exist, so an empty result does not prove that
    // the file is there.
    std::string Get(const fs::path& file) {
        std::ostringstream text;
        text << std::ifstream(top / file).rdbuf();
        return text.str();
    }
    // Makes the medium anew, and deletes what the folder held. `more` comes after the usual lines,
    // so that "size 9000\n" can take the place of the size above it. It must end with a line end,
    // or the line that Mark adds would be joined to it.
    void Medium(const std::string& folder, int size, const std::string& label = "", const char* more = "") {
        fs::remove_all(top / folder);
        Put(folder + "/.volume",
            "size " + std::to_string(size) + "\nsystem FAT\nlabel " + label + "\n" + more);
        Mark(folder);
    }
    // Ties the mark to this very folder by its inode number. A rename keeps the number, so a
    // diskette stays valid in and out of the drive, while a .volume file copied to another folder
    // names the wrong one.
    void Mark(const fs::path& folder) {
        struct stat status = {};
        stat((top / folder).c_str(), &status);
        Put(folder / ".volume", "erasable " + std::to_string(status.st_ino) + "\n", std::ios::app);
    }
    bool Has(const fs::path& file) { return fs::exists(top / file); }

    // Puts the present diskette back under its own name before the next becomes folder a. An empty
    // name only ejects. While a medium is inserted, its own path does not exist.
    void Insert(const std::string& medium) {
        if (!inserted.empty()) fs::rename(top / "a", top / inserted);
        if (!(inserted = medium).empty()) fs::rename(top / medium, top / "a");
    }

    // Runs SYSCLONE, and returns its exit code. Each time it asks for a diskette, it gets the next one of
    // `media`.
    int Run(const std::string& arguments, Texts media = {}, const std::string& keys = "",
            const std::string& program = PROGRAM) {
        // Arguments are split at blanks, so no single argument can contain one.
        Texts words = Words(program + " " + arguments);
        // The pointers refer to the strings in `words`, which must not change before execv.
        std::vector<char*> pointers;
        for (std::string& word : words) pointers.push_back(word.data());
        pointers.push_back(nullptr);
        int input[2], output[2], status = 0;
        // The copies that dup2 makes stay open in the new program, but the original ends close.
        // Otherwise the child would hold the writing end of its own input and never see that input
        // end.
        EXPECT_EQ(pipe2(input, O_CLOEXEC) | pipe2(output, O_CLOEXEC), 0);
        const pid_t child = fork();
        if (child == 0) {
            dup2(input[0], STDIN_FILENO), dup2(output[1], STDOUT_FILENO);
            // Set after the fork, so the environment of the test program does not change.
            setenv("VELLIXA_DATA", (top / "c").c_str(), 1);
            // Relative names in the arguments, such as SOURCE=set, start at `top`. _exit leaves
            // without flushing or cleaning up what the child inherited from the test program.
            _exit(chdir(top.c_str()) ? 127 : execv(pointers[0], pointers.data()));
        }
        // The parent must give up its copy of the output's writing end, or read would never report
        // the end.
        close(input[0]), close(output[1]);
        dprintf(input[1], "%s", keys.c_str());
        said.clear();
        size_t next = 0;
        for (char c;;) {
            // When no diskettes are left, the input is closed, so a further question meets the end
            // of input instead of waiting forever. exchange stores -1, so this happens once.
            if (next == media.size() && input[1] >= 0) close(std::exchange(input[1], -1));
            if (read(output[0], &c, 1) != 1) break;
            // Reading one character at a time shows the prompt as soon as it is complete. The
            // diskette is changed before the key is sent, because the program may look at the
            // drive right after the key.
            if ((said += c).ends_with("any key to Continue") && next < media.size())
                Insert(media[next++]), dprintf(input[1], " ");
        }
        close(input[1]), close(output[0]);
        // Waiting comes after the output is read to its end. The other way round, a child with a
        // full pipe and a waiting parent would block each other.
        waitpid(child, &status, 0);
        Insert("");
        // -1 stands for a child that was ended by a signal.
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    // Checks that the files exist to which the new CONFIG.SYS refers, and returns its lines. `first` and
    // `second` are the folders of the drives or diskettes with these files.
    Texts Follow(const std::string& first, const std::string& second = "") {
        const Texts lines = Words(Get(first + "/CONFIG.SYS"), "\r\n");
        // The medium on which the current line's files are expected. It changes to `second` after
        // the line that loads SYCLDD.SYS.
        std::string own = first;
        for (const std::string& line : lines) {
            const bool swaps = std::ranges::count(lines, "DEVICE=\\OS2\\SYCLDD.SYS") > 0;
            // Drivers and file systems are loaded while CONFIG.SYS is read, so their files must be
            // on the medium that is in the drive then. Other lines may refer to the second
            // diskette if two share a drive.
            const bool needsItNow = line.starts_with("DEV") || line.starts_with("IFS") || !swaps;
            // "COUNTRY=049,\\COUNTRY.SYS" gives "049" and "\\COUNTRY.SYS". Only words with a
            // backslash are checked as files below.
            Texts files = Words(line.substr(line.find('=') + 1), " ,;()");
            // A BASEDEV line has a bare name, so its folder is added and its options are dropped:
            // "OS2DASD.DMD /V" becomes "\\OS2\\OS2DASD.DMD".
            if (line.starts_with("BASEDEV")) files = {"\\OS2\\" + files[0]};
            // "DEVICE(BVHVGA,BVHSVGA)" gives three words. The first is DEVICE itself, so the loop
            // starts at 1 and turns the others into paths such as "\\OS2\\DLL\\BVHVGA.DLL".
            if (line.starts_with("SET VIO_"))
                for (size_t i = 1; i < files.size(); i++) files[i] = "\\OS2\\DLL\\" + files[i] + ".DLL";
            for (std::string file : files) {
                if (file.find('\\') == file.npos || file.ends_with("MDOS")) continue;
                std::ranges::replace(file, '\\', '/');
                // C is the drive of the running system, and a copy that still refers to it would
                // not stand alone.
                EXPECT_FALSE(file.starts_with("C:")) << line;
                const std::string& drive =
                    file.starts_with("B:") || !(needsItNow || line.starts_with("BASEDEV")) ? second : own;
                // The path from its first slash on is put behind the folder: "B:/OS2/CMD.EXE" is
                // looked up as "b/OS2/CMD.EXE".
                EXPECT_TRUE(Has(drive + file.substr(file.find('/')))) << line << " on " << drive;
            }
            if (line == "DEVICE=\\OS2\\SYCLDD.SYS") own = second;
        }
        // These must be on the first medium even in a set of two. A copy for a machine with ABIOS
        // gets CLOCK02.SYS instead, so Follow does not suit it.
        for (const char* file :
             {"OS2BOOT", "OS2LDR", "OS2LDR.MSG", "OS2KRNL", "COUNTRY.SYS", "OS2/CLOCK01.SYS"})
            EXPECT_TRUE(Has(fs::path(first) / file)) << file;
        return lines;
    }

    // Lines in `once` must match in full, with the same case, exactly one time. Entries in `never`
    // are parts that no line may contain.
    static void ExpectLines(const Texts& lines, const Texts& once, const Texts& never = {}) {
        for (const std::string& line : once) EXPECT_EQ(std::ranges::count(lines, line), 1) << line;
        for (const std::string& part : never)
            for (const std::string& line : lines) EXPECT_EQ(line.find(part), line.npos) << line;
    }

    HINI Open(const char* file) { return PrfOpenProfile(platform::DrivePath((top / file).string()).c_str()); }
    // Returns "none" if the key is not there. The buffer has room for the value of 200 characters
    // that one test stores.
    std::string Setting(const char* file, const char* application, const char* key) {
        char text[300];
        const HINI profile = Open(file);
        PrfQueryProfileString(profile, application, key, "none", text, sizeof text);
        PrfCloseProfile(profile);
        return text;
    }

    // The temporary folder of this test. The paths given to the helpers are relative to it.
    fs::path top;
    // `inserted` is the own name of the medium that is now folder a, or empty. `said` holds the
    // output of the latest Run only.
    std::string inserted, said;
};

TEST_F(Sysclone, ATextCopyOnAHardDiskTranslatesTheRunningSystem) {
    // The list has a remark, a file found in C:\\MORE, a file that does not exist, and a line for
    // CONFIG.SYS. The file that does not exist is only logged, and the run still succeeds.
    Put("list", "* remark\n=C:\\MORE\\wide32.dll\n=C:\\NONE\n  set Mine=1\n");
    ASSERT_EQ(Run("target=d: rexx vdm file=list trace=./", {"set/DISK_2"}), 3)
        << "a wrong diskette is not taken";
    Medium("d", kHardDisk);
    ASSERT_EQ(Run("target=d: rexx vdm file=list trace=./", {"set/DISK_0", "set/DISK_1"}), 0) << said;
    const Texts lines = Follow("d");
    // Paths lose their drive and the folder BOOT, and the two HPFS lines become one with a smaller
    // cache. KBD and SCR follow the CONFIG.SYS of diskette 1, not the running system.
    ExpectLines(lines,
                {"IFS=\\OS2\\HPFS.IFS /CACHE:64 /AUTOCHECK:C", "BASEDEV=QVX1FLPY.ADD",
                 "BASEDEV=OS2DASD.DMD /V", "DEVICE=\\OS2\\OS2CDROM.DMD /Q", "DEVICE=\\OS2\\ATI0.SYS",
                 "DEVICE=\\OS2\\POINTDD.SYS", "DEVICE=\\OS2\\PCLOGIC.SYS SERIAL=COM1",
                 "DEVICE=\\OS2\\MOUSE.SYS TYPE=PCLOGIC$", "DEVINFO=KBD,US,\\OS2\\KEYBOARD.DCP",
                 "DEVINFO=SCR,EGA,\\OS2\\VIOTBL.DCP", "DEVICE=\\OS2\\MDOS\\VEMM.SYS", "set Mine=1"},
                {"QVX2FLPY", "PRINT01", "CDFS", "ATITOOLS", "COUNTRY=", "VIO_", "remark"});
    EXPECT_EQ(lines.back(), "RUN=\\OS2\\SYCLREXX.EXE");
    // The contents show that REXX.DLL is a copy of CREXX.DLL under a new name.
    EXPECT_EQ(Get("d/OS2/DLL/REXX.DLL"), "CREXX");
    EXPECT_TRUE(Has("d/OS2/DLL/WIDE32.DLL"));
    ExpectLines(Words(Get("SYSCLONE.LOG"), "\r\n"),
                {"      Version : Major=4 Minor=0", "   OS/2 Level : GA400",
                 "**File C:\\NONE not found or Accessable**", "D:\\CONFIG.SYS : BUFFERS=30",
                 "OS/2 BOOT System Creation Complete"});
}

TEST_F(Sysclone, GraphicalCopiesGetProfilesWithTheirOwnLetter) {
    // The display driver WIDE leads to WIDE32.DLL, which is in C:\\MORE, a folder of the running
    // system's LIBPATH. The checks below expect both the setting and the module in the copy.
    const HINI running = Open("c/OS2/OS2.INI");
    const std::string longValue(200, 'x');
    PrfWriteProfileString(running, "PM_DISPLAYDRIVERS", "CURRENTDRIVER", "WIDE");
    PrfWriteProfileString(running, "PM_DISPLAYDRIVERS", "WIDE", "WIDE32");
    PrfWriteProfileString(running, "PM_Colors", "Long", longValue.c_str());
    PrfCloseProfile(running);

    ASSERT_EQ(Run("TARGET=D TYPE=WPS SOURCE=set SYSED"), 0) << said;
    ExpectLines(Follow("d"), {"SET AUTOSTART=PROGRAMS,TASKLIST,FOLDERS,DOCKLINE", "COUNTRY=049,\\COUNTRY.SYS",
                              "CODEPAGE=850,437", "SET VIO_SVGA=DEVICE(BVHVGA,BVHSVGA)"});
    EXPECT_EQ(Setting("d/OS2/SYCLSYS.INI", "PM_SPOOLER", "DIR"), "D:\\SPOOL;");
    EXPECT_EQ(Setting("d/OS2/SYCLUSER.INI", "PM_DISPLAYDRIVERS", "WIDE"), "WIDE32");
    EXPECT_EQ(Setting("d/OS2/SYCLUSER.INI", "PM_Colors", "Long"), longValue);
    EXPECT_TRUE(Has("d/OS2/DLL/WIDE32.DLL") && Has("d/OS2/E.EXE"));

    // The drive is not made anew, so this run meets the files of the first. E.EXE came with SYSED,
    // which is not given here, so it can be gone only if the drive was formatted.
    ASSERT_EQ(Run("TARGET=D TYPE=PM SOURCE=set VGA NLS(033,FR,437) SWAP=D:\\OS2", {}, "xh"), 0) << said;
    ExpectLines(Follow("d"),
                {"SET RUNWORKPLACE=\\OS2\\CMD.EXE", "COUNTRY=033,\\COUNTRY.SYS", "SWAPPATH=D:\\OS2 512",
                 "SET VIO_VGA=DEVICE(BVHVGA)", "IFS=\\OS2\\HPFS.IFS /CACHE:64 /AUTOCHECK:CD"},
                {"049", "KBD,GR", "SVGA", "ATI0"});
    EXPECT_EQ(Setting("d/OS2/SYCLUSER.INI", "PM_DISPLAYDRIVERS", "CURRENTDRIVER"), "QVXVGA32");
    EXPECT_FALSE(Has("d/OS2/E.EXE")) << "it was formatted";
}

TEST_F(Sysclone, OneDisketteTakesWhatFitsAndNoHalfOfRexx) {
    Medium("one", kDiskette, "", "unformatted\n");
    // This module alone is as big as the diskette, so REXX cannot fit. The run must still succeed,
    // without the other REXX modules and without the RUN line.
    Put("c/OS2/DLL/REXXINIT.DLL", std::string(kDiskette, 'x'));
    ASSERT_EQ(Run("REXX FORMAT TEMP=C:\\", {"set/DISK_0", "set/DISK_1", "set/DISK_2", "one"}), 0) << said;
    ExpectLines(Follow("one"), {"DEVINFO=SCR,EGA,\\OS2\\VTBL850.DCP"}, {"MOUSE", "RUN="});
    EXPECT_FALSE(Has("one/OS2/DLL/REXXAPI.DLL") || Has("one/OS2/SYCLREXX.EXE"));
    EXPECT_TRUE(Has("one/OS2/TEDIT.EXE"));
    EXPECT_NE(Get("one/.volume").find("SYSCLONE_1"), std::string::npos);
}

TEST_F(Sysclone, ASmallDisketteBecomesASetOfTwoInOneDrive) {
    Medium("one", 1'213'952), Medium("two", 1'213'952);
    // The first diskette is in the drive before the start, so the list of media begins with the
    // second.
    Insert("one");
    ASSERT_EQ(Run("SOURCE=set TEMP=C:\\", {"two", "one", "two", "one"}), 0) << said;
    ExpectLines(Follow("one", "two"), {"DEVICE=\\OS2\\SYCLDD.SYS", "DEVICE=\\OS2\\OS2CDROM.DMD /Q"});
    EXPECT_TRUE(Get("one/OS2LDR.MSG").starts_with("SYSCLONE Version  092.....SYSCLONE Boot DISK 2"));
    EXPECT_EQ(Get("c/CONFIG.SYS"), kConfig) << "the temporary folder was the boot drive's top";
}

TEST_F(Sysclone, ASecondDriveTakesTheModulesAndWhatOverflows) {
    Put("c/MACHINE.CFG", "drive B ../b\nB removable\n", std::ios::app);
    // Together these two files need 1,600,000 bytes, more than the 1,457,664 of one diskette, so
    // CHKDSK.COM has to go to drive B.
    Put("c/OS2KRNL", std::string(1'000'000, 'x')), Put("c/OS2/CHKDSK.COM", std::string(600'000, 'x'));
    Medium("one", kDiskette), Medium("b", kDiskette);
    Insert("one");
    ASSERT_EQ(Run("SOURCE=set 2DISK VDM TEMP=C:\\"), 0) << said;
    ExpectLines(Follow("one", "b"),
                {"SET COMSPEC=B:\\OS2\\CMD.EXE", "LIBPATH=.;A:\\OS2\\DLL;B:\\OS2\\DLL;B:\\OS2\\MDOS;"});
    EXPECT_TRUE(Has("b/OS2/CHKDSK.COM") && Has("b/OS2/TEDIT.EXE") && Has("b/OS2/DLL/DOSCALL1.DLL"));
}

TEST_F(Sysclone, AMachineWithAbiosGetsItsDriversAndPatches) {
    Put("c/MACHINE.CFG", "bios F8 0B abios\n", std::ios::app);
    // The leading blank, the lower case and the empty line must all be gone from the copy.
    Put("c/OS2/ABIOS.SYS", " patch.bio\r\n\r\n");
    ASSERT_EQ(Run("TARGET=D SOURCE=set QUIET"), 0);
    EXPECT_EQ(said, "");
    EXPECT_EQ(Get("d/OS2/ABIOS.SYS"), "PATCH.BIO\r\n");
    EXPECT_TRUE(Has("d/OS2/PATCH.BIO") && Has("d/OS2/CLOCK02.SYS") && Has("d/OS2/QVX2FLPY.ADD"));
}

TEST_F(Sysclone, TheCompressorBesideItGetsProgramsAndMarkedFiles) {
    // The compressor is looked for beside the program, so the program gets a folder of its own,
    // with links to the libraries and files it needs there.
    fs::create_directory(top / "bin");
    fs::copy(PROGRAM, top / "bin/sysclone");
    for (const char* part : {"libplatform.so", "libconsole.so", "boot_files"})
        fs::create_symlink(fs::path(PROGRAMS) / part, top / "bin" / part);
    // Stands in for the compressor: it appends its second argument to the file named by the first.
    // "CMD.EXE+/CS" therefore means that the file was compressed once, with the option /CS.
    Put("bin/LXLITE.EXE", "#!/bin/sh\nprintf +%s \"$2\" >>\"$(printf %s \"${1#Z:}\" | tr '\\\\' /)\"\n");
    fs::permissions(top / "bin/LXLITE.EXE", fs::perms::owner_all);
    ASSERT_EQ(Run("TARGET=D SOURCE=set LX", {}, "", top / "bin/sysclone"), 0) << said;
    // The three contents are joined: CMD.EXE and OS2KRNL carry the mark, and OS2LDR at the end
    // does not.
    EXPECT_EQ(Get("d/OS2/CMD.EXE") + Get("d/OS2KRNL") + Get("d/OS2LDR"), "CMD.EXE+/CSOS2KRNL+/CSOS2LDR");
    EXPECT_EQ(Get("d/OS2/QVX1FLPY.ADD"), "QVX1FLPY.ADD+/CS");
    for (const std::string driver : {"OS2DASD.DMD", "HPFS.IFS", "MOUSE.SYS", "OS2CDROM.DMD"})
        EXPECT_EQ(Get("d/OS2/" + driver), driver) << "other drivers stay as they are";
    EXPECT_EQ(Get("c/OS2/CMD.EXE"), "CMD.EXE");
    EXPECT_FALSE(Has("bin/SYCLTEMP"));
}

TEST_F(Sysclone, EachFailureHasItsCodeAndLeavesTheOldFiles) {
    // `medium` holds extra lines for the target's .volume file, and `keys` the answers typed in
    // advance. With no keys, a question meets the end of the input, which also ends the run with
    // code 3.
    const struct {
        const char *arguments, *medium, *keys;
        int code;
        const char* text;
    } cases[] = {
        {"?", "", "", 0, "Usage : SYSCLONE"},
        {"NLS(1,2)", "", "", 0, "Invalid NLS Statement"},
        {"TARGET=DE", "", "", 3, "Invalid Invocation Parameter \"TARGET=DE\""},
        {"TARGET=C", "", "", 3, "on the Active OS/2 Drive"},
        {"TYPE=PM", "", "", 3, "not valid for a Floppy"},
        {"TARGET=D SOURCE=C:\\OS2", "", "", 4, "Could not Access SOURCE= Path"},
        {"TARGET=E SOURCE=set", "", "", 5, "2-Could not Access Target Drive \"E\""},
        {"TARGET=D SOURCE=set", "protected\n", "", 6, "3-Could not Access Target Drive \"D\""},
        {"TARGET=D SOURCE=set FORMAT:NONE", "unformatted\n", "", 3, "A Format of Drive \"D:\" is Required"},
        {"TARGET=D SOURCE=set", "unformatted\n", "bt", 3, "Terminated by user Request"},
        {"TARGET=D SOURCE=set", "", "", 3, "Terminated by user Request"},
        {"TARGET=D SOURCE=set", "size 9000\n", "b", 2, "Target Drive \"D:\" is Full"},
        {"TARGET=D SOURCE=set FORMAT FILE=d/old", "", "", 3, "Can Not be Formatted, It Contains \"D:\\old\""},
        {"TARGET=D SOURCE=set FORMAT FILE=list", "", "", 3, "Can Not be Formatted, It Contains \"D:\\OLD\""},
        {"TARGET=D SOURCE=set FORMAT:NONE FILE=none", "", "", 3, "Error Opening Alternate file List"},
    };
    // This list names a file on the target itself, which a format would erase before it could be
    // copied.
    Put("list", "=D:\\old\n");
    for (const auto& [arguments, medium, keys, code, text] : cases) {
        Medium("d", kHardDisk, "MINE", medium);
        Put("d/old", "old");
        EXPECT_EQ(Run(arguments, {}, keys), code) << arguments;
        EXPECT_NE(said.find(text), said.npos) << said;
        EXPECT_EQ(Get("d/old"), "old") << arguments;
    }
    Medium("one", 730'112), Insert("one");
    EXPECT_EQ(Run("SOURCE=set TEMP=C:\\"), 3);
    EXPECT_NE(said.find("too small"), said.npos);
    // FORMAT is given, yet the old file must survive, so the kernel has to be looked for before
    // the drive is formatted.
    fs::remove(top / "c/OS2KRNL");
    EXPECT_EQ(Run("TARGET=D SOURCE=set FORMAT"), 2);
    EXPECT_EQ(said + Get("d/old"), "File \"C:\\OS2KRNL\" not found\nold");
}

TEST_F(Sysclone, TheInstallationFilesAreNeitherErasedNorReplaced) {
    // The source is reached in four ways: directly on the target, through a link elsewhere,
    // through a link that is itself on the target, and as the target's own top folder.
    for (const std::string arguments :
         {"FORMAT SOURCE=d/set", "FORMAT SOURCE=link", "FORMAT SOURCE=d/link", "FORMAT:NONE SOURCE=d"}) {
        Medium("d", kHardDisk);
        fs::copy(top / "set", top / "d/set", fs::copy_options::recursive);
        // With these two files at its top, D itself can serve as the source. The new CONFIG.SYS
        // would then replace the one being read.
        for (const char* diskette : {"DISK_0/SYSINSTX.COM", "DISK_1/CONFIG.SYS"})
            fs::copy(top / "set" / diskette, top / "d");
        fs::remove(top / "link");
        fs::create_symlink("d/set", top / "link");
        fs::create_symlink("../set", top / "d/link");
        EXPECT_EQ(Run("TARGET=D " + arguments), 3) << arguments << said;
        EXPECT_TRUE(Has("d/set/DISK_0/SYSINSTX.COM") && Has("d/link")) << arguments;
        EXPECT_EQ(Get("d/CONFIG.SYS"), Get("set/DISK_1/CONFIG.SYS")) << arguments;
    }
}

TEST_F(Sysclone, OnlyAMediumOfOursIsEverErased) {
    // Each folder holds a file "mine" that must survive. The mark is absent in some, and in others
    // it is copied, linked, or reached through a link. "outer" has a valid mark, but contains the
    // folder of another drive.
    for (const char* folder : {"plain", "sized", "ours", "outer", "outer/inner", "borrowed", "copied"})
        Put(fs::path(folder) / "mine", "mine");
    Put("sized/.volume", "size 20000000\n");
    for (const char* folder : {"ours", "outer", "c"}) Mark(folder);
    fs::copy(top / "ours/.volume", top / "copied");
    fs::create_symlink("ours", top / "link");
    fs::create_symlink("../ours/.volume", top / "borrowed/.volume");
    // The line "E erasable" must not count, since the mark belongs in the medium's own .volume
    // file. K is the boot drive under a second letter.
    Put("c/MACHINE.CFG", "drive E ../plain\nE size 20000000\nE erasable\nE removable\ndrive F ../sized\n"
                         "drive G ../link\ndrive H ../outer\ndrive I ../outer/inner\ndrive J ../borrowed\n"
                         "drive K .\ndrive L ../copied\ndrive A ../a\ndrive D ../d\n");
    for (const std::string drive : {"C", "E", "F", "G", "H", "I", "J", "K", "L"}) {
        EXPECT_NE(Run("QUIET FORMAT SOURCE=set TARGET=" + drive), 0) << drive;
        // The answer is yes, so the refusal must come from FORMAT's own check and not from the
        // question.
        EXPECT_EQ(Run(drive + ": /ONCE /Q", {}, "Y\n", PROGRAMS "/format"), 1) << drive;
    }
    for (const char* folder : {"plain", "sized", "ours", "outer", "outer/inner", "borrowed", "copied"})
        EXPECT_EQ(Get(fs::path(folder) / "mine"), "mine") << folder;
    EXPECT_TRUE(Has("c/OS2KRNL"));

    // FORMAT also accepts an empty folder. It deletes links in the folder, but not their targets.
    fs::remove(top / "d/.volume");
    EXPECT_EQ(Run("D:", {}, "y\n", PROGRAMS "/format"), 0) << said;
    fs::create_symlink("../plain", top / "d/link");
    EXPECT_EQ(Run("D: /ONCE", {}, "", PROGRAMS "/format"), 1) << "no answer is no";
    EXPECT_EQ(Run("D:", {}, "y\n", PROGRAMS "/format"), 0) << said;
    EXPECT_TRUE(!Has("d/link") && Has("plain/mine"));

    // The new label is written to a file. If there is a link in its place, the link's target must not change.
    Medium("one", kDiskette), Insert("one");
    fs::create_symlink("../plain/mine", top / "a/.volume.new");
    EXPECT_EQ(Run("SOURCE=set TEMP=C:\\"), 0) << said;
    EXPECT_EQ(Get("plain/mine"), "mine");
}

} // namespace

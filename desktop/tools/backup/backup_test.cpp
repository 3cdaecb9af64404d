// Tests the programs DESKSAVE and DESKLOAD, mostly on a desktop that runs without windows.
#include "desktop/tools/backup/object_record.h"
#include "desktop/tools/common/test_tools.h"
#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/profiles.h"

#include <set>

using namespace desktools;
using namespace platform;
using namespace platform::desktop;

namespace {

constexpr char kBackup[] = "C:\\Safe\\DESKSAVE.DAT";

// The length 67 is given explicitly because the literal contains zero bytes, which would otherwise
// end it. The rest is filled with 'x', so `size` must be at least 67 to keep the image whole.
// Different sizes let a test tell one icon from another.
std::string Icon(size_t size) {
    std::string icon("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\b\0\0\0\0:~\x9BU\0\0\0\nIDATx\x9C"
                     "c\xF8\x0F\0\1\1\1\0\xB1"
                     "8\xF6\x14\0\0\0\0IEND\xAE"
                     "B`\x82",
                     67);
    icon.resize(size, 'x');
    return icon;
}

// `file` is the text of a backup, not its path. A record that cannot be parsed is kept as a
// "damaged" entry, so a comparison of two backups notices it.
std::vector<ObjectRecord> Records(const std::string& file) {
    std::vector<ObjectRecord> records;
    for (RecordReader reader(file); const auto joined = reader.ReadObjectRecord();)
        records.push_back(ParseObjectRecord(joined->text).value_or(ObjectRecord{"damaged"}));
    return records;
}

// Returns the contents of a backup, regardless of the order of its records and the numbers of its icon files.
std::multiset<std::set<std::string>> Meaning(const std::string& file) {
    // The outer multiset keeps count of equal records, so a doubled object changes the result. The
    // inner set ignores the order of the keys in a setup string.
    std::multiset<std::set<std::string>> meaning;
    for (const ObjectRecord& record : Records(file)) {
        std::set<std::string> facts = {record.className + '|' + record.title + '|' + record.location};
        for (const std::string& key : SplitKeys(record.setup)) {
            // The numbers of icon files may differ between two backups, so the path is replaced by
            // what the file contains. In "ICONFILE=C:\Safe\DKSV0003.ICO;" the path starts at 9,
            // and 30 - 9 - 1 = 20 characters are taken, which leaves out the final semicolon.
            const size_t path = key.find("C:\\Safe\\DKSV");
            facts.insert(path == key.npos
                             ? key
                             : key.substr(0, path) + Contents(key.substr(path, key.size() - path - 1)));
        }
        meaning.insert(facts);
    }
    return meaning;
}

// Tests compare this count before and after a restore to see whether objects were doubled or lost.
size_t AbstractObjects() { return Profile(HINI_USERPROFILE).Keys(kAbstractObjects).size(); }

// Runs the desktop on a screen in memory as long as this object exists.
class ShownDesktop {
public:
    // Starts the desktop as a child process that reads its orders from a named pipe, and returns
    // only when it is up. The pipe must exist before either side opens it. A test may create
    // several of these objects one after the other; mkfifo then fails because the pipe is there
    // already, and the old one is used again.
    ShownDesktop() {
        platform::LeaveDesktop();
        const std::string data = Host("C:\\"), pipe = Host("C:\\script");
        mkfifo(pipe.c_str(), 0600);
        // Opening the pipe for reading and writing does not wait for the other side. It also means
        // that the pipe always has a writer, so the desktop sees no end of file between two
        // orders.
        script_ = fopen(pipe.c_str(), "r+e");
        const std::string command = "env -u PM_SESSION VELLIXA_DATA=" + data +
                                    " PM_SCREEN=1280x900 PM_SCRIPT=" + pipe +
                                    " timeout 100 " SHELL_PROGRAMS "/desktop";
        // The output is read through a pipe as well. If the desktop hangs, `timeout` ends it after
        // 100 seconds, and the reads below return instead of blocking for good.
        output_ = popen(command.c_str(), "re");
        Play("await Desktop\nsay up");
        // Blocks until the first letter of "up" arrives, which the script prints after the desktop
        // has appeared.
        EXPECT_EQ(fgetc(output_), 'u');
    }
    // Reads the remaining output until the desktop closes it, so that the child cannot block on a
    // full pipe and has finished before pclose checks its exit code. The script pipe is closed
    // last, because the desktop may read from it until then.
    ~ShownDesktop() {
        platform::LeaveDesktop();
        Play("quit");
        while (fgetc(output_) != EOF) continue;
        EXPECT_EQ(pclose(output_), 0);
        fclose(script_);
    }

    // Writes straight to the descriptor. With the buffer of `script_`, an order could stay in this
    // process while the test waits for its effect.
    void Play(const char* lines) { dprintf(fileno(script_), "%s\n", lines); }

private:
    FILE *script_, *output_;
};

class Backup : public ToolTest {
protected:
    void SetUp() override {
        ToolTest::SetUp();
        DosCreateDir("C:\\Safe");
    }

    // Every save must succeed, so tests that expect a refusal or a failure call RunTool
    // themselves. The folder is given relative to the current one, C:\.
    static ToolRun Save() {
        const ToolRun run = RunTool("desksave Safe /y");
        EXPECT_EQ(run.exitCode, 0) << run.output;
        return run;
    }
    // Does not check the exit code, because a restore may report problems with single records.
    // Callers look at the output or at the objects instead.
    static ToolRun Load(const std::string& switches = "") {
        return RunTool("deskload Safe/DESKSAVE.DAT -Y " + switches);
    }

    // Collects the cases that are hard to write down and read back: quotes, semicolons, line
    // breaks and slashes in titles, escaped semicolons in values, folders in folders, two objects
    // of the same title, and shadows that name their target by identifier or by path.
    static void Furnish() {
        Put("C:\\ONE.PNG", Icon(100));
        Put("C:\\TWO.PNG", Icon(30'000));
        Create("WPFolder", "Büro; \"A\"",
               "OBJECTID=<OFFICE>;ICONPOS=40,60;ICONFILE=C:\\TWO.PNG;ICONVIEWPOS=5,6,50,40");
        Create("WPFolder", "Inner/most", "OBJECTID=<INNER>;ICONVIEW=FLOWED,MINI", "<OFFICE>");
        Create("WPFolder", "Links", "OBJECTID=<LINKS>");
        // The end of this title looks like a key of a setup string. It must come back as part of
        // the title and must not turn the program into a template.
        Create("WPProgram", "Café\nau lait;TEMPLATE=YES^",
               "EXENAME=C:\\ONE.PNG;PARAMETERS=\"a^;b\";SET X=1^;2;ASSOCFILTER=*.X;ICONFILE=C:\\ONE.PNG",
               "<INNER>");
        Create("WPProgram", "Editor", "OBJECTID=<EDITOR>;ICONPOS=70,20");
        Create("WPHost", "Archive", "HOSTNAME=ftp.example;USERNAME=me", "<OFFICE>");
        Create("WPUrl", "News", "URL=http://example/^;x;ICONPOS=80,80");
        Create("WPLaunchPad", "Pad",
               "FPOBJECTS=<EDITOR>,<LINKS>;DRAWEROBJECTS=1,<WP_DRIVE_C>;LPVERTICAL=YES");
        Create("WPLaunchPad", "Pad", "FPOBJECTS=<INNER>", "<OFFICE>");
        Create("WPShadow", "Editor", "SHADOWID=<EDITOR>;ICONPOS=30,30");
        // This shadow has a title of its own, which must not be replaced by that of its target.
        Create("WPShadow", "", "SHADOWID=<OFFICE>;TITLE=My own title", "<LINKS>");
        Create("WPFolder", "Empty", "", "<LINKS>");
        // The target has no identifier, so it is named by its path. It must therefore exist before
        // this line.
        Create("WPShadow", "", "SHADOWID=C:\\Desktop\\Links\\Empty");
    }
};

// Saves once, then restores after four kinds of loss. Each round must lead to the same number of
// objects and to a backup with the same meaning. The rounds build on each other: each starts from
// what the previous one restored.
TEST_F(Backup, AWipedDesktopComesBackAndNothingIsDoubled) {
    Furnish();
    const size_t objects = AbstractObjects();
    Save();
    const auto first = Meaning(Contents(kBackup));
    // Maps the title stored with each icon file to the size of the file. A missing title yields 0
    // in the check below, so it fails there.
    std::map<std::string, size_t> icons;
    for (const std::string& name : platform::FindFiles("C:\\Safe\\DKSV*.ICO"))
        icons[platform::AttributeData("C:\\Safe\\" + name, ".LONGNAME")] =
            Contents("C:\\Safe\\" + name).size();
    // The attribute holds the title in the code page, where ü is the single byte 0x81.
    EXPECT_EQ(icons["Icon for\nB\x81ro; \"A\""], 30'000u);

    for (const char* loss : {"everything", "the profiles", "nothing", "/R"}) {
        SCOPED_TRACE(loss);
        // The first letter selects the loss: 'e' loses the profiles and the files of the desktop,
        // 't' only the profiles. For "nothing" the objects still exist, and "/R" is passed on as a
        // switch.
        if (loss[0] == 'e' || loss[0] == 't') LoseProfiles();
        if (loss[0] == 'e') platform::DeleteTree("C:\\Desktop");
        const ToolRun run = Load(loss[0] == '/' ? loss : "");
        EXPECT_FALSE(run.exitCode || run.Says("Error") || run.Says("not found")) << run.output;
        EXPECT_EQ(AbstractObjects(), objects);
        // No identifier had to be assigned, so the objects have got back those that the first save
        // gave them.
        EXPECT_FALSE(Save().Says("Assigning"));
        EXPECT_EQ(Meaning(Contents(kBackup)), first);
        char path[200] = "";
        // This identifier was made by the first save from the first ten characters of the title,
        // "Café", a line break and "au la", in capitals and with underscores for the line break
        // and the space. The path below also shows that quotes and slashes in titles become '!' in
        // folder names.
        WinQueryObjectPath(WinQueryObject(platform::FromUtf8("<WP_CAFÉ_AU_LA>").c_str()), path, sizeof path);
        EXPECT_EQ(platform::ToUtf8(path), "C:\\Desktop\\Büro; !A!\\Inner!most\\Café\nau lait;TEMPLATE=YES^");
    }
}

// Nine rounds: a drive, a file and a folder are each away once during a save, once during a plain
// restore and once during a restore with /R. When the missing thing is back, a new backup must
// mean the same as the first.
TEST_F(Backup, WhatIsAwayDuringASaveOrARestoreIsAsBeforeWhenItIsBack) {
    namespace fs = std::filesystem;
    Put("C:\\MACHINE.CFG", "drive D stick\n");
    fs::create_directories(Host("C:\\") + "/stick/Work");
    // Drive D is a folder inside the host folder of drive C, so renaming that folder acts like
    // pulling out the drive.
    platform::MapDrive('D', {Host("C:\\") + "/stick"});
    Furnish();
    Create("WPFolder", "Far", "OBJECTID=<FAR>", "D:\\");
    Create("WPProgram", "Tool", "OBJECTID=<TOOL>;EXENAME=C:\\ONE.PNG;STARTUPDIR=D:\\Work;ICONPOS=90,90",
           "<FAR>");
    Create("WPLaunchPad", "Pad", "OBJECTID=<PAD>;FPOBJECTS=<TOOL>,<FAR>,D:\\Work,<LINKS>", "<FAR>");
    Save();
    const auto first = Meaning(Contents(kBackup));
    for (const std::string away : {"/stick", "/ONE.PNG", "/Desktop/Links"})
        for (const char* task : {"save", "", "/R"}) {
            SCOPED_TRACE(away + ' ' + task);
            const std::string place = Host("C:\\") + away;
            // The desktop is left before its files are moved on the host, here and again before
            // they are moved back.
            platform::LeaveDesktop();
            fs::rename(place, place + " away");
            const ToolRun run = *task == 's' ? Save() : Load(task);
            // The messages about assigned, alternate and conflicting identifiers all contain
            // "OBJECTID <". None may appear, because an object that is merely away keeps its
            // identifier.
            EXPECT_FALSE(run.Says("Error") || run.Says("OBJECTID <")) << run.output;
            platform::LeaveDesktop();
            // The run may have created something new in this place. It has to go first, because a
            // folder cannot be renamed onto one that is not empty.
            fs::remove_all(place);
            fs::rename(place + " away", place);
            // A backup that was written while something was away shows its gaps only when it is
            // loaded. In the other two cases, the load has already happened.
            if (*task == 's') Load();
            Save();
            EXPECT_EQ(Meaning(Contents(kBackup)), first);
        }
}

TEST_F(Backup, TheTraysComeBackAndNoneIsDoubled) {
    // An optional, so that the test can end the desktop and start a new one at chosen points.
    std::optional<ShownDesktop> desktop(std::in_place);
    Create("WPProgram", "Editor", "OBJECTID=<EDITOR>;ICONPOS=90,90");
    // The escaped comma belongs to the name of the tray "Work, home"; the unescaped ones separate
    // the name and the objects. ADDTOTRAY puts the editor into tray 0, the one that was there
    // before.
    ASSERT_TRUE(WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"),
                                 "ADDTRAY=Work^, home,<EDITOR>,C:\\Safe;ADDTRAY=Empty;ADDTOTRAY=0,<EDITOR>"));
    desktop.reset();
    const size_t objects = AbstractObjects();
    Save();
    // A ToolRun only to be able to search the text of the file with Says.
    const ToolRun file = {0, Contents(kBackup)};
    const auto first = Meaning(file.output);
    // The leading ",<EDITOR>;" is the end of the key before ADDTRAY, so the editor in the existing
    // tray was saved, too.
    EXPECT_TRUE(file.Says(
        ",<EDITOR>;\n              ADDTRAY=Work^, home,<EDITOR>,C:\\Safe;\n              ADDTRAY=Empty;"));
    EXPECT_TRUE(file.Says("ICONPOS=90,90;"));

    LoseProfiles();
    for (const char* folder : {"C:\\Desktop", "C:\\OS2\\DLL"}) platform::DeleteTree(folder);
    // Here the restore runs while a desktop is shown. The second round, with /R, meets trays that
    // exist already and must not add them again.
    desktop.emplace();
    for (const char* switches : {"", "/R"}) {
        const ToolRun run = Load(switches);
        EXPECT_FALSE(run.Says("Error")) << run.output;
        EXPECT_EQ(AbstractObjects(), objects) << switches;
        Save();
        EXPECT_EQ(Meaning(Contents(kBackup)), first) << switches;
    }
}

// Compares the text itself, because Meaning ignores the order of records. A record names its
// folder by identifier, so the folder must come first for a restore in one pass.
TEST_F(Backup, TheFileHasFoldersBeforeWhatIsInThem) {
    // Creates the folders A and B on the way. Neither has an identifier, so the save must assign
    // <WP_A> and <WP_B> before other records can refer to them.
    Put("C:\\A\\B\\file", "");
    Create("WPProgram", "Tool", "PARAMETERS=a^;b;OBJECTID=<T>", "C:\\A\\B");
    Create("WPProgram", "Other", "", "C:\\A\\B");
    const HOBJECT editor = Create("WPProgram", "Editor", "OBJECTID=<EDITOR>");
    Create("WPShadow", "Editor", "SHADOWID=<EDITOR>;ICONPOS=30,40;OBJECTID=<S>");
    const ToolRun run = Save();
    EXPECT_TRUE(run.Says("Assigning OBJECTID <WP_B> to B!\nWriting B\nWriting Tool\n"));
    EXPECT_TRUE(run.Says("Unable to find ICONPOS for Editor!"));
    const ToolRun file = {0, Contents(kBackup)};
    EXPECT_TRUE(file.Says("OBJECT \"WPFolder\" \"A\" \"C:\\\"\n"
                          "             \"TITLE=A;\n"
                          "              OBJECTID=<WP_A>;\"\n\n"
                          "OBJECT \"WPFolder\" \"B\" \"<WP_A>\"\n"));
    EXPECT_TRUE(file.Says("\n              PARAMETERS=a^;b;\n"));
    EXPECT_TRUE(
        file.Says("OBJECT \"WPShadow\" \"Editor\" \"<WP_DESKTOP>\"\n             \"SHADOWID=<EDITOR>;\n"));
    EXPECT_TRUE(file.Says("OBJECTID=<S>;\n              ICONPOS=30,40;\"\n\n"));
    EXPECT_FALSE(file.Says("TEMPLATE=YES"));
    // The record of the desktop itself comes last.
    EXPECT_EQ(Records(file.output).back().className, "WPDesktop");

    // Now <T> is registered for another object, and there is a third object that is in no folder.
    PrfWriteProfileData(HINI_USERPROFILE, kIdentifiers, "<T>", Bytes(editor, 4).data(), 4);
    // The record of the editor is stored a second time under the key 777. This yields an object
    // that no folder contains, and the save must skip it.
    const std::string record = Profile(HINI_USERPROFILE).Read(kAbstractObjects, HexKey(NumberOf(editor)));
    PrfWriteProfileData(HINI_USERPROFILE, kAbstractObjects, "777", record.data(), record.size());
    const ToolRun second = Save();
    // <T> now leads to the editor, so the tool cannot be saved under it and gets a new identifier
    // made from its title.
    EXPECT_TRUE(second.Says("PROBLEM: OBJECTID <T> is also in use by object " + HexKey(editor) +
                            "\nAssigning alternate OBJECTID <WP_TOOL> to Tool!"));
    EXPECT_TRUE(second.Says("Unable to get pathname for folder 0\nSkipping Editor"));
    // The second save has kept the first file unchanged as DESKSAVE.OLD.
    EXPECT_EQ(Contents("C:\\Safe\\DESKSAVE.OLD"), file.output);
}

TEST_F(Backup, NothingChangesWithoutAYes) {
    // Two programs with the same title and no identifiers, so that a save has to ask about both.
    for (int twin = 0; twin < 2; twin++) Create("WPProgram", "Twin");
    const struct {
        const char *command, *keys, *says;
    } refusals[] = {
        {"desksave Safe", "n", "Backup will be made to: C:\\Safe\nPress [Y] to proceed\n"},
        {"desksave /x", "", "Invalid switch /X used"},
        {"desksave '/?'", "y", "Valid options are:"},
        {"desksave Safe more", "y", "Invalid argument 'MORE'"},
        {"desksave nowhere.d", "y", "Unable to access directory: NOWHERE.D"},
        {"deskload", "", "Continue ?  [Y/N]:"},
        {"deskload", "y", "Unable to open DESKSAVE.DAT"},
        {"deskload /q", "y", "Unknown option /Q specified"},
    };
    // `keys` is what the user types. Several of these commands fail in spite of a "y", because the
    // error is found in the arguments or the file.
    for (const auto& [command, keys, says] : refusals) {
        const ToolRun run = RunTool(command, keys);
        EXPECT_TRUE(run.exitCode == 1 && run.Says(says)) << command << "\n" << run.output;
    }
    EXPECT_TRUE(platform::FolderEntries("C:\\Safe").empty());

    // 'y' starts the backup, 'x' is no answer and is passed over, 'n' refuses <WP_TWIN> for the
    // first program, and 'Y' accepts <WP_TWIN1> for the second. The folder is given as a host path
    // this time.
    EXPECT_TRUE(RunTool("desksave " + Host("C:\\Safe"), "yxnY")
                    .Says("Ok to assign objectID <WP_TWIN1> to Twin? [YN]"));
    EXPECT_TRUE(!WinQueryObject("<WP_TWIN>") && WinQueryObject("<WP_TWIN1>"));
    const size_t objects = AbstractObjects();
    // The first twin was saved under the identifier that the user refused, so the restore finds no
    // such object. With a single key typed, it must not create one either.
    EXPECT_TRUE(RunTool("deskload 'c:\\safe\\desksave.dat'", "y").Says("Object <WP_TWIN> does not exist!"));
    EXPECT_EQ(AbstractObjects(), objects);
}

TEST_F(Backup, DamagedRecordsAreNamedAndTheOthersRestored) {
    Put(kBackup, "* by hand\r\n\r\n"
                 "object \"WPProgram\" \"One\" \"<GONE>\"\r\n  \"OBJECTID=<ONE>;\r\n\r\n* inside\r\n  "
                 "PROGTYPE=PM;\"\r\n"
                 "XBJECT \"WPProgram\" \"Two\" \"<WP_DESKTOP>\" \"OBJECTID=<TWO>;\"\n"
                 "OBJECT \"Nothing\" \"Three\" \"<WP_DESKTOP>\"\n\"\n"
                 "OBJECT \"WPProgram\" \"Four\" \"<WP_DESKTOP>\" \"OBJECTID=<Four>\"\n"
                 "OBJECT \"WPProgram\" \"Five\" \"<WP_DESKTOP>\"\n \"OBJECTID=<FIVE>;TITLE=^\"cu");
    // /O limits the restore to one object, so the other records are not even mentioned. The quotes
    // keep the shell from taking < and > as redirections.
    EXPECT_FALSE(Load("'/o:<Four>'").Says("One"));
    EXPECT_TRUE(WinQueryObject("<Four>"));
    // The switch also works without the colon, and upper and lower case do not matter in the
    // identifier.
    EXPECT_TRUE(Load("'/o<four>'").Says("Object <Four> already exist !"));
    const ToolRun run = Load();
    // Errors in single records do not make the whole restore fail.
    EXPECT_EQ(run.exitCode, 0);
    for (const char* text :
         {"Location <GONE> not found, creating object on the Desktop", "at line 8\n", "at line 12\n",
          "Error while creating object Three!\nError 0x1701 : Objects class is invalid\n",
          "Processing 'Four', Object <Four> already exist !\n"})
        EXPECT_TRUE(run.Says(text));
    EXPECT_TRUE(WinQueryObject("<ONE>") && !WinQueryObject("<TWO>") && !WinQueryObject("<FIVE>"));
}

TEST_F(Backup, ATextThatWasEditedMayBeUtf8) {
    // The title is in UTF-8 here, whereas DESKSAVE writes it in the code page. Read as the code
    // page, the name would come out as other characters.
    Put(kBackup, "OBJECT \"WPProgram\" \"Größe\" \"<WP_DESKTOP>\" \"OBJECTID=<SIZE>;\"");
    Load();
    char path[200] = "";
    WinQueryObjectPath(WinQueryObject("<SIZE>"), path, sizeof path);
    EXPECT_EQ(platform::ToUtf8(path), "C:\\Desktop\\Größe");
}

TEST_F(Backup, RestoringOpensNothing) {
    Put(kBackup,
        "OBJECT \"WPProgram\" \"One\" \"<WP_DESKTOP>\" \"OBJECTID=<ONE>;open=DEFAULT;EXENAME=C:\\NONE;\"");
    Load();
    // The object exists now, so an attempt to open it would cause an error message.
    const ToolRun run = Load();
    EXPECT_TRUE(run.Says("<ONE> already exist") && !run.Says("Error")) << run.output;
}

TEST_F(Backup, RestoringEmptiesNoFile) {
    Put("C:\\Letter", "Dear Anna");
    // With this identifier, the second record below reaches the document although it names another
    // class and another location.
    WinSetObjectData(WinQueryObject("C:\\Letter"), "OBJECTID=<LETTER>");
    for (const char* record : {"\"WPDataFile\" \"Letter\" \"C:\\\" \"TITLE=Letter;\"",
                               "\"WPProgram\" \"Letter\" \"<WP_DESKTOP>\" \"OBJECTID=<LETTER>;\""}) {
        Put(kBackup, std::string("OBJECT ") + record);
        Load("/R");
        EXPECT_EQ(Contents("C:\\Letter"), "Dear Anna") << record;
    }
}

// The backup tries to change two documents and a folder through identifiers that it gives them, and another
// folder through its path.
TEST_F(Backup, RestoringDeletesAndRenamesNoDocument) {
    const std::string top = Host("C:\\") + '/', documents[] = {"Letter", "Desktop/Letter", "Home/.ssh/key"};
    for (const std::string& document : documents) Put(DrivePath(top + document), "Dear Anna");
    const auto record = [](const std::string& className, const std::string& title,
                           const std::string& location, const std::string& id) {
        return "OBJECT \"" + className + "\" \"" + title + "\" \"" + location +
               "\" \"TITLE=Gone;OBJECTID=" + id + ";\"\n";
    };
    // The first records give the existing documents and the folder the identifiers <1> to <3>,
    // using titles in capitals for files that are spelt otherwise. The 24 records after them then
    // use these identifiers, and one path, with six classes and a new title.
    std::string backup = record("WPLaunchPad", "Pad", "<WP_DESKTOP>", "<PAD>") +
                         record("WPLaunchPad", "Pad", "<WP_DESKTOP>", "<PAD>") +
                         record("WPDataFile", "LETTER", "C:\\", "<1>") +
                         record("WPDataFile", "LETTER", "<WP_DESKTOP>", "<2>") +
                         record("WPFolder", "HOME", "C:\\", "<3>");
    for (const char* className : {"WPLaunchPad", "WPProgram", "WPUrl", "WPFolder", "WPDataFile", "TrayDock"})
        for (const char* id : {"<1>", "<2>", "<3>", "C:\\Home\\.ssh"})
            backup += record(className, "Gone", "<WP_DESKTOP>", id);
    Put(kBackup, backup);
    for (const char* switches : {"", "/R"}) {
        Load(switches);
        // "Dear Anna" has 9 bytes. file_size throws if the file is gone, so the test fails for a
        // deleted or renamed document as well as for an emptied one.
        for (const std::string& document : documents)
            EXPECT_EQ(std::filesystem::file_size(top + document), 9u) << document << switches;
    }
}

TEST_F(Backup, AWebAddressWithoutItsAttributesBecomesOneAgain) {
    const std::string file = "C:\\Desktop\\News";
    Create("WPUrl", "News", "URL=http://example/");
    const HOBJECT shadow = Create("WPShadow", "", "SHADOWID=" + file, "<WP_START>");
    Save();
    for (const char* loss : {"the attributes", "the profiles, too"}) {
        platform::LeaveDesktop();
        // An empty value removes the attribute that holds the web address. What remains is a plain
        // file, which the restore has to turn back into a web address.
        platform::SetAttribute(file, ".CLASSINFO", "");
        if (loss[4] == 'p') LoseProfiles();
        EXPECT_FALSE(Load().Says("Error")) << loss;
        EXPECT_NE(platform::AttributeData(file, ".CLASSINFO").find("http://example/"), std::string::npos)
            << loss;
        // The handle of the shadow is only known while the profiles exist, so it is not checked
        // after their loss.
        EXPECT_TRUE(loss[4] == 'p' || WinSaveObject(shadow));
    }
    // Now a document has the name of the web address.
    DosDelete(file.c_str());
    Put(file, "Dear Anna");
    EXPECT_TRUE(Load().Says("already exist"));
    EXPECT_EQ(Contents(file), "Dear Anna");
}

TEST_F(Backup, WhatLeadsToARecreatedObjectStays) {
    Create("WPProgram", "Editor", "OBJECTID=<EDITOR>;ASSOCFILTER=*.X");
    Create("WPLaunchPad", "Pad", "OBJECTID=<PAD>");
    Save();
    // These are created after the save, so the backup does not know them. /R recreates the editor
    // and the pad, and the association and the shadows must then lead to the new objects.
    const HOBJECT viewer = Create("WPProgram", "Viewer", "ASSOCFILTER=*.X"),
                  shadows[] = {Create("WPShadow", "", "SHADOWID=<EDITOR>"),
                               Create("WPShadow", "", "SHADOWID=<PAD>")};
    Load("/R");
    // The value is a list of handles as decimal numbers, each ended by a zero byte. The recreated
    // editor must keep its place before the viewer.
    EXPECT_EQ(Profile(HINI_USERPROFILE).Read(kFilterAssociations, "*.X"),
              std::to_string(WinQueryObject("<EDITOR>")) + '\0' + std::to_string(viewer) + '\0');
    const char* titles[] = {"Editor", "Pad"};
    for (int i = 0; i < 2; i++) {
        char path[200] = "";
        WinQueryObjectPath(shadows[i], path, sizeof path);
        EXPECT_STREQ(path, (std::string("C:\\Desktop\\") + titles[i]).c_str());
    }
}

TEST_F(Backup, AFolderThatHasLeftADeletedOneIsUpdatedWhereItIs) {
    const HOBJECT old = Create("WPFolder", "Old", "OBJECTID=<OLD>"),
                  office = Create("WPFolder", "Office", "OBJECTID=<OFFICE>", "<OLD>");
    Create("WPProgram", "Tool", "", "<OFFICE>");
    Save();
    // The backup still says that Office is in Old. Now it is on the desktop under another title,
    // and Old no longer exists. The restore must find it by its identifier, give it back its title
    // and leave it where it is.
    WinMoveObject(office, WinQueryObject("<WP_DESKTOP>"));
    WinSetObjectData(office, "TITLE=New");
    WinDestroyObject(old);
    Load("/R '/O:<OFFICE>'");
    char path[200] = "";
    WinQueryObjectPath(office, path, sizeof path);
    EXPECT_STREQ(path, "C:\\Desktop\\Office");
}

// The code page lacks the characters of these names, so the backup contains aliases.
TEST_F(Backup, NamesInAllAlphabetsComeBack) {
    const std::string desktop = Host("C:\\Desktop") + '/';
    WinQueryObject("<WP_DESKTOP>");
    const std::string names[] = {"Účty", "Счета: Май"};
    for (const std::string& name : names) {
        std::filesystem::create_directory(desktop + name);
        Create("WPProgram", "Tool", "", DrivePath(desktop + name).c_str());
        // The title is taken from the path on the drive, so it is the alias of the name. The file
        // on the host must still get the real name.
        Create("WPUrl", SplitPath(DrivePath(desktop + name + "/Новости")).second, "URL=http://example/",
               DrivePath(desktop + name).c_str());
    }
    Save();
    platform::DeleteTree("C:\\Desktop");
    LoseProfiles();
    Load();
    for (const std::string& name : names)
        EXPECT_TRUE(std::filesystem::exists(desktop + name + "/Новости")) << name;
    platform::LeaveDesktop();
    // Now only the title of each folder is changed. The restore must translate the alias in the
    // backup back to the full name, not name the folder after the alias.
    for (const std::string& name : names) {
        const std::string other = DrivePath(desktop + name);
        EXPECT_TRUE(WinSetObjectData(WinQueryObject(other.c_str()), "TITLE=Other"));
        platform::LeaveDesktop();
        Load();
        EXPECT_TRUE(std::filesystem::exists(desktop + name)) << name;
    }
}

TEST_F(Backup, RestoringGivesTheTerminalNoOrders) {
    // The title contains an escape sequence that clears a terminal. The output must show a
    // replacement character for the escape byte and the rest as plain text.
    Put(kBackup, "OBJECT \"WPProgram\" \"\x1B[2JNew\" \"<WP_DESKTOP>\" \"OBJECTID=<NEW>;\"\n");
    const ToolRun run = Load();
    EXPECT_TRUE(run.Says("'\uFFFD[2JNew'") && !run.Says("\x1B")) << run.output;
}

// Tests which programs start with the desktop. Each program creates a file when it starts.
class Startup : public Backup {
protected:
    using Marks = std::set<std::string>;

    void SetUp() override {
        Backup::SetUp();
        std::filesystem::create_directory(Host(kMarks));
    }

    // Returns the part of a setup string that makes a program create the file `name`, if `program` is touch.
    static std::string Marking(const std::string& name, const char* program = "touch") {
        // With `true` as the program, the parameters are ignored and no file appears. A test can
        // thus set up an object that leaves a mark only after a backup has changed its program.
        return std::string("EXENAME=Z:\\usr\\bin\\") + program + ";PARAMETERS=" + Host(kMarks) + '/' + name +
               ';';
    }
    static std::string Record(const std::string& className, const std::string& title,
                              const std::string& location, const std::string& setup) {
        return "OBJECT \"" + className + "\" \"" + title + "\" \"" + location + "\" \"" + setup + "\"\n";
    }
    static Marks MarksNow() {
        Marks names;
        for (const platform::FolderEntry& entry : platform::FolderEntries(kMarks)) names.insert(entry.name);
        return names;
    }
    // Waits up to 3000 * 10 ms = 30 seconds for exactly these files, then deletes them, so that
    // the next start begins without marks. An empty set matches at once if no file is there, so
    // the caller must first wait until the desktop is idle.
    static void ExpectMarks(const Marks& names) {
        for (int tries = 0; tries < 3000 && MarksNow() != names; tries++) usleep(10'000);
        EXPECT_EQ(MarksNow(), names);
        for (const std::string& name : MarksNow()) DosDelete((kMarks + ('\\' + name)).c_str());
    }

    static constexpr char kMarks[] = "C:\\Marks",
                          kQuestion[] = "await These programs would start with the desktop";
};

TEST_F(Startup, WhatABackupBringsStartsOnlyAfterAYes) {
    // Ends with the marks folder and a slash, so that a test only has to append the name of a
    // mark.
    const std::string url = "URL=http://a/;PARAMETERS=" + Host(kMarks) + '/';
    Create("WPProgram", "Tool", "OBJECTID=<TOOL>;" + Marking("tool"), "<WP_START>");
    Create("WPProgram", "Other", "OBJECTID=<OTHER>;" + Marking("other"), "<WP_START>");
    // Opens the text file in the Startup folder below, but leaves no mark as long as its program
    // is `true`.
    Create("WPProgram", "Reader", "OBJECTID=<READER>;ASSOCFILTER=*.TXT;" + Marking("reader", "true"));
    Create("WPUrl", "News", "BROWSER=Z:\\usr\\bin\\true;" + url + "browser", "<WP_START>");
    Create("WPUrl", "Mail", "DEFAULTBROWSER=Z:\\usr\\bin\\true;" + url + "default", "<WP_START>");
    Put("C:\\Desktop\\System Setup\\Startup\\Read me.txt", "");
    // A shell script whose only command creates an empty file. The program Script passes its path
    // to sh.
    Put("C:\\Desktop\\Scripts\\Run.txt", ">" + Host(kMarks) + "/script");
    Put("C:\\Desktop\\Others\\Run.txt", ">" + Host(kMarks) + "/replaced");
    Create("WPProgram", "Script",
           "EXENAME=Z:\\usr\\bin\\sh;PARAMETERS=" + Host("C:\\Desktop\\Scripts\\Run.txt"), "<WP_START>");
    // The temporary desktop lives until the end of the whole expression, so it is still running
    // while ExpectMarks waits. No question comes up, because the user made these objects.
    ShownDesktop(), ExpectMarks({"tool", "other", "script"});

    // This program is like touch, but ignores the web address behind the name of the file.
    Put("C:\\browser", "#!/bin/sh\n: >\"$1\"\n");
    std::filesystem::permissions(Host("C:\\browser"), std::filesystem::perms::owner_all);
    // Another spelling of the Startup folder, through the link to the root directory in /proc. A
    // program placed there by this path must be noticed, too.
    const std::string marker = "BROWSER=C:\\browser;",
                      byPath = "Z:\\proc\\self\\root" + Host("C:\\Desktop\\System Setup\\Startup");
    Put(kBackup,
        Record("WPProgram", "New", "<WP_START>", Marking("new")) +
            Record("WPProgram", "Other", "<WP_START>", "OBJECTID=<OTHER>; SET X=1;") +
            Record("WPProgram", "Reader", "<WP_DESKTOP>", "OBJECTID=<READER>;EXENAME=Z:\\usr\\bin\\touch;") +
            Record("WPUrl", "News", "<WP_START>", marker) +
            Record("WPUrl", "Any", "<WP_DESKTOP>", "DEFAULT" + marker) +
            Record("WPShadow", "Link", "<WP_DESKTOP>", "OBJECTID=<LINK>;SHADOWID=<WP_START>;") +
            Record("WPProgram", "In link", "<LINK>", Marking("shadow")) +
            Record("WPUrl", "By path", byPath, marker + url + "path;") +
            Record("WPDataFile", "FOREIGN.TXT", "C:\\OS2", "TITLE=Gone;")); // this file must stay
    // The records reach the Startup folder in different ways: directly, through a shadow of it and
    // by a path. Others change what starts already: the settings of Other, the program that opens
    // text files, the browser of News and the default browser, which Mail uses.
    Load();
    // The first record puts the program on the desktop, where it would not start. With /R, the
    // second one creates it again under the same identifier in the Startup folder.
    const std::string twice = "OBJECTID=<TWICE>;" + Marking("twice");
    Put(kBackup, Record("WPProgram", "Twice", "<WP_DESKTOP>", twice) +
                     Record("WPProgram", "Twice", "<WP_START>", twice));
    Load("/R");

    // Neither Enter nor Esc means yes. What the backup has not touched starts all the same, and
    // the question returns at the next start.
    for (const char* answer : {"key Enter", "key Esc"}) {
        ShownDesktop desktop;
        desktop.Play(kQuestion), desktop.Play(answer);
        ExpectMarks({"tool", "script"});
    }
    const Marks all = {"script",  "tool", "other",  "reader", "browser",
                       "default", "new",  "shadow", "path",   "twice"};
    {
        ShownDesktop desktop;
        desktop.Play(kQuestion);
        // One yes for each of the ten marks is enough, since tool and script start without a
        // question.
        for (size_t question = 0; question < all.size(); question++) desktop.Play("key Alt+y\nidle");
        ExpectMarks(all);
    }
    // The answers are remembered, so everything starts now without a question.
    ShownDesktop(), ExpectMarks(all);

    // The folders exchange their names. So the same command now runs another script, and the user must be
    // asked again.
    Put(kBackup, Record("WPFolder", "Scripts", "<WP_DESKTOP>", "OBJECTID=<1>;") +
                     Record("WPFolder", "Others", "<WP_DESKTOP>", "OBJECTID=<2>;") +
                     Record("WPFolder", "Old", "<WP_DESKTOP>", "OBJECTID=<1>;TITLE=Old;") +
                     Record("WPFolder", "Scripts", "<WP_DESKTOP>", "OBJECTID=<2>;TITLE=Scripts;"));
    // <1> goes to Scripts and <2> to Others; then <1> is renamed to Old and <2> to Scripts. The
    // path that the program Script passes to sh now leads to the file that would create
    // "replaced".
    Load();
    ShownDesktop desktop;
    desktop.Play(kQuestion), desktop.Play("key Enter\nidle");
    ExpectMarks({});
}

TEST_F(Startup, AUsersOwnBackupStartsWhatItDidBefore) {
    Create("WPProgram", "Tool", "OBJECTID=<TOOL>;SET X=1;" + Marking("tool"));
    // Only a shadow of the program is in the Startup folder, so the test also covers starting a
    // program through its shadow.
    Create("WPShadow", "", "OBJECTID=<LINK>;SHADOWID=<TOOL>", "<WP_START>");
    ShownDesktop(), ExpectMarks({"tool"});
    Save();
    // Only the loss of STARTED.DAT may lead to a question. In the other cases nobody answers one,
    // so the mark would not appear and ExpectMarks would fail after its 30 seconds.
    for (const std::string loss : {"nothing", "/R", "the profiles", "the memory"}) {
        SCOPED_TRACE(loss);
        if (loss == "the profiles") LoseProfiles();
        if (loss == "the memory") platform::RemoveStoredFile("C:\\OS2\\STARTED.DAT");
        Load(loss == "/R" ? loss : "");
        ShownDesktop desktop;
        if (loss == "the memory") desktop.Play(kQuestion), desktop.Play("key Alt+y");
        ExpectMarks({"tool"});
    }
}

TEST_F(Backup, TheOldestSystemGetsSomeKeysAfterwards) {
    Put("C:\\MACHINE.CFG", "version 20.0\n");
    Put(kBackup, "OBJECT \"WPProgram\" \"Old\" \"<WP_DESKTOP>\" \"OBJECTID=<OLD>;SET "
                 "A=1^;|2;ICONPOS=10,10;MINIMIZED=YES;\"");
    EXPECT_TRUE(Load().Says("PLEASE MAKE SURE"));
    Save();
    // The '|' in the value of A is saved as a comma, while the escaped semicolon stays as it was.
    for (const char* key : {"SET A=1^;,2;", "ICONPOS=10,10;", "MINIMIZED=YES;"})
        EXPECT_TRUE(ToolRun({0, Contents(kBackup)}).Says(key));

    Put("C:\\MACHINE.CFG", "version 30.1\n");
    Put("C:\\keys", "dump -\nkey Enter\n");
    const ToolRun run = RunTool("VIO_SCRIPT=keys deskload");
    EXPECT_TRUE(run.exitCode == 1 && run.Says("║") && run.Says("2 (3.1)")) << run.output;
}

TEST_F(Backup, AGoodBackupOutlastsAFullDriveAndAnInterruptedOne) {
    // Drive D is the folder C:\Safe with room for 60,000 bytes, so the test can fill the drive and
    // still read its files through C.
    Put("C:\\MACHINE.CFG", "drive D Safe\nD size 60000\n");
    Put("C:\\BIG.PNG", Icon(40'000));
    const HOBJECT tool = Create("WPProgram", "Tool", "OBJECTID=<TOOL>");
    ASSERT_EQ(RunTool("desksave D:\\\\ /Y").exitCode, 0);
    const std::string good = Contents(kBackup);
    const size_t files = platform::FolderEntries("C:\\Safe").size();
    // The ballast of 25,000 bytes and the new icon of 40,000 do not fit into 60,000 together, so
    // the icon cannot be written. As there is an earlier backup, Commit then refuses to replace
    // it.
    Put("C:\\Safe\\ballast", std::string(25'000, 'x'));
    WinSetObjectData(tool, "ICONFILE=C:\\BIG.PNG");
    const ToolRun run = RunTool("desksave D:\\\\ /Y");
    EXPECT_TRUE(run.exitCode == 1 && run.Says("Unable to create iconfile!")) << run.output;
    EXPECT_EQ(Contents(kBackup), good);
    // The one additional file is the ballast; the failed backup has removed its own files.
    EXPECT_EQ(platform::FolderEntries("C:\\Safe").size(), files + 1);

    // New icon files without a new text file are ignored. If the text file exists, they get their final
    // names.
    DosDelete("C:\\Safe\\ballast");
    const std::string icon = Contents("C:\\Safe\\DKSV0000.ICO");
    Put("C:\\Safe\\DKSV0000.NEW", "newer");
    // No object has this identifier, so the run only deals with the files of the backup. There is
    // no DESKSAVE.TMP to open, so RemoveAbandoned returns early and leaves the .NEW icon for the
    // steps below.
    Load("/O:none");
    EXPECT_EQ(Contents("C:\\Safe\\DKSV0000.ICO"), icon);
    Put("C:\\Safe\\DESKSAVE.NEW", "OBJECT \"WPProgram\" \"New\" \"<WP_DESKTOP>\" \"OBJECTID=<NEW>;\"");
    platform::FileHandle text = 0; // as if another process were just renaming the files
    // While this handle is open, FinishBackup cannot open the text file and gives up without
    // renaming anything.
    ASSERT_EQ(platform::OpenFile("C:\\Safe\\DESKSAVE.NEW", platform::Access::Write, &text), 0);
    Load("/O:none");
    EXPECT_EQ(Contents(kBackup), good);
    platform::CloseFile(text);
    Load();
    EXPECT_TRUE(WinQueryObject("<NEW>"));
    // The icon has replaced the one of the same number, and the earlier text has become
    // DESKSAVE.OLD.
    EXPECT_EQ(Contents("C:\\Safe\\DKSV0000.ICO") + Contents("C:\\Safe\\DESKSAVE.OLD"), "newer" + good);
}

// If these paths were taken for switches, the tools would use the backup in the current folder, which the
// user has not specified.
TEST_F(Backup, PathsThatTheHostDoesNotHaveAreNoSwitches) {
    const HOBJECT tool = Create("WPProgram", "Tool", "OBJECTID=<TOOL>");
    Save();
    // The added asterisk makes this text differ from what a save would write, so the test notices
    // if the file is overwritten.
    const std::string backup = Contents(kBackup) + "*";
    Put("C:\\DESKSAVE.DAT", backup);
    WinDestroyObject(tool);
    // The paths begin with the letters of the switches /Y, /R and /O. They must be refused as
    // paths that do not exist.
    for (const char* command : {"desksave /nowhere /Y", "desksave /yearly", "desksave /yearly/backup /Y",
                                "deskload /restore/DESKSAVE.DAT /Y", "deskload /old/DESKSAVE.DAT /Y",
                                "deskload /restore /Y", "deskload /yearly"}) {
        // Every question would be answered with yes, so only the refused argument can stop the
        // tool.
        const ToolRun run = RunTool(command, "YYY");
        EXPECT_EQ(run.exitCode, 1) << command << run.output;
    }
    EXPECT_EQ(Contents("C:\\DESKSAVE.DAT"), backup);
    // The tool was destroyed after the save, so it would exist again if the backup in the current
    // folder had been loaded.
    EXPECT_FALSE(WinQueryObject("<TOOL>"));
}

TEST_F(Backup, AnotherUserCannotReplaceABackupInACommonFolder) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";
    Save();
    const std::string good = Contents(kBackup), planted = "C:\\Safe\\DESKSAVE.NEW";
    Put(planted, "OBJECT \"WPProgram\" \"New\" \"<WP_DESKTOP>\" \"OBJECTID=<NEW>;\"");
    // The new text now belongs to user 1234, but the earlier backup and this process belong to
    // root. HasWholeBackup therefore returns false, and the load uses the earlier backup.
    ASSERT_EQ(chown(Host(planted).c_str(), 1234, 1234), 0);
    Load();
    EXPECT_FALSE(WinQueryObject("<NEW>"));
    EXPECT_EQ(Contents(kBackup), good);
    Save();
    // The save has deleted the planted file before renaming its own, so the earlier backup, not
    // the planted text, has become DESKSAVE.OLD.
    EXPECT_EQ(Contents("C:\\Safe\\DESKSAVE.OLD"), good);
}

} // namespace

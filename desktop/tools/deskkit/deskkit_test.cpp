// Tests DESKKIT with a running desktop.
#include "desktop/tools/common/test_tools.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/settings.h"
#include "platform/desktop/setup_string.h"
#include "platform/rexx/test_rexx.h"

#include <map>

namespace {

class DeskKit : public ToolTest {
protected:
    void SetUp() override {
        ToolTest::SetUp();
        // The desktop folder is looked up before SetInis gives the library the two profiles. If
        // either step fails, the body of the test does not run.
        ASSERT_TRUE(WinQueryObject("<WP_DESKTOP>") && SetInis(HINI_USERPROFILE, HINI_SYSTEMPROFILE));
    }
};

struct Kind {
    const char *className, *setup;
};
// The setup string of each created object must contain these keys unchanged.
constexpr Kind kKindsOfAllVersions[] = {
    {"WPProgram", "EXENAME=C:\\TOOL;STARTUPDIR=C:\\;PROGTYPE=PM;PARAMETERS=a^;b \"c\";SET A=1^;2^,3;SET B=;"
                  "NOAUTOCLOSE=YES;MAXIMIZED=YES;ASSOCFILTER=*.X,*.Y,,;ASSOCTYPE=Odd^, type,,;"},
    {"WPProgram",
     "EXENAME=*;NOMOVE=YES;NOLINK=YES;NOCOPY=YES;NOPRINT=YES;NODRAG=YES;NOTVISIBLE=YES;NORENAME=YES;"
     "NOSETTINGS=YES;NODROP=YES;HELPPANEL=12;HIDEBUTTON=YES;MINWIN=DESKTOP;CCVIEW=NO;OBJECTID=<A^;B>;"},
    {"WPFolder",
     "ICONVIEW=FLOWED,VISIBLE,MINI;ICONFONT=9.Sans;TREEVIEW=NOLINES,INVISIBLE;TREEFONT=8.Serif;"
     "DETAILSFONT=7.Mono;WORKAREA=YES;DETAILSTODISPLAY=0,3;SORTBYATTR=1;DEFAULTSORT=-2;ALWAYSSORT=YES;"
     "BACKGROUND=C:\\A^,B.PNG,T,2,C,4 5 6;ICONVIEWPOS=10,20,30,40;"},
    {"WPShadow", "SHADOWID=<WP_DRIVES>;"},
};
// Tried only in the newer layout. The older one is tested just with the list above.
constexpr Kind kKindsOfVersion4[] = {
    {"WPProgram", "EXENAME=not there.exe;TEMPLATE=YES;LOCKEDINPLACE=YES;MENUS=LONG;DEFAULTVIEW=SETTINGS;"},
    {"WPFolder",
     "MENUBAR=NO;ICONTEXTVISIBLE=NO;ICONTEXTBACKGROUNDCOLOR=1 2 3;ICONTEXTCOLOR=4 5 6;ICONSHADOWCOLOR=7 8 9;"
     "TREETEXTVISIBLE=NO;TREETEXTCOLOR=9 8 7;TREESHADOWCOLOR=6 5 4;SHOWALLINTREEVIEW=YES;"
     "DETAILSTEXTCOLOR=3 2 1;DETAILSSHADOWCOLOR=0 0 1;DETAILSCLASS=WPFolder;SORTCLASS=WPDataFile;"},
    {"WPDataFile", "NOPRINT=YES;"},
    {"WPProgramFile", "STARTUPDIR=C:\\Desktop;PROGTYPE=WINDOWABLEVIO;PARAMETERS=-v;SET X=Y;MINIMIZED=YES;"},
    {"WPUrl",
     "URL=http://a/^;b;BROWSER=b.exe;PARAMETERS=-p;WORKINGDIR=C:\\;EMAILADDRESS=a@b;NEWSSERVER=n;"
     "INTEGRATEDBROWSER=NO;LOADGRAPHICS=YES;ENABLEPROXY=YES;PROXYGATEWAY=g;ENABLESOCKS=NO;SOCKSSERVER=s;"},
    {"WPHost",
     "HOSTNAME=h;USERNAME=u;ACCOUNT=a;REMOTEDIR=/r;LOCALDIR=C:\\;FILETRANSFERTYPE=ASCII;INCLUDE=*.c;"},
    {"WPStartup", "DEFAULTVIEW=DETAILS;"},
    {"WPTemplates", "DEFAULTVIEW=TREE;"},
    {"WPDrives", "ICONVIEW=NONGRID,MINI;"},
    {"WPProgramGroup", "ICONVIEW=NONFLOWED,INVISIBLE,NORMAL;ICONFONT=6.Tiny;"},
    {"WPNetwork", "TREEVIEW=LINES,VISIBLE,MINI;"},
    {"WPNetgrp", "NETID=LS\\GROUP;"},
    {"WPServer", "NETID=LS\\SERVER;"},
    {"WPNetLink", "SHADOWID=C:\\;NETID=LS\\LINK;"},
    {"WPShadow", "SHADOWID=C:\\TOOL;"},
    {"MMShadow", "SHADOWID=<WP_DRIVE_C>;"},
    {"WPDisk", "DRIVENUM=3;"},
    {"WPPrinter", "QUEUENAME=FILES;JOBDIALOGBEFOREPRINT=YES;"},
    {"WPRPrinter", "NETID=LS\\SERVER\\QUEUE;"},
    {"WPLaunchPad",
     "LPCLOSEDRAWER=NO;LPVERTICAL=YES;LPTEXT=YES;LPSMALLICONS=NO;LPHIDECTLS=YES;LPFLOAT=NO;"
     "LPDRAWERTEXT=YES;LPACTIONSTYLE=MINI;FPOBJECTS=<WP_DRIVES>,C:\\TOOL;DRAWEROBJECTS=2,<WP_CONFIG>;"},
    {"WPPalette", "XCELLCOUNT=1;YCELLCOUNT=20;XCELLWIDTH=3;YCELLHEIGHT=4;XCELLGAP=5;YCELLGAP=6;"},
    {"WPFontPalette", "XCELLCOUNT=2;YCELLCOUNT=1;FONTS=9.Sans,10.Serif;"},
    {"WPColorPalette", "XCELLCOUNT=1;YCELLCOUNT=2;COLORS=0x0000FF,0xABCDEF;"},
    {"WPSchemePalette", "XCELLCOUNT=4;"},
};

// Returns the class name and the tags of an object's record. Omits zeros, which mean the same as missing
// tags, and the button lists of launch pads, because a copy gets new buttons.
std::map<std::string, std::string> Values(HOBJECT object) {
    SavedObjectData record;
    GetClassInfo(HINI_PROFILE, object, &record);
    // The empty key cannot clash with a tag, because the key of a tag contains at least a space
    // and a number.
    std::map<std::string, std::string> values = {{"", record.className}};
    for (const SavedClassBlock& block : record.blocks)
        for (const SavedClassTag& tag : block.tags)
            if (tag.value != std::string(4, '\0') && !(block.name == "WPLaunchPad" && tag.type == tag.kBlock))
                values[block.name + ' ' + std::to_string(tag.number)] = tag.value;
    return values;
}

// Handle tables are kept between calls, so they are dropped first. With an outdated table, the
// path of a file created since then might not be found. A null result becomes "none", because a
// std::string cannot be made from a null pointer.
std::string Settings(HOBJECT object) {
    ResetBlockBuffer();
    const char* setup = pszGetObjectSettings(object, nullptr, false);
    return setup ? setup : "none";
}

// Makes an object, reads its setup string, destroys it and makes another from that string. Both
// must have the same setup string and the same stored values. Comparing the values also catches a
// setting that the string leaves out.
void ExpectRoundTrips(std::span<const Kind> kinds) {
    // Several setup strings name C:\TOOL, as a program and as the target of a shadow.
    Put("C:\\TOOL", "");
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.className);
        // The title contains characters that a setup string must escape with ^, such as a
        // semicolon, quotation marks and ^ itself.
        const std::string given = "TITLE=Caf\x82^; ^\"2^\"^line ^^;" + std::string(kind.setup);
        const HOBJECT first = WinCreateObject(kind.className, "First", given.c_str(), "<WP_DESKTOP>", 0);
        const std::string setup = Settings(first);
        const SetupString keys(given);
        // The semicolons at both ends make the keyword and its value match as a whole. ToolRun
        // serves here just for the message that its Says gives.
        for (const auto& [keyword, value] : keys.Entries())
            EXPECT_TRUE(ToolRun({0, ';' + setup}).Says(';' + keyword + '=' + value + ';'));
        const auto values = Values(first);
        // The first object has to go before the second is made, because both have the same title
        // and folder and, for one kind, the same identifier.
        ASSERT_TRUE(WinDestroyObject(first));
        // TITLE in the setup string has to replace the name Second, or the two setup strings would
        // differ.
        const HOBJECT second = WinCreateObject(kind.className, "Second", setup.c_str(), "<WP_DESKTOP>", 0);
        EXPECT_EQ(Settings(second), setup);
        EXPECT_EQ(Values(second), values);
        WinDestroyObject(second);
    }
}

TEST_F(DeskKit, ASetupStringMakesTheSameObjectAgain) {
    ExpectRoundTrips(kKindsOfAllVersions);
    ExpectRoundTrips(kKindsOfVersion4);
}

// Tests the older layout in another process, because a process reads the version of the system only once.
const Role& onOlderSystem = Role::Define("older", [] {
    // Checks first that the library has chosen the older layout. Otherwise the round trips could
    // pass without testing it.
    EXPECT_TRUE(DeskKitInitTerm(nullptr, kDeskKitLoad) && IsKite() && !IsKite4());
    ExpectRoundTrips(kKindsOfAllVersions);
    // The failures are recorded in this process, so the exit code has to carry them to the parent.
    return int(testing::UnitTest::GetInstance()->Failed());
});

TEST_F(DeskKit, AlsoInTheOlderLayout) {
    // The new profiles are made before the version changes, and the other process starts last, so
    // it finds both.
    LoseProfiles();
    Put("C:\\MACHINE.CFG", "version 20.30\n");
    EXPECT_EQ(Role::Finish(onOlderSystem.Start()).codeResult, 0u);
}

// A script has to register and call the loader first, which makes the other functions known to
// REXX.
constexpr char kLoad[] =
    "call RxFuncAdd 'DeskKitLoadFuncs', 'DESKKIT', 'DeskKitLoadFuncs'; call DeskKitLoadFuncs\n";

TEST_F(DeskKit, AScriptListsAndChangesObjects) {
    Create("WPFolder", "Work", "OBJECTID=<WORK>");
    Create("WPProgram", "Café; one", "OBJECTID=<ONE>;EXENAME=ED", "<WORK>");
    Create("WPHost", "Two", "", "<WORK>");
    Create("WPDataFile", "a", "OBJECTID=<A>", "<WORK>");
    Put("C:\\Desktop\\Work\\b", "");
    // Each say gives one line of the expected text. Without 'files' the folder has two entries,
    // and with it four, as a and b are files. An object without an identifier is given by a text
    // such as all.4, which starts with #. The semicolon in a title comes back as ^;.
    EXPECT_EQ(
        RunScript(kLoad + std::string(R"(
        say DeskKitVersion(1, 2)
        say DeskKitFolderContent('<WORK>', 'in') in.0 in.1 length(in.2)
        say DeskKitFolderContent('C:\Desktop\Work', 'all.', 'files') all.0 all.3 left(all.4, 2)
        say DeskKitFolderContent('<WORK>', 'in', 'F', 'more') in.0 DeskKitFolderContent('<ONE>', 'in')
        say DeskKitQueryObject('<ONE>', 'class', 'title', 'setup', 'where') class title where sign(pos('=ED;', setup))
        say DeskKitSetObjectData(in.2, 'TITLE=Second') DeskKitQueryObject(in.2, , 'title') title
        say DeskKitSetObjectData('<WORK>', 'TITLE=A') DeskKitSetObjectData('<WORK>', 'TITLE=B')
        say DeskKitQueryObject('<A>', , , , 'where') where
        say DeskKitQueryObject('<NONE>') DeskKitQueryObject(all.4) DeskKitSetObjectData('#0', 'TITLE=x')
        say '[' || DeskKitUnloadByTrap(1, 2, 3, 'ab') || DeskKitUnloadByTrap(1, 2, 3, 'long enough') || ']')")),
        "2.00\n1 2 <ONE> 6\n1 4 <A> #3\n1 2 0\n1 WPProgram Café^; one <WORK> 1\n1 1 Second\n1 1\n1 <WORK>\n"
        "0 0 0\n[]\n");
}

TEST_F(DeskKit, WrongCallsAreErrorsOfTheScript) {
    std::string script = kLoad;
    const char* calls[] = {"LoadFuncs 1",
                           "QueryObject",
                           "QueryObject , 'a'",
                           "FolderContent 'a'",
                           "FolderContent 1, 2, ''",
                           "SetObjectData 1, ''",
                           "UnloadByTrap 1, 2, 3"};
    // Each call runs in a routine that traps the syntax error, prints rc and returns, so the
    // script goes on with the next call.
    for (const char* call : calls) script += "call Try \"" + std::string(call) + "\"\n";
    // REXX error 40 means an incorrect call. Seven calls, printed without line breaks, give seven
    // times 40.
    EXPECT_EQ(RunScript(script + "exit\nTry: signal on syntax; interpret 'call DeskKit'arg(1); return\n"
                                 "syntax: call charout , rc; return"),
              "40404040404040");
}

TEST_F(DeskKit, EntriesAreFoundByNumberAndByName) {
    platform::Module* module = platform::LoadModule("DESKKIT.DLL");
    ASSERT_TRUE(module);
    const std::pair<int, const char*> entries[] = {
        {1, "pszGetObjectSettings"}, {12, "GetPrintDestOptions"},   {16, "DumpObjectData"},
        {50, "fGetObjectClass"},     {59, "DeskKitLoadFuncs"},      {68, "_rgLaunchPadObjects"},
        {80, "GetBaseClassString"},  {104, "DeskKitSetObjectData"}, {200, "DeskKitUnloadByTrap"}};
    // The number and the name must lead to the same address.
    for (const auto& [number, name] : entries)
        EXPECT_EQ(ModuleEntry(module, number), ModuleEntry(module, name)) << name;
    // Tries unused numbers too, such as 0, 56, 81 and 299, so an entry added by accident fails the
    // test. The ranges allow 16 + 30 + 3 + 2 = 51 numbers.
    for (int number = 0; number < 300; number++) {
        const bool isThere = (number >= 1 && number <= 16) ||
                             (number >= 50 && number <= 80 && number != 56) ||
                             (number >= 102 && number <= 104) || number == 200 || number == 201;
        EXPECT_EQ(ModuleEntry(module, number) != nullptr, isThere) << number;
    }
    EXPECT_STREQ(reinterpret_cast<const char* (*)()>(ModuleEntry(module, 201))(), "2.12");
}

} // namespace

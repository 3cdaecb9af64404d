// Tests how DESKKIT reads profiles, object records and handle tables with data that the desktop never writes.
#include "desktop/tools/common/test_tools.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/keys/builders.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/deskkit/test_records.h"
#include "platform/spooler/spooler.h"

#include <fcntl.h>

using namespace std::string_literals;
using namespace by_hand;

namespace {

constexpr HOBJECT kAbstract = 0x40000, kDisk = 0x10000; // see the list of base classes in SetUp
constexpr char kPlain[] = "HIDEBUTTON=DEFAULT;MINWIN=DEFAULT;CCVIEW=DEFAULT;";

class Readers : public ToolTest {
protected:
    void SetUp() override {
        dup2(open("/dev/null", O_RDONLY | O_CLOEXEC), STDIN_FILENO); // so that messages do not wait for a key
        Write(user, "PM_Workplace:BaseClass", "ClassList",
              "wpfilesystem\0WPTransient\0Other\0WPAbstract\0\0"s);
        SetTable("PM_Workplace:Handles",
                 Drive("C:") + Node(1, 0, "C:") + Node(2, 1, "Apps") + Node(3, 2, "ED.EXE"));
        ASSERT_TRUE(SetInis(user, system));
    }
    void TearDown() override {
        PrfCloseProfile(user);
        PrfCloseProfile(system);
        ToolTest::TearDown();
    }

    static void Write(HINI profile, const char* application, const char* key, const std::string& value) {
        ASSERT_TRUE(PrfWriteProfileData(profile, application, key, value.data(), value.size()));
    }
    void SetTable(const char* application, const std::string& records) {
        Write(system, application, "BLOCK1", "head" + records);
    }
    void SetObject(const char* key, const std::string& record) {
        Write(user, "PM_Abstract:Objects", key, record);
    }

    static std::string Path(HOBJECT object) {
        std::string path;
        return PathFromObject(HINI_PROFILE, object, &path) ? path : "none";
    }
    static std::string Keys(const std::string& record) {
        return deskkit::SetupStringOf(kAbstract | 0x2A, SavedObjectData(record));
    }

    const HINI user = PrfOpenProfile("C:\\USER.INI"), system = PrfOpenProfile("C:\\SYSTEM.INI");
};

TEST_F(Readers, KindsAndPathsFollowTheProfiles) {
    EXPECT_EQ(MakeAbstractHandle(5), kAbstract | 5);
    EXPECT_TRUE(IsObjectDisk(kDisk | 5));
    EXPECT_STREQ(GetBaseClassString(0x30001), "Other");
    EXPECT_STREQ(GetBaseClassString(1), "Unknow baseclass!");
    EXPECT_EQ(Path(kDisk | 1) + " " + Path(kDisk | 3), "C: C:\\Apps\\ED.EXE");
    EXPECT_EQ(Path(kAbstract | 3) + " " + Path(kDisk | 4), "none none");

    // A record can be split between two blocks. Blocks after a missing one are not read.
    const std::string table = "head" + Node(1, 0, "D:") + Node(3, 1, "new") + Node(3, 1, "twin") +
                              Node(4, 5, "a") + Node(5, 4, "b") + Node(6, 9, "orphan");
    Write(system, "Second", "block2", table.substr(50));
    Write(system, "Second", "BLOCK1", table.substr(0, 50));
    Write(system, "Second", "BLOCK4", Node(7, 1, "late"));
    Write(system, "PM_Workplace:ActiveHandles", "HandlesAppName", "Second\0"s);
    EXPECT_EQ(Path(kDisk | 3), "D:\\new");
    for (int number : {4, 6, 7}) EXPECT_EQ(Path(kDisk | number), "none") << number;

    std::vector<uint8_t> inUse(0x10000);
    std::string path;
    uint16_t parent = 0;
    EXPECT_TRUE(GetPartName(table, 3, &path, &parent, inUse.data()));
    EXPECT_TRUE(parent == 1 && inUse[1] && inUse[3] && !inUse[4]);
    EXPECT_FALSE(GetPartName("head" + Node(1, 0, "D:") + "JUNK" + Node(3, 1, "new"), 3, &path));

    testing::internal::CaptureStderr();
    EXPECT_FALSE(SetInis(system, system));
    EXPECT_TRUE(ToolRun({0, testing::internal::GetCapturedStderr()}).Says("Unable to read base Classes"));
    EXPECT_TRUE(IsObjectDisk(kDisk | 5));
}

TEST_F(Readers, ValuesFillTheCallersBuffer) {
    const SavedObjectData record(
        Record("X", Block("Other", Text(6, "no")) +
                        Block("wpobject", Text(6, "<ID>") + List(12, {{4, "abcdefg"}}))));
    char buffer[7] = "......";
    EXPECT_EQ(GetGenObjectValue(record, "WPObject", 6, buffer, 5), 3);
    EXPECT_EQ(std::string(buffer, 6), "<ID>\0."s);
    EXPECT_TRUE(GetGenObjectValueSubValue(record, "WPObject", 12, 4, buffer, 6));
    EXPECT_STREQ(buffer, "abcdef");
    EXPECT_FALSE(GetGenObjectValueSubValue(record, "WPObject", 12, 5, buffer, 6));
    testing::internal::CaptureStderr();
    EXPECT_EQ(GetGenObjectValue(record, "WPObject", 6, buffer, 4), 0);
    EXPECT_TRUE(ToolRun({0, testing::internal::GetCapturedStderr()})
                    .Says("Error: WPObject - tag 6, buffer too small in GetGenObjectValue"));
    EXPECT_STREQ(buffer, "");

    // If the stored length is wrong, the last six bytes of the record must not be read as a block.
    std::string lying = Record("X", Block("A", Long(1, 1)), Block("B", ""));
    EXPECT_EQ(SavedObjectData(lying.replace(0, 4, U32(9999))).blocks.size(), 1u);
}

TEST_F(Readers, AttributesOfEveryType) {
    const std::pair<std::string, std::string> cases[] = {
        {"\xFD\xFF\5\0hello, more"s, "hello"},
        {"\xFC\xFFtext\0more"s, "text\0"s},
        {"\xFC\xFF\0"s, ""},
        {"\xDF\xFF\0\0\2\0\xFD\xFF\1\0a\xFD\xFF\2\0xy"s, "a\0xy\0"s},
        {"\xDF\xFF\0\0\1\0\xDF\xFF\0\0\0\0"s, ""},
        {"\xDE\xFF\0\0\1\0\xFD\xFF\1\0a"s, ""},
        {"\xFE\xFF\6\0short"s, ""},
        {"\xFE\xFF" + U16(20001) + std::string(20001, 'x'), ""},
    };
    for (const auto& [stored, value] : cases)
        EXPECT_EQ(deskkit::DecodeAttribute(stored), value) << stored.size();

    std::string value;
    EXPECT_TRUE(SetEAValue("C:\\USER.INI", ".NOTE", EAT_ASCIIZ, "abc") &&
                GetEAValue("C:\\USER.INI", ".NOTE", &value));
    EXPECT_EQ(value, "abc\0"s);
    EXPECT_TRUE(SetEAValue("C:\\USER.INI", ".NOTE", EAT_ASCIIZ, ""));
    EXPECT_FALSE(GetEAValue("C:\\USER.INI", ".NOTE", &value) || GetEAValue("C:\\NONE", ".NOTE", &value));
}

TEST_F(Readers, NamesAndLocations) {
    Put("C:\\Apps\\ED.EXE", "");
    Put("C:\\WP ROOT. SF", "1234" + Record("RootClass", ""));
    SetEAValue("C:\\Apps", ".CLASSINFO", EAT_BINARY,
               "1234" + Record("WPFolder", Block("WPObject", Text(6, "<APPS>"))));
    Write(user, "PM_Abstract:FldrContent", "3", U32(0x1002A));
    Write(user, "PM_Abstract:FldrContent", "1", U32(7) + U32(0x2A));
    Write(user, "PM_Abstract:FldrContent", "2", U32(0x2A));
    std::string name;
    EXPECT_TRUE(fGetObjectClass(kDisk | 1, &name) && name == "RootClass");
    EXPECT_TRUE(GetObjectLocation(kDisk | 3, &name) && name == "<APPS>");
    EXPECT_FALSE(GetObjectLocation(kDisk | 1, &name) || GetObjectLocation(kAbstract | 9, &name));

    SetObject("2A", Record("WPShadow", Block("WPShadow", Long(104, kDisk | 3))));
    EXPECT_STREQ(pszGetObjectSettings(kAbstract | 0x2A, nullptr, true),
                 "Class: WPShadow\nClassdata from WPShadow:\nSHADOWID=C:\\Apps\\ED.EXE;Location: C:\\");
    EXPECT_EQ(pszGetObjectSettings(kAbstract | 9, nullptr, false), nullptr);
    EXPECT_STREQ(DumpObjectData(kAbstract | 9), "OBJECT 40009 : No classdata found!");
}

std::vector<std::pair<std::string, std::string>> RecordsAndKeys() {
    const std::string background = Fixed(2935, 14, {{4, 0x00010203}, {8, '\'' | '4' << 16}, {12, 2}});
    const std::pair<std::string, std::string> blocks[] = {
        {Block("WPObject",
               Long(7, 0x3042) + Long(2, 17) + Long(8, 2) + Long(9, 1) + Long(10, 2) + Text(6, "<OLD>")),
         "NOMOVE=YES;NODELETE=YES;NODROP=YES;MENUS=SHORT;HELPPANEL=17;HIDEBUTTON=NO;MINWIN=VIEWER;CCVIEW=YES;"
         "OBJECTID=<OLD>;"},
        {Block("WPObject",
               Fixed(11, 32, {{0, 300}, {12, 0x20C00}, {28, 3}}) + List(12, {{0, "x"}, {1, "<NEW>"}})),
         "NORENAME=YES;NOSETTINGS=YES;LOCKEDINPLACE=YES;MENUS=LONG;MENUS=DEFAULT;"s + kPlain +
             "DEFAULTVIEW=300;OBJECTID=<NEW>;"},
        {Block("WPObject", Fixed(11, 32, {{0, 5}, {28, 2}}) + List(12, {})),
         "MENUS=DEFAULT;"s + kPlain + "DEFAULTVIEW=DEFAULT;"},
        {Block("WPAbstract", Text(1, "A\r\nb \"c\";d^  ")), "TITLE=A^b ^\"c^\"^;d^^;"},
        {Block("WPAbstract", Text(1, "a\n;NODELETE=YES\n")), "TITLE=a^ ^;NODELETE=YES;"},
        {Block("wpabstract", Text(1, "Case counts")), ""},
        {Block("WPProgramRef", Long(2, 0xFFFF) + Long(4, 1) + Long(1, 12) + Text(3, "/k a;b^") +
                                   Tag(4, 6, "PATH=a;b,c\0TWO=x\r\ny\0\0"s) + Fixed(7, 40, {{0, 0x8400}})),
         "EXENAME=*;STARTUPDIR=C:\\;PROGTYPE=WIN;PARAMETERS=/k a^;b^^;SET PATH=a^;b^,c;SET "
         "TWO=x,y;NOAUTOCLOSE=YES;"
         "MINIMIZED=YES;ASSOCTYPE=Plain Text,C Code,,;"},
        {Block("WPProgramRef", Fixed(11, 28, {{0, 3}, {4, 2}, {12, 99}}) + List(10, {{0, "no"}, {1, "-x"}})),
         "EXENAME=C:\\Apps\\ED.EXE;STARTUPDIR=C:\\Apps;PARAMETERS=-x;ASSOCTYPE=Plain Text,C Code,,;"},
        {Block("WPProgramFile", Fixed(10, 20, {{4, 3}}) + List(11, {{0, "p"}}) + Tag(4, 5, "A=1\0\0"s)),
         "PROGTYPE=PM;PARAMETERS=p;SET A=1;ASSOCTYPE=Plain Text,C Code,,;"},
        {Block("WPFolder", Long(2900, 0x00304004) + Text(2904, "9.Free") + Long(2901, 0x400001) +
                               Long(13, 4) + Text(2908, "8.Small") + Fixed(2929, 24, {{0, -2}, {4, 1}}) +
                               background),
         "ICONFONT=9.Free;TREEVIEW=LINES,INVISIBLE;DETAILSFONT=8.Small;WORKAREA=YES;DEFAULTSORT=-2;"
         "ALWAYSSORT=YES;"
         "BACKGROUND=(none),S,2,C,1 2 3;ICONVIEWPOS=0,50,25,100;"},
        {Block("WPFolder", Fixed(2931, 84,
                                 {{0, 0x31},
                                  {4, 0x20},
                                  {24, 0xFFFFFF01},
                                  {32, 0x010203},
                                  {44, 0xFFFFFFEF},
                                  {48, 0xFFFFFFDD},
                                  {60, 1},
                                  {68, 1},
                                  {72, 0xFFFFFFD0},
                                  {76, 0xFFFFFFD0}}) +
                               List(2932, {{0, "7.Text"}, {7, "xx"}, {8, "Sorter"}, {9, " x          x "}}) +
                               Long(2939, 1)),
         "ICONVIEW=FLOWED,INVISIBLE,MINI;ICONFONT=7.Text;TREEVIEW=NOLINES,VISIBLE,MINI;DETAILSTODISPLAY=;"
         "SORTCLASS=Sorter;SORTBYATTR=0,2,3,4,5,6,7,8,9,10,11;MENUBAR=YES;ICONTEXTVISIBLE=NO;ICONTEXTCOLOR=1 "
         "2 3;"
         "SHOWALLINTREEVIEW=YES;DETAILSSHADOWCOLOR=0 0 0;ICONVIEWPOS=0,50,25,100;"},
        {Block("WPDesktop", ""), "AUTOLOCKUP=YES;LOCKUPAUTODIM=NO;LOCKUPFULLSCREEN=NO;LOCKUPONSTARTUP=YES;"
                                 "LOCKUPTIMEOUT=7;LOCKUPBACKGROUND=A.BMP,T,3,I;"},
        {Block("WPHost", Text(1, "") + Text(3, "secret") + Text(4, "") + Text(5, "/pub") + Long(7, 3)),
         "HOSTNAME=;REMOTEDIR=/pub;FILETRANSFERTYPE=BINARY;"},
        {Block("WPUrl", Text(1, "http://a/;b") + Long(26, 0x23) + Long(25, 0x31) + Text(16, "gate")),
         "URL=http://a/^;b;INTEGRATEDBROWSER=YES;ENABLEPROXY=NO;PROXYGATEWAY=gate;ENABLESOCKS=YES;"
         "DEFAULTENABLEPROXY=YES;DEFAULTNEWSSERVER=;"},
        {Block("WPServer", Text(1, "LS\\ONE")) + Block("WPDisk", Long(1, 3)), "NETID=LS\\ONE;DRIVENUM=3;"},
        {Block("PrintDest", Long(5, 0) + Text(13, "FAR") + Long(9, 0)),
         "QUEUENAME=FAR;JOBDIALOGBEFOREPRINT=NO;"},
        {Block("WPLaunchPad", Long(502, 1) + Long(508, 9) + Long(0, 2) +
                                  Tag(4, 1, U32(kAbstract | 9) + U32(kAbstract | 7)) + Long(2, 1) +
                                  Long(4, 99) + Tag(4, 5, U32(kAbstract | 7))),
         "LPVERTICAL=YES;LPACTIONSTYLE=NORMAL;FPOBJECTS=C:\\Apps;DRAWEROBJECTS=2,C:\\Apps;"},
        {Block("TD01", ""), "ADDTRAY=Work^, home,C:\\Apps;"},
    };
    std::vector<std::pair<std::string, std::string>> cases;
    for (const auto& [block, keys] : blocks) cases.push_back({Record("Any", block), keys});
    const std::string grid = Long(1000, 0xFFFFFFFF) + Long(1001, 2);
    cases.push_back({Record("WPFontPalette", Block("WPPalette", grid + Fixed(1052, 144, {{60, 'B'}}) +
                                                                    Fixed(1050, 144, {{60, 'A'}}))),
                     "XCELLCOUNT=4294967295;YCELLCOUNT=2;FONTS=A,B;"});
    cases.push_back(
        {Record("WPColorPalette", Block("WPPalette", Long(1000, 1) + Long(1001, 1) +
                                                         Fixed(1050, 8, {{4, 0xFF}}) + Fixed(1051, 8, {}))),
         "XCELLCOUNT=1;YCELLCOUNT=1;COLORS=0x0000FF;"});
    return cases;
}

std::string TrayFile(bool inUse, std::string name, uint32_t count, const std::string& handles) {
    name.resize(33);
    return std::string{'\x55', inUse} + "..." + name + U32(count) + handles;
}

TEST_F(Readers, EveryKindOfBlockGivesItsKeys) {
    SetObject("7", Record("WPShadow", Block("WPShadow", Long(104, kDisk | 2))));
    Write(user, "PMWP_ASSOC_TYPE", "Plain Text",
          "7\0"s
          "262186\0"s);
    Write(user, "PMWP_ASSOC_TYPE", "Other", "2621860\0"s);
    Write(user, "PMWP_ASSOC_TYPE", "C Code", "262186\0"s);
    Write(user, "PM_Workplace:FolderPos", "262186@10",
          std::string(18, '\0') + U16(-5) + U16(384) + U16(256) + U16(999));
    Write(user, "PM_Lockup", "LockupOptions",
          Fixed(46, {{2, 1}, {4, 7}, {26, 1}, {39, 1}, {42, '3'}, {44, 3}}));
    Write(user, "PM_Lockup", "LockupBitmap", "A.BMP\0"s);
    for (const char* key : {"DefaultNewsServer", "DefaultBrowserExe"})
        Write(user, "WPURLDEFAULTSETTINGS", key, "\0"s);
    Write(user, "WPURLDEFAULTSETTINGS", "ProxyEnabled", "1\0"s);
    Put("C:\\OS2\\DLL\\dock0.cfg", TrayFile(false, "Unused", 0, ""));
    Put("C:\\OS2\\DLL\\dock3.cfg", TrayFile(true, "Cut", 0x40000001, U32(kAbstract | 7)));
    Put("C:\\OS2\\DLL\\dock15.cfg", TrayFile(true, "Work, home", 2, U32(kAbstract | 9) + U32(kAbstract | 7)));

    testing::internal::CaptureStderr();
    for (const auto& [record, keys] : RecordsAndKeys()) EXPECT_EQ(Keys(record), keys);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "DESKKIT: TrayBar: cannot read from C:\\OS2\\DLL\\DOCK3.CFG\nPress any key...\n");
    EXPECT_EQ(std::vector(_rgLaunchPadObjects, _rgLaunchPadObjects + 4),
              std::vector<HOBJECT>({kAbstract | 7, kAbstract | 7, kAbstract | 7, 0}));
}

TEST_F(Readers, APrinterHasTheKeysOfItsQueue) {
    std::vector<PrintPortInfo> ports;
    SplEnumPort(nullptr, &ports);
    const PrintDeviceInfo device = {
        .name = "KITDEV", .logicalAddress = ports.at(0).name, .drivers = "PSCRIPT"};
    const PrintQueueInfo queue = {.name = "KITQ",
                                  .priority = 7,
                                  .startTime = 65,
                                  .untilTime = 1439,
                                  .type = PRQ3_TYPE_RAW,
                                  .printers = "KITDEV",
                                  .driverName = "PSCRIPT"};
    ASSERT_EQ(SplCreateDevice(nullptr, &device), SPLERR_NONE);
    ASSERT_EQ(SplCreateQueue(nullptr, &queue), SPLERR_NONE);
    EXPECT_EQ(Keys(Record("WPPrinter", Block("PrintDest", Text(3, "KITQ")))),
              "QUEUENAME=KITQ;APPDEFAULT=NO;PRINTERSPECIFICFORMAT=YES;PRINTWHILESPOOLING=NO;QSTARTTIME=01:05;"
              "QSTOPTIME=23:59;QUEUEDRIVER=PMPRINT;PRINTDRIVER=PSCRIPT;PRIORITY=7;" +
                  (ports[0].name == "FILE" ? "OUTPUTTOFILE=YES;"
                                           : "OUTPUTTOFILE=NO;PORTNAME=" + ports[0].name + ';'));
}

TEST_F(Readers, TheDumpShowsEveryTagAndStopsWhenItIsFull) {
    const std::string tags =
        Long(1, 0xBEEF) + Text(2, "hi") + Tag(4, 3, "0123456789abcdef\0\n\aZ"s) + Tag(9, 4, "");
    EXPECT_EQ(deskkit::DumpOf(SavedObjectData(Record("C", Block("B", tags)))),
              "CLASS: C\nAB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB \n"
              "\nCLASSDATA : B LenData  : 51\n"
              "Tag    1 ( 4 bytes):Long : 0000BEEF\n"
              "Tag    2 ( 3 bytes):Text : hi\n"
              "Tag    3 (20 bytes):Block:\n"
              "30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 66   0123456789abcdef\n"
              "00 0A 07 5A " +
                  std::string(36, ' ') +
                  "  ...Z\n"
                  "Tag    4 ( 0 bytes):Unknown tagformat 9\n"
                  "Additional data:\n65 6E 64 " +
                  std::string(39, ' ') + "  end\n\n");
    const std::string full = deskkit::DumpOf(SavedObjectData(Record("C", "", std::string(20000, 'x'))));
    EXPECT_EQ(full.substr(full.find('*')), "*** INTERNAL BUFFER FULL ***");
    EXPECT_NEAR(full.find('*'), 32768 + 10, 10);
}

// Reads records that are cut off or have a wrong byte. A record that is cut off may lose keys, but not an
// identifier that is still complete.
TEST_F(Readers, CutAndLyingRecordsAreReadAsFarAsTheyGo) {
    testing::internal::CaptureStderr();
    for (const auto& [record, keys] : RecordsAndKeys())
        for (size_t at = 0; at < record.size(); at++) {
            if (keys.starts_with("QUEUENAME")) break; // each call would query the printers of the host
            Keys(record.substr(0, at));
            Keys(std::string(record).replace(at, 1, "\xFF"));
        }
    testing::internal::GetCapturedStderr();
    const std::string record = Record("X", Block("WPObject", Text(6, "<ID>") + Text(99, "something long")));
    std::string id;
    EXPECT_TRUE(GetObjectID(SavedObjectData(record.substr(0, record.size() - 9)), &id) && id == "<ID>");
}

} // namespace

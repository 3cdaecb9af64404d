// Tests the functions for objects with a real shell that has no windows. The functions at the beginning read
// what the shell has stored, and share no code with it.
#include "platform/desktop/objects.h"

#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/last_error.h"
#include "platform/control/processes/test_process.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/requests.h"
#include "platform/desktop/reset.h"
#include "platform/profile/changes.h"
#include "platform/profile/profile.h"
#include "platform/spooler/spooler.h"

#include <fcntl.h>
#include <fstream>
#include <linux/fs.h>
#include <map>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <thread>

using namespace std::string_literals;
namespace fs = std::filesystem;

namespace {

// Reads a little-endian number: the loop runs from the highest byte down, so the bytes 34 12 with
// a width of 2 give 0x1234. The width may be at most 4, the size of the result. A record that is
// too short makes at() throw, which fails the test instead of comparing stray memory.
uint32_t At(const std::string& bytes, size_t offset, size_t width = 4) {
    uint32_t number = 0;
    while (width--) number = number << 8 | uint8_t(bytes.at(offset + width));
    return number;
}

// The size goes in as the room in the buffer, and the value is cut to what comes back in it, so
// zeros inside a value are kept. A missing key and an empty value both give an empty string, and
// several tests use that to show that an entry is gone.
std::string Value(const char* application, const std::string& key, HINI profile = HINI_USERPROFILE) {
    std::string value(0x10000, '\0');
    uint32_t size = uint32_t(value.size());
    return PrfQueryProfileData(profile, application, key.c_str(), value.data(), &size) ? value.substr(0, size)
                                                                                       : "";
}

// The user profile names an object by the low 16 bits of its handle, in capital hexadecimal digits
// without leading zeros: 0x2001A becomes "1A". The high word is lost, so a key alone does not tell
// what kind of object it belongs to.
std::string KeyOf(HOBJECT object) {
    char key[8];
    snprintf(key, sizeof key, "%X", object & 0xFFFF);
    return key;
}

// The buffer starts as an empty string and the result of the query is not checked, so the tests
// expect "" for an object that has been destroyed.
std::string PathOf(HOBJECT object) {
    char path[1024] = "";
    WinQueryObjectPath(object, path, sizeof path);
    return path;
}

// Returns the values in an object's record. The key of a value has the form "block tag". The class has the
// key "".
std::map<std::string, std::string> Tags(HOBJECT object) {
    // A record begins with a four-byte offset at which its blocks end. The class name with its
    // zero and 16 more bytes follow, then the blocks.
    std::string record = Value("PM_Abstract:Objects", KeyOf(object));
    // Handles with the high word 3 belong to files and folders, whose record is in an attribute of
    // the file after four other bytes. Erasing from position 0 is also valid for an empty string,
    // so a file without a record ends in the empty result below.
    if (object >> 16 == 3) record = platform::AttributeData(PathOf(object), ".CLASSINFO").erase(0, 4);
    if (record.empty()) return {};
    // The loops rely on this offset as their limit, so a wrong one should show up here first.
    EXPECT_LT(At(record, 0), record.size());
    std::map<std::string, std::string> tags = {{"", &record[4]}};
    // There is no step in this loop because the inner loop moves the same position on. For the
    // class WPProgram, with nine letters, the first block starts at 4 + 9 + 1 + 16 = 30.
    for (size_t at = 4 + tags[""].size() + 1 + 16; at < At(record, 0);) {
        const std::string block = &record[at + 4];
        // A block has a header of four bytes, with the length of its data at offset 2, then its
        // name with a zero. That makes 5 bytes plus the name before the data.
        const size_t end = at + 5 + block.size() + At(record, at + 2, 2);
        // Inside a block, an entry has six bytes before its data: the tag is at offset 2 and the
        // length at offset 4. An entry with four bytes of data therefore takes ten bytes.
        for (at += 5 + block.size(); at < end; at += 6 + At(record, at + 4, 2))
            tags[block + " " + std::to_string(At(record, at + 2, 2))] =
                record.substr(at + 6, At(record, at + 4, 2));
    }
    return tags;
}

// Builds a path from the table of handles in the system profile by going from a node to its parent
// until the parent's number is 0. With the nodes C:, Desktop and A, the calls return "C:",
// "C:\Desktop" and "C:\Desktop\A". A full handle can be passed too, because just its low 16 bits
// are compared. An unknown number gives "".
std::string NodePath(uint32_t number) {
    // The table's application name is itself a value in the profile. The search covers its value
    // BLOCK1 and no other.
    const std::string application = Value("PM_Workplace:ActiveHandles", "HandlesAppName", HINI_SYSTEMPROFILE);
    const std::string nodes = Value(application.c_str(), "BLOCK1", HINI_SYSTEMPROFILE);
    // The nodes start after four bytes and have two forms. One marked D has 20 bytes before a
    // string that ends with a zero. Others have 32 bytes before the name, with the length of the
    // name at offset 30. Both sizes count the closing zero, hence 21 and 33.
    for (size_t at = 4; at < nodes.size();
         at += nodes[at] == 'D' ? 21 + strlen(&nodes[at + 20]) : 33 + At(nodes, at + 30, 2))
        if (nodes[at] == 'N' && At(nodes, at + 6, 2) == (number & 0xFFFF))
            return (At(nodes, at + 8, 2) ? NodePath(At(nodes, at + 8, 2)) + '\\' : "") + &nodes[at + 32];
    return "";
}

// By default, an identifier that is already in use makes the creation fail, so a test that means
// to replace or update an object has to say so.
HOBJECT Create(const char* className, const char* title, const std::string& setup = "",
               const char* location = "<WP_DESKTOP>", uint32_t ifExists = CO_FAILIFEXISTS) {
    return WinCreateObject(className, title, setup.c_str(), location, ifExists);
}

// Converts a drive path to a path of the host. Where a test needs a file name exactly as written,
// for example in Japanese, it converts the folder and appends the name with a slash, so that the
// name itself is not converted.
std::string Host(const std::string& path) { return *platform::HostPath(path); }

// Returns the first line of what a program writes to a named pipe. Waits until the program has closed the
// pipe, because the next reader could otherwise be connected to it.
std::string ReadPipe(const std::string& path) {
    // Opening a named pipe for reading blocks until somebody opens it for writing, so the tests
    // need no other wait for the program to start. If it writes no line break, the whole text is
    // returned.
    std::ifstream pipe(Host(path));
    const std::string text(std::istreambuf_iterator<char>(pipe), {});
    return text.substr(0, text.find('\n'));
}

// Gives each test a machine of its own. The shell runs as a separate process that is started by
// the first call that needs it, so files which it reads at its start must be written before that
// call.
class Objects : public testing::Test {
protected:
    // The shell has to end before the machine is cleared, because it works with the files and
    // profiles that are being removed.
    void TearDown() override {
        platform::LeaveDesktop();
        ClearMachine();
    }
    // Just ends the shell. The next call that needs one starts it, and until then a test can
    // change files and profiles without a running shell. What is found afterwards must have come
    // from storage and not from the shell's memory.
    static void Restart() { platform::LeaveDesktop(); }
};

// Covers the awkward parts of a setup string: ^; stands for a semicolon inside a value, so the
// parameters are a;b and the variable is A=1;2. The filter list has a space before *.Y and empty
// entries at its end, and *.Y must still be stored without the space.
constexpr char kProgram[] =
    "OBJECTID=<P>;EXENAME=C:\\TOOL;PARAMETERS=a^;b;STARTUPDIR=C:\\;PROGTYPE=PM;NODELETE=YES;"
    "MINWIN=DESKTOP;MAXIMIZED=YES;SET A=1^;2;ASSOCFILTER=*.X, *.Y,,;";

TEST_F(Objects, AProgramIsStoredInTheNewerLayout) {
    // The program file must exist before the object is created, because a name that cannot be
    // found is refused and not stored.
    std::ofstream(Host("C:\\TOOL")) << "";
    const HOBJECT program = Create("WPProgram", "Two\nlines", kProgram);
    auto tags = Tags(program);
    EXPECT_EQ(tags[""], "WPProgram");
    // The suffix s keeps the zeros in a literal. Without it the expected text would end before its
    // first zero, and the closing zero in the record would count as a difference.
    EXPECT_EQ(tags["WPAbstract 1"], "Two\nlines\0"s);
    EXPECT_EQ(At(tags["WPObject 11"], 12), 0x40u);
    EXPECT_EQ(At(tags["WPObject 11"], 16), 3u);
    // Strings are kept as a list: a two-byte number, the text with its zero, and 0xFFFF as the
    // end. An object without an identifier has just the two end bytes, as the copied file in
    // HandlesOutlastMovesAndRestarts shows.
    EXPECT_EQ(tags["WPObject 12"], "\1\0<P>\0\xFF\xFF"s);
    EXPECT_EQ(NodePath(At(tags["WPProgramRef 11"], 0)), "C:\\TOOL");
    EXPECT_EQ(NodePath(At(tags["WPProgramRef 11"], 4)), "C:");
    EXPECT_EQ(At(tags["WPProgramRef 11"], 12), 3u);
    EXPECT_EQ(tags["WPProgramRef 10"], "\1\0a;b\0\xFF\xFF"s);
    EXPECT_EQ(tags["WPProgramRef 6"], "A=1;2\0\0"s);
    EXPECT_EQ(At(tags["WPProgramRef 7"], 0, 2), 0x800u);
    EXPECT_EQ(Value("PMWP_ASSOC_FILTER", "*.Y"), std::to_string(program) + '\0');
    EXPECT_EQ(At(Value("PM_Workplace:Location", "<P>"), 0), program);
    // The list of a folder's contents has four bytes for an object, with the low word of its
    // handle. The newest object is at the end.
    const std::string content = Value("PM_Abstract:FldrContent", KeyOf(WinQueryObject("<WP_DESKTOP>")));
    EXPECT_EQ(At(content, content.size() - 4), program & 0xFFFF);
}

TEST_F(Objects, AnOlderSystemStoresATagForEachSetting) {
    // The shell takes the version from this file when it starts, so the file must be there before
    // the first Create. It is removed before the restart, so the second shell has the newer
    // version and still has to write the record in the layout that it finds there.
    std::ofstream(Host("C:\\MACHINE.CFG")) << "version 20.30\n";
    const HOBJECT program = Create("WPProgram", "Old", kProgram);
    fs::remove(Host("C:\\MACHINE.CFG"));
    Restart();
    ASSERT_TRUE(WinSetObjectData(program, "CCVIEW=NO")); // it keeps the older layout
    auto tags = Tags(program);
    EXPECT_FALSE(tags.contains("WPObject 11") || tags.contains("WPProgramRef 11"));
    // Here the identifier is plain text without the list around it, and the program further down
    // is a path instead of a node's number.
    EXPECT_EQ(tags["WPObject 6"], "<P>\0"s);
    EXPECT_EQ(At(tags["WPObject 7"], 0), 0x40u);
    EXPECT_EQ(At(tags["WPObject 9"], 0), 2u);
    EXPECT_EQ(tags["WPProgramRef 9"], "C:\\TOOL\0"s);
    EXPECT_EQ(tags["WPProgramRef 3"], "a;b\0"s);
}

// A slash cannot be part of a file name, so the folder is called A!B on the disk and the title as
// typed goes into the attribute .LONGNAME.
TEST_F(Objects, AFolderKeepsItsLooksInAttributes) {
    const HOBJECT folder = Create("WPFolder", "A/B",
                                  "ICONVIEW=FLOWED,MINI;ICONFONT=9.Sans;ICONTEXTCOLOR=1 2 3;"
                                  "BACKGROUND=(none),T,2,C,4 5 6;ALWAYSSORT=YES;ICONPOS=50,25");
    EXPECT_EQ(NodePath(folder), "C:\\Desktop\\A!B");
    EXPECT_EQ(platform::AttributeData(PathOf(folder), ".LONGNAME"), "A/B");
    auto tags = Tags(folder);
    // The mask picks four bits: 0x10 and 0x20 must be set, 1 and 4 must be clear. The other bits
    // are not tested.
    EXPECT_EQ(At(tags["WPFolder 2931"], 0) & 0x35, 0x30u);
    // The first of the three colour numbers is in the highest place, so 1 2 3 becomes 0x010203. In
    // the bytes of the record the order is the reverse, as 6 5 4 shows for the background.
    EXPECT_EQ(At(tags["WPFolder 2931"], 32), 0x010203u);
    EXPECT_EQ(tags["WPFolder 2932"], "\1\0"
                                     "9.Sans\0\xFF\xFF"s);
    // The literal is in two parts because \0 directly followed by the digit 3 would be read as the
    // single octal escape \03.
    EXPECT_EQ(tags["WPFolder 2935"].substr(4, 9), "\6\5\4\0'\0"
                                                  "3\0\2"s);
    EXPECT_EQ(At(tags["WPFolder 2929"], 4), 1u);
    // Position entries follow after 21 bytes: x, y, then class and name. The bytes 00 02 00 00 are
    // 512 and C0 00 00 00 are 192, which is 50 percent of 1024 and 25 percent of 768.
    EXPECT_EQ(platform::AttributeData("C:\\Desktop", ".ICONPOS").substr(21),
              "\0\2\0\0\xC0\0\0\0WPFolder:DA!B\0"s);
}

// Setup strings give positions in whole percent, which are about ten pixels. If another icon's position
// rounds to the same percentage, the new icon gets exactly its row or column.
TEST_F(Objects, IconsOfABackupStayInTheirRowsAndColumns) {
    // Builds an entry for an object that is not a file: after the colon comes A and the handle's
    // key, where a folder has D and its file name.
    const auto entry = [](uint32_t x, uint32_t y, HOBJECT object) {
        return platform::Bytes(x, 4) + platform::Bytes(y, 4) + "WPProgram:A" + KeyOf(object) + '\0';
    };
    const HOBJECT first = Create("WPProgram", "1", "OBJECTID=<X>"), second = Create("WPProgram", "2");
    Restart();
    // On the area of 1024 by 768, 116 is 11.3 percent and 584 is 76.04, while 8 is 0.78 percent
    // and 496 is 64.6. Cut to whole numbers they give 11,76 and 0,64, the positions set below. The
    // attribute must then stay the same to the byte, although 11 percent alone would be 113
    // pixels.
    const std::string places = std::string(21, '\0') + entry(116, 584, first) + entry(8, 496, second);
    platform::SetAttributeData("C:\\Desktop", ".ICONPOS", EAT_BINARY, places);
    EXPECT_TRUE(WinSetObjectData(first, "ICONPOS=11,76") && WinSetObjectData(second, "ICONPOS=0,64"));
    EXPECT_EQ(platform::AttributeData("C:\\Desktop", ".ICONPOS"), places);

    // The third icon takes its column from the first (11 percent, 116) and its row from the second
    // (64 percent, 496). Nothing is at 12 or 75 percent, so the fourth is calculated: 122.88
    // becomes 123, and 75 percent of 768 is 576. The replacement gets the place of the object that
    // it replaces.
    const HOBJECT third = Create("WPProgram", "3", "ICONPOS=11,64"),
                  fourth = Create("WPProgram", "4", "ICONPOS=12,75"),
                  replaced = Create("WPProgram", "1", "OBJECTID=<X>;ICONPOS=11,76", "<WP_DESKTOP>",
                                    CO_REPLACEIFEXISTS);
    const std::string after = platform::AttributeData("C:\\Desktop", ".ICONPOS");
    for (const std::string& wanted :
         {entry(116, 496, third), entry(123, 576, fourth), entry(116, 584, replaced)})
        EXPECT_NE(after.find(wanted), after.npos);
}

TEST_F(Objects, HandlesOutlastMovesAndRestarts) {
    const HOBJECT outer = Create("WPFolder", "Outer", "OBJECTID=<OUTER>"),
                  other = Create("WPFolder", "Other");
    const HOBJECT file = Create("WPDataFile", "file", "OBJECTID=<FILE>", "<OUTER>");
    const HOBJECT program = Create("WPProgram", "Tool", "", "<OUTER>");
    const HOBJECT shadow = WinCreateShadow(file, other);
    // Moving the program out and back must not cost it its handle, which is still used for it
    // after the restart.
    EXPECT_TRUE(WinMoveObject(program, other) && WinMoveObject(program, outer));
    EXPECT_EQ(WinMoveObject(outer, other), outer);
    EXPECT_FALSE(WinMoveObject(other, outer)); // into a folder inside it
    EXPECT_TRUE(WinSetObjectData(file, "TITLE=renamed"));
    const HOBJECT copy = WinCopyObject(outer, WinQueryObject("<WP_DESKTOP>"));
    Restart();
    // The path is written in other cases than the real one, since a search by path must ignore
    // case.
    EXPECT_EQ(WinQueryObject("c:\\desktop\\other\\OUTER\\renamed"), file);
    EXPECT_EQ(WinQueryObject("<FILE>"), file);
    // A program is not a file. Its path consists of the path of its folder and its title, and a
    // shadow's path ends with the current title of its target.
    EXPECT_EQ(PathOf(program), "C:\\Desktop\\Other\\Outer\\Tool");
    EXPECT_EQ(PathOf(shadow), "C:\\Desktop\\Other\\renamed");
    // Four bytes are one entry. The copy contains a file and a program, but files are found in the
    // folder itself and just the program is listed.
    EXPECT_EQ(Value("PM_Abstract:FldrContent", KeyOf(copy)).size(), 4u);
    EXPECT_EQ(Tags(WinQueryObject("C:\\Desktop\\Outer\\renamed"))["WPObject 12"], "\xFF\xFF");

    EXPECT_TRUE(WinDestroyObject(outer));
    // Saving serves as a test of existence, since it fails for a handle that no longer belongs to
    // an object. The shadow was outside the deleted folder, but it goes together with its target.
    for (HOBJECT gone : {file, program, shadow}) EXPECT_FALSE(WinSaveObject(gone));
    EXPECT_EQ(Value("PM_Workplace:Location", "<FILE>") + Value("PM_Abstract:Objects", KeyOf(shadow)), "");
}

TEST_F(Objects, AShadowFollowsAFileThatHasTakenThePlaceOfItsTarget) {
    const HOBJECT shadow = WinCreateShadow(Create("WPDataFile", "report"), Create("WPFolder", "Links"));
    // The file is deleted without the shell's knowledge, so the shadow is left with a path that
    // leads nowhere. Once another file gets this name, the shadow belongs to that file and follows
    // its next change of name to "final".
    fs::remove(Host("C:\\Desktop\\report"));
    const HOBJECT file = Create("WPDataFile", "new");
    for (const char* title : {"report", "final"}) {
        ASSERT_TRUE(WinSetObjectData(file, (std::string("TITLE=") + title).c_str()));
        EXPECT_EQ(PathOf(shadow), std::string("C:\\Desktop\\Links\\") + title);
    }
}

// Makes a file undeletable, or makes it deletable again. Returns false if this user or this file system
// cannot do that.
bool KeepFromBeingDeleted(const std::string& hostPath, bool isKept) {
    // The flags are read first and written back with one bit changed, so that the file keeps its
    // others. Linux refuses to delete an immutable file even for root, which ordinary permissions
    // would not achieve.
    const platform::Descriptor file(open(hostPath.c_str(), O_RDONLY | O_CLOEXEC));
    int flags = 0;
    if (!file || ioctl(*file, FS_IOC_GETFLAGS, &flags) != 0) return false;
    flags = isKept ? flags | FS_IMMUTABLE_FL : flags & ~FS_IMMUTABLE_FL;
    return ioctl(*file, FS_IOC_SETFLAGS, &flags) == 0;
}

TEST_F(Objects, BelongToTheWholeFolderIfAMoveCannotDeleteAFileOfTheOriginal) {
    // This is another file system than the one with the desktop, so the move cannot be a simple
    // rename: it has to copy the folder and then delete the original. The process number keeps
    // test runs at the same time apart.
    const fs::path memory = "/dev/shm/vellixa" + std::to_string(getpid());
    const std::string drive = platform::DrivePath(memory.string());
    const HOBJECT folder = Create("WPFolder", "Work", "OBJECTID=<WORK>"),
                  tool = Create("WPProgram", "Tool", "", "<WORK>");
    for (const char* name : {"/1", "/2", "/3"}) std::ofstream(Host("C:\\Desktop\\Work") + name) << "text";
    const HOBJECT shadow =
        WinCreateShadow(WinQueryObject("C:\\Desktop\\Work\\1"), WinQueryObject("<WP_DESKTOP>"));
    const std::string kept = Host("C:\\Desktop\\Work\\2");
    // Skipping leaves the test at once, so this comes before the folder in memory is created,
    // which would otherwise remain.
    if (!KeepFromBeingDeleted(kept, true)) GTEST_SKIP() << "only root can do this, on some file systems";
    fs::create_directory(memory);
    // The move reports failure because file 2 could not be deleted, but by then the copy is
    // complete and file 1 is gone from the original. Handles, identifier and shadow must therefore
    // lead to the copy. What is left of the original counts as a separate folder, which can be
    // destroyed without harm to <WORK>.
    EXPECT_FALSE(WinMoveObject(folder, WinQueryObject(drive.c_str())));
    EXPECT_FALSE(fs::exists(Host("C:\\Desktop\\Work\\1")));
    KeepFromBeingDeleted(kept, false);
    EXPECT_TRUE(WinDestroyObject(WinQueryObject("C:\\Desktop\\Work")));
    EXPECT_EQ(PathOf(WinQueryObject("<WORK>")), drive + "\\Work");
    EXPECT_EQ(PathOf(tool), drive + "\\Work\\Tool");
    EXPECT_EQ(PathOf(shadow), "C:\\Desktop\\1");
    fs::remove_all(memory);
}

// An alias replaces a name that the code page cannot express. Earlier versions stored some paths differently:
// names that only look like an alias were stored unchanged, and some aliases consisted of digits.
TEST_F(Objects, AFolderKeepsItsHandleFromBeforeItHadItsAlias) {
    const HOBJECT other = Create("WPFolder", "Other"), file = Create("WPDataFile", "file");
    for (const auto& [name, storedName] :
         {std::pair{"akta~original", "akta~original"}, {"κεμβα", "~32272771"}}) {
        // The folder is made directly on the host, so no handle for it exists yet. The test then
        // enters the stored name into the table itself, in the way an earlier version would have
        // left it, while no shell is running.
        fs::create_directory(Host("C:\\Desktop") + '/' + name);
        Restart();
        const std::string path = std::string("C:\\Desktop\\") + storedName;
        platform::desktop::Profile system(HINI_SYSTEMPROFILE);
        platform::desktop::HandleTable table(system);
        const uint16_t stored = table.Enter(path);
        ASSERT_TRUE(table.Save(&system));
        const HOBJECT folder = WinQueryObject(path.c_str());
        EXPECT_EQ(uint16_t(folder), stored);
        EXPECT_TRUE(WinCreateShadow(file, folder));
        const HOBJECT copy = WinCopyObject(folder, other);
        // The shadow is the one object in the folder. It must be listed under the old handle and
        // arrive in the copy, which fails if the folder is known under two handles.
        EXPECT_EQ(Value("PM_Abstract:FldrContent", KeyOf(folder)).size() / 4, 1u);
        EXPECT_EQ(Value("PM_Abstract:FldrContent", KeyOf(copy)).size() / 4, 1u);
    }

    // A file whose real name equals the alias of another file does not get the handle of that other file.
    const std::string alias = "~32JHS1EB.pdf";
    std::ofstream(Host("C:\\Desktop") + "/東京.pdf") << "the user's";
    const HOBJECT real = WinQueryObject(("C:\\Desktop\\" + alias).c_str());
    std::ofstream(Host("C:\\Desktop") + '/' + alias) << "another";
    // The name of the second file goes through DrivePath, which converts a host name to a path for
    // the shell. Using the alias as it stands would ask for the first file again.
    const std::string impostor = platform::DrivePath(Host("C:\\Desktop") + '/' + alias);
    EXPECT_TRUE(real);
    EXPECT_NE(WinQueryObject(impostor.c_str()), real);
}

// While a folder is being moved to another drive, it exists in both places. Objects that are put into the new
// folder meanwhile must be kept.
TEST_F(Objects, AFolderKeepsWhatWasPutThereBeforeItHadArrived) {
    const HOBJECT folder = Create("WPFolder", "Old", "OBJECTID=<OLD>");
    Create("WPFolder", "New", "OBJECTID=<NEW>");
    const HOBJECT early = Create("WPProgram", "Early", "", "<NEW>");
    Create("WPProgram", "Own", "", "<OLD>");
    // Just the empty directory goes. The program in it exists in the profiles alone, so they still
    // list it under the path that the other folder is about to take.
    fs::remove(Host("C:\\Desktop\\New"));
    EXPECT_TRUE(WinSetObjectData(folder, "TITLE=New"));
    EXPECT_EQ(PathOf(early), "C:\\Desktop\\New\\Early");
    // The renamed folder keeps its own handle and now lists both programs, the one it had and the
    // one that was waiting at the new path.
    EXPECT_EQ(Value("PM_Abstract:FldrContent", KeyOf(folder)).size() / 4, 2u);
}

TEST_F(Objects, ACopyBesideTheOriginalGetsANumberHoweverLongTheName) {
    const HOBJECT file =
        Create("WPDataFile", (std::string(125, '\x82') + ".txt").c_str()); // 254 bytes of UTF-8
    const HOBJECT copy = WinCopyObject(file, WinQueryObject("<WP_DESKTOP>"));
    EXPECT_TRUE(PathOf(copy).ends_with("\x82 2.txt"));
}

TEST_F(Objects, ACopyOfALinkToAFolderLeavesTheObjectsInTheFolderAlone) {
    Create("WPFolder", "Real", "OBJECTID=<REAL>");
    const HOBJECT letters = Create("WPFolder", "Letters", "OBJECTID=<LETTERS>", "<REAL>");
    // The target is relative to the folder that contains the link, so it leads to the folder Real
    // beside it. Copying the link must not treat the objects in Real as its own, and the
    // identifier of Letters shows that they were left as they were.
    fs::create_directory_symlink("Real", Host("C:\\Desktop") + "/Link");
    EXPECT_TRUE(WinCopyObject(WinQueryObject("C:\\Desktop\\Link"), WinQueryObject("<WP_DESKTOP>")));
    EXPECT_EQ(Tags(letters)["WPObject 12"], "\1\0<LETTERS>\0\xFF\xFF"s);
}

TEST_F(Objects, TheLastHandlesAreForWhatTheUserCreates) {
    ASSERT_TRUE(Create("WPFolder", "First"));
    Restart();
    platform::desktop::Profile system(HINI_SYSTEMPROFILE);
    platform::desktop::HandleTable table(system);
    // Numbers of nodes have 16 bits, so there are at most 65,536. With 61,000 used up, a file that
    // is merely looked up gets no handle and an error is set, while an object that the user
    // creates still gets one.
    for (int i = 0; i < 61'000; i++) table.Enter("C:\\Many\\" + std::to_string(i));
    ASSERT_TRUE(table.Save(&system));
    std::ofstream(Host("C:\\File")) << "text";
    EXPECT_FALSE(WinQueryObject("C:\\File"));
    EXPECT_EQ(platform::TakeLastError(), uint32_t(WPERR_INI_FILE_WRITE));
    EXPECT_TRUE(Create("WPFolder", "Second"));
}

TEST_F(Objects, AnIdentifierThatExistsFailsReplacesOrUpdates) {
    const HOBJECT first = Create("WPProgram", "First", "OBJECTID=<X>");
    Create("WPDataFile", "Letter", "OBJECTID=<LETTER>");
    // The refusals cover an identifier in use, one without angle brackets, a location that is a
    // program, a missing folder, an unknown flag, a class that cannot be created and a shadow
    // without a target.
    const struct {
        const char *className, *setup, *location;
        uint32_t ifExists, error;
    } refusals[] = {
        {"WPProgram", "OBJECTID=<X>", "<WP_DESKTOP>", CO_FAILIFEXISTS, WPERR_ALREADY_EXISTS},
        {"WPProgram", "OBJECTID=X", "<WP_DESKTOP>", CO_FAILIFEXISTS, WPERR_INVALID_OBJECTID},
        {"WPProgram", "", "<X>", CO_FAILIFEXISTS, WPERR_INVALID_FOLDER},
        {"WPDataFile", "OBJECTID=<LETTER>", "C:\\Missing", CO_REPLACEIFEXISTS, WPERR_INVALID_FOLDER},
        {"WPProgram", "", "<WP_DESKTOP>", 3, WPERR_INVALID_FLAGS},
        {"WPObject", "", "<WP_DESKTOP>", CO_FAILIFEXISTS, WPERR_INVALID_CLASS},
        {"WPShadow", "OBJECTID=<X>;SHADOWID=<NONE>", "<WP_DESKTOP>", CO_REPLACEIFEXISTS,
         WPERR_INVALID_OBJECT},
    };
    for (const auto& [className, setup, location, ifExists, error] : refusals) {
        EXPECT_FALSE(Create(className, "Second", setup, location, ifExists));
        EXPECT_EQ(platform::TakeLastError(), error) << className << " " << setup;
    }
    // An update returns the existing handle and changes its title. This also shows that the
    // refused shadow above, which was to replace <X>, did not delete the owner first.
    EXPECT_EQ(Create("WPProgram", "Third", "OBJECTID=<X>", "<WP_DESKTOP>", CO_UPDATEIFEXISTS), first);
    EXPECT_EQ(PathOf(first), "C:\\Desktop\\Third");
    const HOBJECT last = Create("WPProgram", "Last", "OBJECTID=<X>", "<WP_DESKTOP>", CO_REPLACEIFEXISTS);
    EXPECT_EQ(WinQueryObject("<X>"), last);
    EXPECT_FALSE(WinSaveObject(first));

    // Another object can take over the identifier, and keeps it when the earlier owner is deleted.
    const HOBJECT heir = Create("WPProgram", "Heir");
    EXPECT_TRUE(WinSetObjectData(heir, "OBJECTID=<X>"));
    // Taking over an identifier must remove it from the record of the earlier owner too. Otherwise
    // two records would claim it.
    EXPECT_EQ(Value("PM_Abstract:Objects", KeyOf(last)).find("<X>"), std::string::npos);
    EXPECT_TRUE(WinDestroyObject(last));
    EXPECT_EQ(WinQueryObject("<X>"), heir);
}

TEST_F(Objects, ClassesComeFromLibrariesAndTheirDataOutlastThem) {
    EXPECT_FALSE(WinRegisterObjectClass("Faulty", "sample_classes"));
    EXPECT_FALSE(WinRegisterObjectClass("Counter", "no_such_library"));
    EXPECT_FALSE(WinDeregisterObjectClass("WPFolder"));
    ASSERT_TRUE(WinRegisterObjectClass("Counter", "sample_classes") &&
                WinRegisterObjectClass("Note", "sample_classes"));
    std::vector<OBJCLASS> classes;
    ASSERT_TRUE(WinEnumObjectClasses(&classes));
    EXPECT_EQ(classes.back().className + " " + classes.back().moduleName, "Note sample_classes");

    // The class Note takes over files by the ending of their names, whatever their case. The
    // object has to be saved before its class can be read, because a file that is merely looked up
    // has no record.
    std::ofstream(Host("C:\\A.note")) << "";
    EXPECT_TRUE(WinSaveObject(WinQueryObject("C:\\A.NOTE")));
    EXPECT_EQ(Tags(WinQueryObject("C:\\A.NOTE"))[""], "Note");

    const HOBJECT counter = Create("Counter", "Sheep", "COUNT=2");
    ASSERT_TRUE(WinDeregisterObjectClass("Counter"));
    Restart();
    // Without its library the object still accepts a title, but COUNT means nothing to it and the
    // stored 2 must survive. Once the class is back, COUNT=3 is added to it and the title shows 5.
    // If the 100 had been counted, it would be 105.
    EXPECT_TRUE(WinSetObjectData(counter, "TITLE=Goats;COUNT=100"));
    ASSERT_TRUE(WinRegisterObjectClass("Counter", "sample_classes"));
    Restart();
    EXPECT_TRUE(WinSetObjectData(counter, "COUNT=3"));
    EXPECT_EQ(PathOf(counter), "C:\\Desktop\\Goats 5");
}

TEST_F(Objects, ALibraryThatFaultsIsLeftOutUntilItIsRegisteredAgain) {
    ASSERT_TRUE(WinRegisterObjectClass("Counter", "sample_classes"));
    const HOBJECT counter = Create("Counter", "Sheep", "COUNT=2");
    // The call in which the library faults fails, but the shell goes on. From then on the object
    // behaves like one of the class above its own, so its title has no number. After the class is
    // registered again, the count of 2 reappears from the record.
    EXPECT_FALSE(WinSetObjectData(counter, "FAULT=YES"));
    EXPECT_TRUE(WinSetObjectData(counter, "FAULT=YES;TITLE=Goats")); // now without its own class
    EXPECT_EQ(PathOf(counter), "C:\\Desktop\\Goats");
    ASSERT_TRUE(WinRegisterObjectClass("Counter", "sample_classes"));
    Restart();
    EXPECT_EQ(PathOf(counter), "C:\\Desktop\\Goats 2");
}

TEST_F(Objects, ASearchComesInBlocksAndDoesNotFollowALinkRound) {
    ASSERT_TRUE(WinRegisterObjectClass("Finder", "sample_classes"));
    fs::create_directories(Host("C:\\Desktop\\q1\\q2\\q3"));
    // The link is in q2 and leads to q1, the folder above. A search that followed it would find q2
    // and q3 again and again.
    fs::create_directory_symlink("..", Host("C:\\Desktop\\q1\\q2\\back"));
    std::string deep = Host("C:\\Desktop") + "/deep";
    for (int i = 0; i < 150; i++) deep += "/d";
    fs::create_directories(deep + "/q5"); // deeper than a search goes
    Create("WPProgram", "q4");            // of another class
    // The sample class puts what it has found into its title. The pattern ignores case and matches
    // three folders. The plus sign marks where a new block begins.
    EXPECT_EQ(PathOf(Create("Finder", "", "FIND=Q?")), "C:\\Desktop\\q1q2+q3");
}

TEST_F(Objects, APrinterMakesAndSetsItsQueue) {
    const HOBJECT printer =
        Create("WPPrinter", "Hall", "QUEUENAME=HALL;OUTPUTTOFILE=YES;PRINTDRIVER=RASTER;QSTARTTIME=08:30");
    ASSERT_TRUE(WinSetObjectData(printer, "PRIORITY=7;PRINTWHILESPOOLING=NO;PRINTERSPECIFICFORMAT=YES"));
    PrintQueueInfo queue;
    ASSERT_EQ(SplQueryQueue(nullptr, "HALL", &queue), SPLERR_NONE);
    EXPECT_EQ(std::tie(queue.comment, queue.driverName, queue.startTime, queue.priority, queue.type),
              std::tuple("Hall", "RASTER", 510, 7, PRQ3_TYPE_RAW));
    // The driver does not exist, so no printer is created, and the device that would belong to it
    // must not be left behind.
    EXPECT_FALSE(Create("WPPrinter", "Wrong", "QUEUENAME=WRONG;PRINTDRIVER=NONE"));
    PrintDeviceInfo device;
    EXPECT_EQ(SplQueryDevice(nullptr, "WRONG", &device), SPLERR_NO_DEVICE);
}

TEST_F(Objects, AnAddressOpensInItsBrowserUnlessItCouldBeASwitch) {
    ASSERT_EQ(mkfifo(Host("C:\\Out").c_str(), 0600), 0);
    fs::create_directories(Host("C:\\") + "/http:");
    std::ofstream(Host("C:\\") + "/http:/a b") << "page";
    const HOBJECT address = Create("WPUrl", "Page",
                                   "URL=--help;DEFAULTBROWSER=Z:\\bin\\cp;DEFAULTPARAMETERS=%* Out;"
                                   "WORKINGDIR=C:\\;DEFAULTENABLEPROXY=YES");
    EXPECT_EQ(Value("WPURLDEFAULTSETTINGS", "ProxyEnabled"), "1\0"s);
    // As an argument, --help would be a switch of the browser and not an address, so opening must
    // be refused.
    EXPECT_FALSE(WinOpenObject(address, OPEN_DEFAULT));
    ASSERT_TRUE(WinSetObjectData(address, "URL=http://a b;OPEN=DEFAULT"));
    std::string copied;
    std::ifstream(Host("C:\\Out")) >> copied;
    EXPECT_EQ(copied, "page");
}

TEST_F(Objects, PadsPalettesAndSecondIconsAreStored) {
    const HOBJECT pad =
        Create("WPLaunchPad", "Pad",
               "FPOBJECTS=<WP_DRIVES>,<NONE>,<WP_PROMPTS>;DRAWEROBJECTS=2,<WP_PRINTERSFOLDER>");
    const HOBJECT copy = WinCopyObject(pad, WinQueryObject("<WP_DESKTOP>"));
    const HOBJECT shadow = At(Tags(pad)["WPLaunchPad 5"], 0);
    EXPECT_EQ(At(Tags(pad)["WPLaunchPad 0"], 0), 2u);
    EXPECT_EQ(PathOf(shadow), "C:\\Nowhere\\Printers");
    ASSERT_TRUE(WinDestroyObject(pad));
    EXPECT_EQ(PathOf(shadow), "");
    EXPECT_EQ(PathOf(At(Tags(copy)["WPLaunchPad 5"], 0)), "C:\\Nowhere\\Printers");

    const HOBJECT colors = Create("WPColorPalette", "Two", "XCELLCOUNT=2;COLORS=0x010203,0x040506");
    // The second colour, 0x040506, is in tag 1051, lowest byte first. With two colours there is no
    // tag 1052 until AUTOSETUP fills the palette.
    EXPECT_EQ(Tags(colors)["WPPalette 1051"], "\x8\0\0\0\6\5\4\0"s);
    EXPECT_FALSE(Tags(colors).contains("WPPalette 1052"));
    ASSERT_TRUE(WinSetObjectData(colors, "AUTOSETUP=YES"));
    EXPECT_TRUE(Tags(colors).contains("WPPalette 1052") && At(Tags(colors)["WPPalette 1001"], 0) > 1);

    const HOBJECT first = Create("WPFolder", "One", "ICONNRESOURCE=1,3,PMWP");
    const std::string icon = platform::AttributeData(PathOf(first), ".ICON1");
    // A PNG file has one byte before the letters PNG, hence the offset 1.
    ASSERT_EQ(icon.substr(1, 3), "PNG");
    // The file name contains a comma on purpose: in ICONNFILE just the first comma separates, and
    // the rest belongs to the path.
    std::ofstream(Host("C:\\A,B.ICO")) << icon;
    EXPECT_EQ(platform::AttributeData(PathOf(Create("WPFolder", "Two", "ICONNFILE=1,C:\\A,B.ICO")), ".ICON1"),
              icon);
}

TEST_F(Objects, TheCopyOfALaunchPadHasEachDrawerAtTheSameButton) {
    const HOBJECT deleted = Create("WPProgram", "Old", "OBJECTID=<OLD>");
    const HOBJECT pad =
        Create("WPLaunchPad", "Pad", "FPOBJECTS=<OLD>,<WP_DRIVES>;DRAWEROBJECTS=2,<WP_PROMPTS>");
    // The drawer belongs to the second button. When the object of the first button is deleted, the
    // copy must keep an empty place for it, so that the list still has two entries of four bytes.
    // If the gap were closed, Drives would become the first button and its drawer would be at the
    // wrong number.
    ASSERT_TRUE(WinDestroyObject(deleted));
    auto tags = Tags(WinCopyObject(pad, WinQueryObject("<WP_DESKTOP>")));
    ASSERT_EQ(tags["WPLaunchPad 1"].size(), 8u);
    EXPECT_EQ(PathOf(At(tags["WPLaunchPad 1"], 4)), "C:\\Nowhere\\Drives");
    EXPECT_EQ(PathOf(At(tags["WPLaunchPad 5"], 0)), "C:\\Nowhere\\Command Prompts");
}

TEST_F(Objects, AFileOpensWithItsProgramAndItsNameIsOneArgument) {
    const struct {
        std::string name, program;
    } cases[] = {{"a b; $(c) 'd'.x", "EXENAME=Z:\\bin\\cp;PARAMETERS=%* Out"},
                 {"a \"b\".x", "EXENAME=Z:\\bin\\cp;PARAMETERS=\"%*\" Out"},
                 {"Žluťoučký kůň.x", "EXENAME=Z:\\bin\\dd;PARAMETERS=\"if=%*\" of=Out"}};
    ASSERT_EQ(mkfifo(Host("C:\\Out").c_str(), 0600), 0);
    for (const auto& [name, program] : cases) {
        std::ofstream(Host("C:\\") + "/" + name) << "text\n";
        const HOBJECT file = WinQueryObject(platform::DrivePath(Host("C:\\") + "/" + name).c_str());
        // No program is associated with the file yet, so opening fails. This also checks that the
        // opener of the previous round, destroyed at the end of the loop, has lost its
        // association.
        EXPECT_FALSE(WinSetObjectData(file, "OPEN=DEFAULT"));
        const HOBJECT opener =
            Create("WPProgram", "Copy", (program + ";STARTUPDIR=C:\\;ASSOCFILTER=*.X").c_str());
        ASSERT_TRUE(WinSetObjectData(file, "OPEN=DEFAULT")) << name;
        EXPECT_EQ(ReadPipe("C:\\Out"), "text");
        EXPECT_TRUE(Tags(file).empty()); // opening the file has stored nothing
        WinDestroyObject(opener);
    }
}

TEST_F(Objects, AFileInTheWorkingFolderReplacesNoProgramThatIsFoundElsewhere) {
    ASSERT_EQ(mkfifo(Host("C:\\Out").c_str(), 0600), 0);
    std::ofstream(Host("C:\\Text")) << "copied";
    // A script writes its own name to the pipe, so the output tells which program ran: "copied"
    // comes from the real cp, which copies the file Text. The second script is in a folder that is
    // literally called "Z:", a trap for a path that is looked up without being converted.
    for (const std::string script : {"cp", "Z:/bin/cp", "Tool", "Inner/Tool"}) {
        const fs::path file = fs::path(Host("C:\\")) / script;
        fs::create_directories(file.parent_path());
        std::ofstream(file) << "#!/bin/sh\necho " + script + " >Out\n";
        fs::permissions(file, fs::perms::owner_all);
    }
    // The scripts Tool and Inner\Tool are expected to run, because nothing of that name is found
    // elsewhere.
    const std::pair<const char*, const char*> cases[] = {
        {"cp", "copied"}, {"Z:\\bin\\cp", "copied"}, {"Tool", "Tool"}, {"Inner\\Tool", "Inner/Tool"}};
    for (const auto& [name, expected] : cases) {
        const HOBJECT program =
            Create("WPProgram", "Program", "EXENAME="s + name + ";PARAMETERS=Text Out;STARTUPDIR=C:\\");
        ASSERT_TRUE(WinOpenObject(program, OPEN_DEFAULT)) << name;
        EXPECT_EQ(ReadPipe("C:\\Out"), expected) << name;
        WinDestroyObject(program);
    }
}

TEST_F(Objects, AResetSwitchesAllProcessesToOtherProfiles) {
    ASSERT_TRUE(Create("WPProgram", "Early", "OBJECTID=<EARLY>"));
    PRFPROFILE first, now;
    ASSERT_TRUE(PrfQueryProfile(&first));
    const PRFPROFILE copies = {"C:\\USER.INI", "C:\\SYSTEM.INI"};
    // The profiles are copied as files, so what is still in memory must be written to them first.
    for (HINI profile : {HINI_USERPROFILE, HINI_SYSTEMPROFILE}) PrfSyncProfile(profile);
    fs::copy(Host(first.userName), Host(copies.userName));
    EXPECT_FALSE(PrfReset(&copies)); // the system profile is missing
    fs::copy(Host(first.systemName), Host(copies.systemName));
    // Created after the copies were made, this object exists in the first profiles alone. <OTHER>
    // further down exists in the copies alone. The two together tell which profiles are in use.
    ASSERT_TRUE(Create("WPProgram", "Late", "OBJECTID=<LATE>"));

    ASSERT_TRUE(PrfReset(&copies)); // asks the shell, which ends
    EXPECT_TRUE(PrfQueryProfile(&now) && now == copies);
    EXPECT_TRUE(WinQueryObject("<EARLY>") && !WinQueryObject("<LATE>"));
    ASSERT_TRUE(Create("WPProgram", "Other", "OBJECTID=<OTHER>"));
    Restart();
    ASSERT_TRUE(PrfReset(&first)); // while no shell is running
    EXPECT_TRUE(WinQueryObject("<LATE>") && !WinQueryObject("<OTHER>"));

    ASSERT_TRUE(PrfReset(&copies));
    // The first round takes the user profile away, the second brings it back. The shell ends
    // before each change, so the next query makes it choose its profiles again.
    for (const auto& [from, to] :
         {std::pair(copies.userName, "C:\\AWAY.INI"s), {"C:\\AWAY.INI", copies.userName}}) {
        Restart();
        fs::rename(Host(from), Host(to));
        // The first profiles are used again, even after the missing file has come back.
        EXPECT_TRUE(WinQueryObject("<LATE>") && !WinQueryObject("<OTHER>"));
    }
}

TEST_F(Objects, WhatTheDesktopIsStoredInStaysWhereItIs) {
    const HOBJECT folder = Create("WPFolder", "Folder");
    for (const std::string& path :
         {"C:\\OS2\\OS2.INI"s, "C:\\OS2\\OS2SYS.INI"s, "C:\\OS2\\EA.DB"s, "C:\\OS2"s}) {
        // The profiles, the file with the attributes and the folder that contains them must refuse
        // to be deleted, moved or renamed. The three calls are joined by ||, so one success is
        // enough to fail.
        const HOBJECT object = WinQueryObject(path.c_str());
        EXPECT_FALSE(WinDestroyObject(object) || WinMoveObject(object, folder) ||
                     WinSetObjectData(object, "TITLE=Other"))
            << path;
    }
    EXPECT_TRUE(WinDestroyObject(folder));
}

TEST_F(Objects, DamageIsLeftAloneAndNothingIsConfirmedThatWasNotStored) {
    const HOBJECT program = Create("WPProgram", "Tool");
    const std::string record = Value("PM_Abstract:Objects", KeyOf(program));
    // Without its last nine bytes the record no longer agrees with the lengths stored in it. The
    // shell must refuse to change the object and leave the record as it is, to the byte, instead
    // of saving what it could still read.
    const std::string cut = record.substr(0, record.size() - 9);
    PrfWriteProfileData(HINI_USERPROFILE, "PM_Abstract:Objects", KeyOf(program).c_str(), cut.data(),
                        uint32_t(cut.size()));
    Restart();
    EXPECT_FALSE(WinSetObjectData(program, "TITLE=New"));
    EXPECT_EQ(Value("PM_Abstract:Objects", KeyOf(program)), cut);

    Restart();
    // Directories with these names are in the way when the user profile is written. Create must
    // then report the error and not return a handle for an object that would be gone after the
    // next start.
    for (const char* file : {"OS2.INI$", ".OS2.INI.log"}) fs::create_directory(Host("C:\\OS2\\"s + file));
    EXPECT_FALSE(Create("WPProgram", "Lost", "", "C:\\Desktop"));
    EXPECT_EQ(platform::TakeLastError(), WPERR_INI_FILE_WRITE);
}

// If a folder that the desktop needs is missing at a start, the desktop creates an empty one. When the old
// folder is back, all objects in it must still be known.
TEST_F(Objects, WhatIsMissingForOneStartKeepsItsObjects) {
    const HOBJECT folder = Create("WPFolder", "Folder");
    std::vector<HOBJECT> programs;
    // One program is on the desktop, one in the hidden folder and one in a folder of the desktop,
    // so each round below takes away the place of at least one of them.
    for (const char* location : {"<WP_DESKTOP>", "<WP_NOWHERE>", "C:\\Desktop\\Folder"})
        programs.push_back(Create("WPProgram", "Tool", "", location));
    for (const std::string missing : {"Desktop", "Nowhere", "Desktop/Folder"}) {
        Restart();
        const std::string place = Host("C:\\" + missing), away = place + " away";
        fs::rename(place, away);
        // Starts a shell while the folder is away, and makes it write to the profiles. This is the
        // moment at which it could drop the entries of what it does not find.
        EXPECT_TRUE(Create("WPProgram", "New", "", "<WP_DESKTOP>"));
        Restart();
        fs::remove(place); // the empty folder that the desktop has made, if any
        fs::rename(away, place);
        EXPECT_EQ(WinQueryObject("C:\\Desktop\\Folder"), folder);
        for (HOBJECT program : programs) EXPECT_TRUE(WinSaveObject(program)) << missing;
        char path[300];
        EXPECT_TRUE(WinQueryObjectPath(programs[2], path, sizeof path));
        EXPECT_STREQ(path, "C:\\Desktop\\Folder\\Tool");
    }
}

TEST_F(Objects, HomeFollowsARenamedOrMovedAccountAndElseStaysWhereTheUserPutIt) {
    // HOME belongs to the whole test process, so the old value is kept and put back at the end.
    const std::string homes = Host("C:\\") + "/homes/", before = getenv("HOME") ? getenv("HOME") : "/";
    fs::create_directories(homes + "ann");
    // HOME must be set before the shell starts, since the shell takes it from its environment.
    // Returns the path that the shadow <WP_HOME> has stored as its target.
    const auto homeAfterStart = [&](const std::string& account) {
        setenv("HOME", (homes + account).c_str(), 1);
        Restart();
        Create("WPFolder", account.c_str()); // starts the shell
        return NodePath(At(Tags(WinQueryObject("<WP_HOME>"))["WPShadow 104"], 0));
    };
    fs::create_directory(homes + "ann/letters");
    EXPECT_EQ(homeAfterStart("ann"), "C:\\homes\\ann");
    // These two refer to a folder inside the home folder, one by the number of a node and one by a
    // path as text. Both have to be changed when the account's folder gets another name.
    const HOBJECT link = Create("WPShadow", "Letters", "SHADOWID=C:\\homes\\ann\\letters");
    const HOBJECT folder = Create("WPFolder", "Pictures", "BACKGROUND=C:\\homes\\ann\\letters,N,1,I");
    fs::rename(homes + "ann", homes + "anna");
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\anna");
    EXPECT_EQ(NodePath(At(Tags(link)["WPShadow 104"], 0)), "C:\\homes\\anna\\letters");
    EXPECT_STREQ(Tags(folder)["WPFolder 2934"].c_str(), "C:\\homes\\anna\\letters");
    // The home folders are somewhere else now, as on another computer.
    fs::create_directory(homes + "staff");
    fs::rename(homes + "anna", homes + "staff/anna");
    EXPECT_EQ(homeAfterStart("staff/anna"), "C:\\homes\\staff\\anna");
    EXPECT_EQ(NodePath(At(Tags(link)["WPShadow 104"], 0)), "C:\\homes\\staff\\anna\\letters");
    fs::rename(homes + "staff/anna", homes + "anna");
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\anna");
    // The user has chosen a folder of the same name on a drive that is not connected at one start.
    fs::create_directories(homes + "stick/anna");
    EXPECT_TRUE(WinSetObjectData(WinQueryObject("<WP_HOME>"), "SHADOWID=C:\\homes\\stick\\anna"));
    fs::rename(homes + "stick", homes + "away");
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\stick\\anna");
    fs::remove_all(homes + "away");
    fs::create_directory(homes + "work");
    EXPECT_TRUE(WinSetObjectData(WinQueryObject("<WP_HOME>"), "SHADOWID=C:\\homes\\work"));
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\work");
    // When the folder that the user has chosen is deleted, the shadow leads to the home folder again.
    // Comments on files in the home folder are kept.
    const auto comment = [] { return platform::AttributeData("C:\\homes\\anna\\letters", ".COMMENTS"); };
    platform::SetAttributeData("C:\\homes\\anna\\letters", ".COMMENTS", EAT_ASCII, "private");
    fs::remove(homes + "work");
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\anna");
    EXPECT_EQ(comment(), "private");
    EXPECT_EQ(NodePath(At(Tags(link)["WPShadow 104"], 0)), "C:\\homes\\anna\\letters");
    fs::rename(homes + "anna", homes + "away"); // missing during one start
    // There is no home folder during this start, so the result is not compared. What counts is
    // that references and comments are intact at the next one.
    homeAfterStart("anna");
    fs::rename(homes + "away", homes + "anna");
    EXPECT_EQ(homeAfterStart("anna"), "C:\\homes\\anna");
    EXPECT_EQ(comment(), "private");
    EXPECT_EQ(NodePath(At(Tags(link)["WPShadow 104"], 0)), "C:\\homes\\anna\\letters");
    // The user has chosen a folder that is readable but not writable, unless root runs this test. The shadow
    // keeps leading to it.
    EXPECT_TRUE(WinSetObjectData(WinQueryObject("<WP_HOME>"), "SHADOWID=Z:\\usr"));
    // More steps up than the path has levels end at the root, so HOME becomes /tmp wherever the
    // test's drive is.
    EXPECT_EQ(homeAfterStart("../../../../../../../../../tmp"), "Z:\\usr");
    setenv("HOME", before.c_str(), 1);
}

TEST_F(Objects, TheGuidesAreFoundAfterTheProgramsHaveMoved) {
    const auto guideAfterStart = [] {
        Restart();
        Create("WPFolder", "New"); // starts the shell
        return NodePath(At(Tags(WinQueryObject("<WP_GUIDE>"))["WPShadow 104"], 0));
    };
    const std::string guide = guideAfterStart(), old = "C:\\desktop.pdf";
    std::ofstream(Host(old)) << "old";
    // Makes the shadow lead to another file that then disappears, as it would when the programs
    // have moved. The next start must find the current guide.
    EXPECT_TRUE(WinSetObjectData(WinQueryObject("<WP_GUIDE>"), ("SHADOWID=" + old).c_str()));
    EXPECT_EQ(guideAfterStart(), old);
    fs::remove(Host(old));
    EXPECT_EQ(guideAfterStart(), guide);
}

// A drive that can disappear, like a USB stick.
class AwayDrive {
public:
    AwayDrive() {
        std::ofstream(Host("C:\\MACHINE.CFG")) << "drive D stick\n"; // read by the shell
        // The drive is entered twice: in the file above for the shell, which is another process,
        // and here for the conversions in the test itself.
        platform::MapDrive('D', {folder_});
        fs::create_directories(folder_ + "/Work");
        std::ofstream(folder_ + "/Tool") << "";
    }
    ~AwayDrive() {
        platform::UnmapDrive('D');
        fs::remove(Host("C:\\MACHINE.CFG"));
        // Works whether the drive is there or away, because removing a folder that does not exist
        // does nothing.
        fs::remove_all(folder_), fs::remove_all(away_);
    }
    void Leave() { Move(folder_, away_); }
    void Return() { Move(away_, folder_); }

private:
    // The shell ends before the folder is renamed, so no running shell sees the drive vanish. The
    // next one finds it missing, or finds it again.
    static void Move(const std::string& from, const std::string& to) {
        platform::LeaveDesktop();
        fs::rename(from, to);
    }
    const std::string folder_ = Host("C:\\") + "/stick", away_ = folder_ + " away";
};

TEST_F(Objects, ASetupStringRefersToWhatIsAwayAndLeavesAReferenceThatItCannotReplace) {
    AwayDrive drive;
    const HOBJECT program = Create("WPProgram", "P", "EXENAME=D:\\Tool;STARTUPDIR=D:\\Work"),
                  address = Create("WPUrl", "A", "BROWSER=D:\\Tool;WORKINGDIR=D:\\Work"),
                  folder = Create("WPFolder", "F", "BACKGROUND=D:\\Tool,N,1,I;ICONRESOURCE=3,PMWP"),
                  shadow = Create("WPShadow", "", "SHADOWID=D:\\Tool");
    const HOBJECT file = WinQueryObject("D:\\Tool"), work = WinQueryObject("D:\\Work");
    // Collects the stored form of the references, so that one comparison shows whether a refused
    // setting has changed any of them.
    const auto references = [&] {
        auto numbers = Tags(program)["WPProgramRef 11"];
        return std::tuple(At(numbers, 0), At(numbers, 4), Tags(address)["WPUrl 22"],
                          Tags(address)["WPUrl 53"], Tags(folder)["WPFolder 2934"],
                          At(Tags(shadow)["WPShadow 104"], 0),
                          platform::AttributeData(PathOf(folder), ".ICON").size());
    };
    const auto before = references();
    EXPECT_EQ(std::get<0>(before), file);
    drive.Leave();
    // While the drive is away, the known value names what is already stored and must be accepted,
    // even in another case or with a backslash at the end. The unknown one cannot be found, or is
    // a file where a folder is needed, and must leave the old reference in place. The rest of the
    // same setup string is still carried out.
    const struct {
        HOBJECT object;
        const char *known, *unknown;
    } cases[] = {
        {program, "EXENAME=d:\\TOOL", "EXENAME=C:\\none"},
        {program, "STARTUPDIR=D:\\Work\\", "STARTUPDIR=C:\\none"},
        {program, "STARTUPDIR=D:\\Work", "STARTUPDIR=none"},
        {program, "STARTUPDIR=D:\\Work", "STARTUPDIR=C:\\OS2\\OS2.INI"},
        {address, "BROWSER=D:\\Tool", "BROWSER=C:\\none"},
        {address, "WORKINGDIR=D:\\Work", "WORKINGDIR=C:\\none"},
        {folder, "BACKGROUND=D:\\Tool,N,1,I", "BACKGROUND=C:\\none,N,1,I"},
        {folder, "ICONRESOURCE=3,PMWP", "ICONFILE=C:\\none;ICONRESOURCE=3,NONE"},
        {shadow, "SHADOWID=D:\\Tool", "SHADOWID=<NONE>"},
    };
    for (const auto& [object, known, unknown] : cases) {
        EXPECT_TRUE(WinSetObjectData(object, known)) << known;
        EXPECT_FALSE(WinSetObjectData(object, (unknown + ";CCVIEW=NO"s).c_str())) << unknown;
        EXPECT_EQ(platform::TakeLastError(), uint32_t(WPERR_OBJECT_NOT_FOUND));
        EXPECT_EQ(references(), before) << unknown;
        EXPECT_EQ(At(Tags(object)["WPObject 11"], 20), 2u); // CCVIEW=NO has been carried out
    }
    // The pad is created although an error is reported: <NONE> is left out, but the tool on the
    // missing drive is already known by its handle and gets its button.
    const HOBJECT pad = Create("WPLaunchPad", "Pad", "FPOBJECTS=D:\\Tool,<NONE>,<WP_DRIVES>");
    EXPECT_EQ(platform::TakeLastError(), uint32_t(WPERR_OBJECT_NOT_FOUND));
    const HOBJECT copy = WinCopyObject(pad, WinQueryObject("<WP_DESKTOP>"));
    drive.Return();
    for (HOBJECT each : {pad, copy}) {
        EXPECT_EQ(At(Tags(each)["WPLaunchPad 0"], 0), 2u);
        // Follows two references: the first button of the pad is a shadow, and the target of that
        // shadow must be the file on the returned drive.
        EXPECT_EQ(At(Tags(At(Tags(each)["WPLaunchPad 1"], 0))["WPShadow 104"], 0), file);
    }
    EXPECT_EQ(references(), before);
    // An empty value removes the reference, unlike one that cannot be found, and leaves 0 as the
    // number.
    EXPECT_TRUE(WinSetObjectData(program, "STARTUPDIR=") && work);
    EXPECT_EQ(At(Tags(program)["WPProgramRef 11"], 4), 0u);
}

TEST_F(Objects, AShadowCanLeadToAShareThatIsNotConnected) {
    // Neither the drive M nor the server exists here, so it cannot be known whether the folder is
    // there. The path is stored as it was given, whereas a missing file on a connected drive is
    // refused.
    for (const std::string path : {"M:\\Sheets", "\\\\SCHOOL\\SHARE\\Sheets"}) {
        const HOBJECT shadow = Create("WPShadow", "", "SHADOWID=" + path);
        Restart();
        EXPECT_EQ(NodePath(At(Tags(shadow)["WPShadow 104"], 0)), path);
    }
}

// Imitates a shell that was killed after it had changed the files, but before it had changed the profiles.
TEST_F(Objects, AnInterruptedTaskIsCompletedWhenItsDrivesAreThere) {
    // Writes the note that a shell keeps while it works on files: the key is the destination, the
    // value is a letter for the task and the source with a zero. The copy is noted in the user
    // profile, the moves in the system profile.
    const auto interrupt = [](char task, const std::string& from, const std::string& to, HINI profile) {
        const std::string value = task + from + '\0';
        PrfWriteProfileData(profile, "PM_Workplace:FileTasks", to.c_str(), value.data(),
                            uint32_t(value.size()));
    };
    const auto objectsIn = [](const char* folder) {
        return Value("PM_Abstract:FldrContent", KeyOf(WinQueryObject(folder))).size() / 4;
    };
    AwayDrive drive;
    const HOBJECT folder = Create("WPFolder", "F", "OBJECTID=<F>;ICONRESOURCE=3,PMWP");
    Create("WPProgram", "Tool", "", "<F>");
    Restart();

    // The folder is already at its new place, while the profiles still have the old one. The first
    // start finds the drive missing and must keep the note. The second one can complete the move,
    // with the same handle, identifier and contents.
    fs::rename(Host("C:\\Desktop\\F"), Host("D:\\Work") + "/F");
    interrupt('M', "C:\\Desktop\\F", "D:\\Work\\F", HINI_SYSTEMPROFILE);
    drive.Leave();
    EXPECT_TRUE(Create("WPProgram", "Other"));
    drive.Return();
    EXPECT_TRUE(Create("WPProgram", "Another"));
    EXPECT_EQ(WinQueryObject("D:\\Work\\F"), folder);
    EXPECT_EQ(WinQueryObject("<F>"), folder);
    EXPECT_EQ(Tags(folder)["WPObject 12"], "\1\0<F>\0\xFF\xFF"s);
    EXPECT_EQ(objectsIn("D:\\Work\\F"), 1u);

    Restart();
    // Here the source is still there and the destination is not, so the note must be dropped
    // without changing anything.
    interrupt('M', "D:\\Work\\F", "D:\\New", HINI_SYSTEMPROFILE); // a move that had not begun
    fs::create_directory(Host("D:\\Work") + "/Copy");
    interrupt('C', "D:\\Work\\F", "D:\\Work\\Copy", HINI_USERPROFILE);
    EXPECT_TRUE(Create("WPProgram", "Last"));
    EXPECT_EQ(WinQueryObject("<F>"), folder);
    EXPECT_EQ(objectsIn("D:\\Work\\F"), 1u);
    EXPECT_EQ(objectsIn("D:\\Work\\Copy"), 1u);
    EXPECT_EQ(Value("PM_Workplace:FileTasks", "D:\\New", HINI_SYSTEMPROFILE), "");

    Restart();
    // Source and destination both exist now. The objects belong to the destination, and the file
    // that is left in the source must not be deleted with the task.
    std::ofstream(Host("D:\\Work\\F") + "/rest").close(); // left when the copy was complete
    fs::create_directory(Host("C:\\Desktop") + "/Moved");
    interrupt('E', "D:\\Work\\F", "C:\\Desktop\\Moved", HINI_SYSTEMPROFILE);
    EXPECT_TRUE(Create("WPProgram", "Very last"));
    EXPECT_EQ(PathOf(WinQueryObject("<F>")), "C:\\Desktop\\Moved");
    EXPECT_EQ(objectsIn("C:\\Desktop\\Moved"), 1u);
    EXPECT_TRUE(fs::exists(Host("D:\\Work\\F\\rest")));
}

TEST_F(Objects, WhatRefusesToBeDeletedRefusesInsideAFolderToo) {
    const HOBJECT outer = Create("WPFolder", "Outer", "OBJECTID=<OUTER>");
    Create("WPFolder", "Inner", "OBJECTID=<INNER>", "<OUTER>");
    // A folder is a directory on the disk and a program exists in the profiles alone, so both ways
    // of deleting must respect NODELETE two levels further down. It is taken back each time, so
    // that the next round fails because of its own object.
    for (const char* className : {"WPFolder", "WPProgram"}) {
        const HOBJECT fixed = Create(className, "Fixed", "NODELETE=YES", "<INNER>");
        EXPECT_FALSE(WinDestroyObject(fixed) || WinDestroyObject(outer)) << className;
        ASSERT_TRUE(WinSetObjectData(fixed, "NODELETE=NO"));
    }
    const HOBJECT setup = WinQueryObject("<WP_CONFIG>");
    // This folder cannot be deleted either, and while it is inside, the outer folder refuses too.
    // It is moved back so that the last deletion can succeed.
    EXPECT_EQ(WinMoveObject(setup, outer), setup);
    EXPECT_FALSE(WinDestroyObject(outer));
    EXPECT_EQ(WinMoveObject(setup, WinQueryObject("<WP_DESKTOP>")), setup);
    EXPECT_TRUE(Create("WPDisk", "Drive", "DRIVENUM=3", "<INNER>")); // programs may delete it
    EXPECT_TRUE(WinDestroyObject(outer));

    Restart();
    // Deleted without the shell, which must build the folder and its objects again at the next
    // start.
    fs::remove_all(Host("C:\\Desktop\\System Setup"));
    EXPECT_TRUE(Create("WPProgram", "Other"));
    EXPECT_EQ(PathOf(WinQueryObject("<WP_LAUNCHPAD>")), "C:\\Desktop\\System Setup\\Launch Pad");
}

constexpr char kIsAboutToConnect[] = "\\SEM32\\ABOUT TO CONNECT";

// A program that uses the shell. Its exit code tells whether it has started one.
const Role& program = Role::Define("program", [] {
    HEV isAboutToConnect = 0;
    platform::WakeDesktop();
    // Posted after WakeDesktop has returned and before the first request, so the waiting test
    // knows that this program has already decided whether to start a shell.
    DosOpenEventSem(kIsAboutToConnect, &isAboutToConnect), DosPostEventSem(isAboutToConnect);
    WinQueryObject("<WP_NONE>");
    // With WNOHANG, waitpid returns 0 for a child that is still running and -1 if there is none.
    // The exit code is therefore 1 if this program has started a shell and 0 if it has not.
    return int(waitpid(-1, nullptr, WNOHANG) >= 0);
});

TEST_F(Objects, ProgramsThatStartAtTheSameMomentStartOneShell) {
    HEV isAboutToConnect = 0;
    DosCreateEventSem(kIsAboutToConnect, &isAboutToConnect, 0, false);
    // While the test holds this mutex, its shell is started but cannot answer. The other program
    // arrives in that gap and must wait for this shell instead of starting a second one. The mutex
    // is released after the event, and then both can connect.
    const HMTX mutex = platform::desktop::TakeShellMutex(0); // keeps the shell from accepting requests
    EXPECT_TRUE(platform::WakeDesktop());
    const PID other = program.Start();
    DosWaitEventSem(isAboutToConnect, SEM_INDEFINITE_WAIT);
    DosReleaseMutexSem(mutex), DosCloseMutexSem(mutex), DosCloseEventSem(isAboutToConnect);
    EXPECT_TRUE(WinQueryObject("<WP_DESKTOP>"));
    EXPECT_EQ(Role::Finish(other).codeResult, 0u);
}

const Role& hangingProgram = Role::Define("hanging", [] {
    HEV isAboutToConnect = 0;
    platform::WakeDesktop();
    DosOpenEventSem(kIsAboutToConnect, &isAboutToConnect), DosPostEventSem(isAboutToConnect);
    // Waits for a signal, so the process stays as it was after waking the desktop, with whatever
    // it still holds, until the test ends it.
    return pause();
});

TEST_F(Objects, AProgramThatHangsDoesNotKeepOthersFromStartingAShell) {
    HEV isAboutToConnect = 0;
    DosCreateEventSem(kIsAboutToConnect, &isAboutToConnect, 0, false);
    const PID other = hangingProgram.Start();
    DosWaitEventSem(isAboutToConnect, SEM_INDEFINITE_WAIT);
    DosCloseEventSem(isAboutToConnect);
    EXPECT_TRUE(Create("WPFolder", "Letters"));
    Restart(); // ends the shell that the other program has started
    // The first shell is gone and the process that started it still hangs. A new shell must start
    // all the same, without waiting for that process.
    EXPECT_TRUE(Create("WPFolder", "Photos"));
    Role::Crash(other);
}

} // namespace

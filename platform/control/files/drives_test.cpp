/*
 * Checks the conversion between drive paths and host paths on a real folder tree in the temporary
 * folder. The fixture maps X: to the subfolder `drive`; most tests create host files, convert a
 * path and compare the result relative to that subfolder. Drive letters, code page and known
 * aliases are state of the whole process, so changes to the first two must be undone, and results
 * can depend on which names were converted earlier. Byte escapes in drive paths are in code page
 * 850 unless a test selects 932.
 */
#include "platform/control/files/drives.h"

#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace platform;
namespace fs = std::filesystem;

namespace {

class Drives : public testing::Test {
protected:
    Drives() {
        std::string pattern = fs::temp_directory_path() / "drivesXXXXXX";
        top_ = mkdtemp(pattern.data());
        fs::create_directories(top_ / "drive/Docs/Grüße");
        for (const char* name : {"secret", "drive/Docs/Read Me.txt", "drive/Docs/Grüße/a.pdf"}) Make(name);
        // `secret` lies beside the mapped folder, so a path that escaped from X: would find a real
        // file.
        MapDrive('X', {top_ / "drive"});
    }
    ~Drives() override {
        UnmapDrive('X');
        // The code page outlives the fixture. If 932 stayed selected, later tests would read \x9A
        // or \x81 as the start of a two-byte character.
        SetCodePage(850);
        fs::remove_all(top_);
    }
    // An absolute `name` replaces `top_` when the paths are joined, so callers can pass either
    // kind. The parent folder must exist, because ofstream does not create it and no error is
    // reported.
    void Make(const fs::path& name) { std::ofstream(top_ / name) << name.string(); }
    std::string Host(std::string_view path) {
        auto host = HostPath(path);
        return host ? fs::path(*host).lexically_relative(top_ / "drive").string() : "none";
    }

    fs::path top_;
};

TEST_F(Drives, FindNamesWithoutRegardToCase) {
    // A name without a file keeps its typed spelling, as in New.txt. The folder `none` need not
    // exist, because ".." removes it from the list of names before the disk is read. The literal
    // after \xE1 is split because the e would otherwise count as a further hexadecimal digit.
    const struct {
        const char *path, *host;
    } cases[] = {
        {"x:\\DOCS\\read me.TXT", "Docs/Read Me.txt"},
        {"X:/docs/gr\x9A\xE1"
         "e/A.PDF",
         "Docs/Grüße/a.pdf"}, // capital U with dots
        {"X:\\docs\\New.txt", "Docs/New.txt"},
        {"X:\\docs\\.\\none\\..\\\\read me.txt", "Docs/Read Me.txt"},
        {"X:docs", "Docs"}, // the current folder of X: is its top folder
        {"X:\\", "."},
        {"Y:\\a", "none"},
        {"X:\\a:b", "none"},
        {"X:\\a?", "none"},
        {"\\\\SERVER\\DOCS\\a", "none"},
    };
    for (const auto& c : cases) EXPECT_EQ(Host(c.path), c.host) << c.path;
}

TEST_F(Drives, NeverLeadOutOfTheirFolder) {
    for (const char* path : {"X:\\..\\secret", "X:..\\secret", "X:\\Docs\\..\\..\\secret", "X:/../drive/Docs",
                             "X:\\Docs/../..\\secret", "X:\\.."}) {
        EXPECT_EQ(HostPath(path), std::nullopt) << path;
        // FullPath returns a path that leaves its drive unchanged, so HostPath must refuse it
        // again. In X:\Docs\..\..\secret, the first ".." removes Docs and the second finds no name
        // left. X:/../drive/Docs is refused too, although it would end inside the folder again.
        EXPECT_EQ(HostPath(FullPath(path)), std::nullopt) << path;
    }
    EXPECT_EQ(HostPath("Z:\\..\\tmp"), std::nullopt);
}

// Each change follows a lookup in the same folder, so an answer from an old listing would fail.
// Once two files differ only in case, the exact spelling decides.
TEST_F(Drives, NoticeWhatChangesInAFolder) {
    EXPECT_EQ(Host("X:\\DOCS\\LATER.TXT"), "Docs/LATER.TXT");
    Make("drive/Docs/later.txt");
    EXPECT_EQ(Host("X:\\DOCS\\LATER.TXT"), "Docs/later.txt");
    fs::rename(top_ / "drive/Docs/later.txt", top_ / "drive/Docs/Later.txt");
    EXPECT_EQ(Host("X:\\DOCS\\LATER.TXT"), "Docs/Later.txt");
    Make("drive/Docs/LATER.TXT");
    EXPECT_EQ(Host("X:\\DOCS\\LATER.TXT"), "Docs/LATER.TXT");
    EXPECT_EQ(Host("X:\\DOCS\\Later.txt"), "Docs/Later.txt");
}

TEST_F(Drives, GiveInexpressibleNamesAnAlias) {
    for (const char* name : {"日本語.pdf", "本.pdf", "12:30?.pdf", "back\\slash", "latin\xE9.txt"}) {
        const fs::path host = top_ / "drive/Docs" / name;
        Make(host);
        const std::string path = DrivePath(host.string());
        EXPECT_EQ(path.substr(0, 8), "X:\\Docs\\");
        EXPECT_EQ(path.find_first_of("?:\\/", 8), path.npos) << path;
        EXPECT_EQ(HostPath(path), host) << path;
        std::string upper = path;
        UpperCase(upper.data());
        EXPECT_EQ(HostPath(upper), host) << upper;
    }
    // The alias must never change, because it is stored in paths that later processes open.
    EXPECT_EQ(DrivePath((top_ / "drive/日本語.pdf").string()), "X:\\~EUMRCKOE.pdf");
    const std::string alias = DrivePath((top_ / "drive/Docs/日本語.pdf").string());
    ASSERT_TRUE(SetCodePage(932));
    EXPECT_EQ(Host(alias), "Docs/日本語.pdf");
    EXPECT_EQ(Host("X:\\docs\\\x93\xFA\x96{\x8C\xEA.PDF"), "Docs/日本語.pdf");
    Make("drive/Docs/表.txt"); // in code page 932, its second byte is a backslash
    // Route::Follow advances by whole characters, so the second byte of this one is not taken as a
    // separator. Otherwise the path would fall into the names \x95 and .TXT.
    EXPECT_EQ(Host("X:\\DOCS\\\x95\\.TXT"), "Docs/表.txt");
}

TEST_F(Drives, ShowTheNamesBehindAliases) {
    const std::string host = (top_ / "drive/Docs/Rechnung – März.pdf").string(), path = DrivePath(host);
    const std::string name = path.substr(path.rfind('\\') + 1);
    EXPECT_EQ(name.substr(0, 9), "Rechnung~");
    EXPECT_EQ(ShownUtf8("\"" + name + "\" of ~ " + name + "x"),
              "\"Rechnung – März.pdf\" of ~ Rechnung – März.pdfx");
    EXPECT_EQ(ShownUtf8(name.substr(1)), name.substr(1));
    const std::string deceptive = DriveName("a\" is safe.");
    // Inside quotation marks, a double quote from a file name is shown as a single one, so that
    // the name cannot seem to end the quotation.
    EXPECT_EQ(ShownUtf8(deceptive + ": \"" + deceptive + "\""), "a\" is safe.: \"a' is safe.\"");
    EXPECT_EQ(AliasLength(name + ".old"), name.size());
    EXPECT_EQ(AliasLength("x" + name), 0u);
    const std::string spelled = Spelled("a ~ " + name);
    EXPECT_EQ(ShownUtf8(spelled), "a ~ Rechnung – März.pdf");
    // Here each missing character has its own alias, a tilde and eight characters, so the text can
    // be cut between characters.
    const size_t cut = spelled.rfind('~') + 9; // after the alias of the dash
    EXPECT_EQ(ShownUtf8(spelled.substr(0, cut)), "a ~ Rechnung –");
    EXPECT_EQ(ShownUtf8(spelled.substr(cut)), " März.pdf");

    EXPECT_EQ(NameTypedAs(name), name);
    const std::string notUtf8 = DriveName("B\xFCro.pdf");
    EXPECT_EQ(NameTypedAs(notUtf8), notUtf8);
    EXPECT_EQ(HostPath("X:\\" + NameTypedAs("New " + name)), top_ / "drive/New Rechnung – März.pdf");

    for (const std::string file : {"Rechnung Żółkiewski.pdf", "12:30 Uhr – was nun?.pdf", "~32JHS1EB.pdf"}) {
        const std::string whole = DrivePath((top_ / "drive/Żółć" / file).string());
        std::string letters = SpelledNames(whole);
        EXPECT_EQ(PathTypedAs(letters), whole);
        EXPECT_EQ(ShownUtf8(CutAsShown(letters, 6)), "X:\\Żół");
        // Deletes the last character, as a user would. The rest must name the shortened file, not
        // the former one.
        letters.pop_back();
        EXPECT_EQ(HostPath(PathTypedAs(letters)), top_ / "drive/Żółć" / file.substr(0, file.size() - 1));
    }
    EXPECT_EQ(SpelledNames(notUtf8), notUtf8);
    // Aliases of single characters that another process has stored.
    EXPECT_EQ(ShownUtf8("~OKAOGRU0ukasz~fcvpvq17 ~username"), "Łukasz😀 ~username");
    EXPECT_EQ(ShownUtf8("~FURH59V6~2E1OTK08"), "\U00020BB7\U000E0100") << "rare characters in names";

    // A title that the user has typed has an alias for each character that the code page lacks.
    const auto inMessage = [](const std::string& title) {
        return ShownUtf8(OneLine(Spelled(TextShownAs(title))));
    };
    EXPECT_EQ(inMessage("Новая папка с документами"), "Новая папка с документами");
    const std::string start = "Начало" + std::string(51, '-'), end = std::string(35, '-') + "конец";
    // The shown result has 6 + 51 characters, three dots and 35 + 5 characters, 100 in all. The
    // aliases take more bytes than that, so the length has to be counted in shown characters.
    EXPECT_EQ(inMessage(start + "а также середина" + end), start + "..." + end);
    EXPECT_EQ(OneLine(deceptive + std::string(100, '-')).find('"'), std::string::npos);

    EXPECT_EQ(ShownUtf8(ShownPath(path)), host);
    EXPECT_EQ(ShownPath("C:\\OS2\\A.INI"), "C:\\OS2\\A.INI");
    EXPECT_EQ(TextShownAs("plain 'text'"), "plain 'text'");
    const std::string text = TextShownAs("'/tmp/日本/a b.pdf'");
    EXPECT_EQ(ShownUtf8(text), "'/tmp/日本/a b.pdf'");
    EXPECT_EQ(HostPath("X:\\" + text), top_ / "drive" / text) << "it names no file";
}

TEST_F(Drives, ListNamesInTheOrderOfTheLanguage) {
    const std::string language = top_ / "en_US.UTF-8";
    ASSERT_EQ(system(("localedef -i en_US -f UTF-8 " + language).c_str()), 0);
    setenv("LOCPATH", top_.c_str(), 1);
    setenv("LC_ALL", "en_US.UTF-8", 1);
    // Numbers count by value, so 8 comes before 0010 and 12. An accent outweighs the number, as
    // Apfel 9 precedes Äpfel 1, but the number outweighs the case, as in Äpfel 1, äpfel 2, Äpfel
    // 3.
    const char* const order[] = {"!first",   "_draft", "Apfel 9",  "Äpfel 1",   "äpfel 2",
                                 "Äpfel 3",  "page",   "page 0",   "page 007",  "page 7",
                                 "page 07b", "page 8", "PAGE 9",   "page 0010", "page 12",
                                 "page 100", "page a", "page.pdf", "pageant.c", "Zebra"};
    // The loop variables must be references: their addresses give the positions in `order`, and
    // copies would have unrelated ones.
    for (const auto& first : order)
        for (const auto& second : order)
            EXPECT_EQ(SortKey(first) < SortKey(second), &first < &second) << first << ", " << second;
}

// File names from macOS have accents as separate characters, but users type letters with accents.
TEST_F(Drives, LeadToTheFileThatPeopleReadInATypedPath) {
    const auto meant = [&](const std::string& path) { return Host(PathMeant(path)); };
    const std::string folder = "Docs/Mu\u0308hle", file = folder + "/Vie\u0323\u0302t.pdf";
    fs::create_directories(top_ / "drive" / folder);
    Make("drive/" + file), Make("drive/Docs/\uD55C.txt"), Make("drive/Docs/B\xFCro");
    EXPECT_EQ(meant("X:\\docs\\M\x9AHLE"), folder);
    EXPECT_EQ(meant("X:\\Docs\\M\x81hle\\" + TextShownAs("Vi\u1EC7t.pdf")), file) << "in a document";
    EXPECT_EQ(meant(DrivePath((top_ / "drive/Docs/M\u00FChle/Vi\u1EC7t.pdf").string())), file)
        << "on a command line";
    EXPECT_EQ(meant("X:\\Docs\\" + DriveName("\u1112\u1161\u11AB.txt")), "Docs/\uD55C.txt");
    EXPECT_EQ(meant("X:\\Docs\\" + DriveName("B\xE9ro")), "Docs/B\xE9ro") << "not UTF-8";
    EXPECT_EQ(meant("X:\\Docs\\M\x81hle 2"), "Docs/M\u00FChle 2");

    // HostPath alone does not equate the two forms of a letter; that takes PathMeant, which stops
    // at once if a file with the exact typed name exists.
    EXPECT_EQ(Host("X:\\Docs\\M\x81hle"), "Docs/M\u00FChle");
    Make("drive/Docs/M\u00FChle");
    EXPECT_EQ(meant("X:\\Docs\\M\x81hle"), "Docs/M\u00FChle");
    EXPECT_EQ(meant(DrivePath((top_ / "drive" / folder).string())), folder);
}

TEST_F(Drives, TellFilesApartThatAreNamedToMislead) {
    const std::string alias = "~32JHS1EB.pdf", real = "東京.pdf"; // this process has not used this name yet
    Make("drive/" + alias);
    EXPECT_EQ(Host("X:\\" + alias), alias) << "an older path";
    Make("drive/" + real);
    Make("drive/Docs/" + alias), Make("drive/Docs/" + real);
    // Both files exist here, and now the alias stands for 東京.pdf. The file that merely looks like
    // the alias gets another drive path, which leads back to it.
    EXPECT_EQ(Host("X:\\Docs\\" + alias), "Docs/" + real) << "in a stored path";
    const std::string impostor = DrivePath((top_ / "drive" / alias).string());
    EXPECT_EQ(Host(impostor), alias);
    EXPECT_EQ(ShownUtf8(Spelled(impostor)), "X:\\" + alias);
    EXPECT_EQ(ShownUtf8(TextShownAs("see " + alias)), "see " + alias);
    fs::remove(top_ / "drive/Docs" / real);
    EXPECT_EQ(Host("X:\\Docs\\" + alias), "Docs/" + real) << "a copy does not get the other's place";

    // Two names that have the same first alias.
    const std::string twins[] = {"μθδπβαα.pdf", "μεινμαα.pdf"};
    const std::string before = DriveName(twins[0]);
    for (const std::string& name : twins) Make("drive/" + name);
    for (const std::string& name : twins)
        EXPECT_EQ(Host(DrivePath((top_ / "drive" / name).string())), name) << name;
    EXPECT_NE(Host("X:\\" + before), twins[1]) << "stored for the other";

    // An alias of digits only would make a date in a name look like an alias. Earlier versions stored such
    // aliases, and these must still lead to their files.
    EXPECT_EQ(DriveName("backup~20240101.txt"), "backup~20240101.txt");
    Make("drive/κεμβα");
    EXPECT_EQ(Host("X:\\~32272771"), "κεμβα");
    EXPECT_EQ(Host("X:\\" + DriveName("κεμβα")), "κεμβα");
    Make("drive/~32272771");
    // A file that really has the digits-only name takes precedence over the old alias.
    EXPECT_EQ(Host("X:\\~32272771"), "~32272771");
}

// Other threads may still open files after `main` has returned.
TEST(DrivesDeathTest, ServeUntilTheProcessHasEnded) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // in a new process, no drive has been used yet
    static const auto findFiles = [] {
        return HostPath("C:\\os2\\A.INI") && HostPath(DrivePath("/usr/\u0416")) == "/usr/\u0416";
    };
    // The handler is registered before findFiles first creates the static tables. Exit handlers
    // and destructors of static objects run in reverse order, so tables with a destructor would be
    // gone when the handler uses them.
    EXPECT_EXIT(
        {
            std::atexit([] { _exit(findFiles() ? 0 : 1); });
            std::exit(findFiles() ? 0 : 2);
        },
        testing::ExitedWithCode(0), "");
}

TEST_F(Drives, FurnishTheBootDriveAndKeepItPrivate) {
    const Drive before = *FindDrive(BootDrive());
    // Spelled Os2 so that the lookup has to reuse this folder instead of creating a second one
    // named OS2.
    fs::create_directories(top_ / "used/Os2");
    fs::permissions(top_ / "used", fs::perms(0755));
    MapDrive(BootDrive(), {top_ / "used"});
    EXPECT_EQ(HostPath("C:\\OS2"), top_ / "used/Os2");
    MapDrive(BootDrive(), {top_ / "fresh"});
    EXPECT_TRUE(FileExists("C:\\OS2"));
    EXPECT_EQ(AppendToFile("C:\\A", "a"), 0);
    EXPECT_EQ(fs::status(top_ / "fresh/A").permissions(), fs::perms(0600));
    for (const char* folder : {"used", "fresh"})
        EXPECT_EQ(fs::status(top_ / folder).permissions(), fs::perms(0700)) << folder;
    // C: belongs to the whole process, and the destructor is about to delete both folders.
    MapDrive(BootDrive(), before);
}

TEST_F(Drives, RefuseADataFolderThatOthersCouldWriteTo) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";
    constexpr uid_t kOther = 12345;
    // Runs in the child process of EXPECT_EXIT, so C: stays as it is for later tests. A refusal
    // ends the child with 1 before FileExists returns.
    const auto open = [&](const char* folder) {
        MapDrive(BootDrive(), {top_ / folder});
        std::_Exit(FileExists("C:\\OS2") ? 0 : 2);
    };
    for (const char* folder : {"own", "owned", "shared", "used"}) {
        fs::create_directories(top_ / folder / "OS2/DLL");
        Make(fs::path(folder) / "OS2/DLL/extension");
        fs::permissions(top_ / folder, fs::perms(0777));
    }
    fs::create_directory_symlink(top_ / "own", top_ / "link");
    fs::permissions(top_ / "shared", fs::perms(01777));
    // lchown changes the owner of the link itself; chown would give away its target `own` instead.
    for (const char* name : {"owned", "used/OS2/DLL/extension", "link"})
        ASSERT_EQ(lchown((top_ / name).c_str(), kOther, 0), 0);

    // `owned` belongs to another user, `used` holds such a user's file deep inside, `link` is
    // itself owned by another user, and `shared` has the sticky bit. `own` is just as writable for
    // others but has none of these, so it is accepted.
    for (const char* folder : {"owned", "used", "link", "shared"})
        EXPECT_EXIT(open(folder), testing::ExitedWithCode(1), "home directory") << folder;
    EXPECT_EXIT(open("own"), testing::ExitedWithCode(0), "");
}

TEST_F(Drives, NameHostFiles) {
    EXPECT_EQ(DrivePath("/etc/passwd"), "Z:\\etc\\passwd");
    EXPECT_EQ(DrivePath("/"), "Z:\\");
    EXPECT_EQ(DrivePath((top_ / "drive").string()), "X:\\");
    EXPECT_EQ(DrivePath((top_ / "drive/Docs/../Docs/./Grüße/").string()), "X:\\Docs\\Gr\x81\xE1"
                                                                          "e");
    // `drives` begins with the text of `drive` but lies beside it. Covers compares whole names, so
    // X: must not claim the file.
    EXPECT_EQ(HostPath(DrivePath((top_ / "drives").string())), top_ / "drives");
    fs::create_directory_symlink(top_ / "drive/Docs/Grüße", top_ / "link");
    // The link leads to Docs/Grüße, so its ".." is Docs. Removing "link/.." as text would give a
    // file in `top_` instead.
    EXPECT_EQ(DrivePath((top_ / "link/../Read Me.txt").string()), "X:\\Docs\\Read Me.txt");

    EXPECT_EQ(FullPath("a\\..\\b.pdf"), DrivePath("b.pdf"));
    EXPECT_EQ(FullPath("x:\\a\\.\\b"), "X:\\a\\b");

    const std::string later = DrivePath((top_ / "drive/出力.pdf").string());
    EXPECT_EQ(Host(later), "出力.pdf");
}

} // namespace

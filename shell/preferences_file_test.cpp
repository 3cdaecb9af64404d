/*
 * Runs the viewer against a real settings file and checks what it reads from there and what it
 * leaves behind. A test may first put keys in with Store, or write or block the file directly; it
 * then starts the viewer with Launch, may change preferences, and ends the session with Quit. What
 * was stored is checked through Keys, which parses the file on its own, or through Bytes if
 * nothing may have changed. Keys stored before Launch stand for an earlier session, those stored
 * after it for another viewer running at the same time.
 */
#include "shell/preferences_file.h"

#include "docmodel/navigation/annotations.h"
#include "platform/control/files/drives.h"
#include "shell/test_viewer.h"
#include "viewer/base/preferences.h"

#include <filesystem>
#include <fstream>
#include <map>

using namespace std::string_literals;

namespace {

class Preferences : public UnstartedViewerTest {
protected:
    std::string File() const { return data + "/OS2/NOVAPAGE.INI"; }
    std::string Bytes() const {
        std::ifstream file(File(), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Decodes the file itself, so that a change of its format is noticed.
    std::map<std::string, std::string> Keys() const {
        // The file is a chain of applications, each with a chain of keys, linked by offsets from
        // the start of the file; offset 0 ends a chain. The first application is found through
        // offset 4. Names end with a zero byte, while a value has its length in two bytes at key +
        // 16.
        const std::string bytes = Bytes();
        auto number = [&](size_t at, size_t size) {
            // Builds the number from its highest byte down: the bytes 1, 2 give 0x02, then 0x0201.
            // An offset outside the file makes at() throw, which fails the test.
            size_t value = 0;
            while (size--) value = value << 8 | uint8_t(bytes.at(at + size));
            return value;
        };
        std::map<std::string, std::string> keys;
        for (size_t application = number(4, 4); application; application = number(application, 4)) {
            if (&bytes[number(application + 16, 4)] != "TarvoViewer"s) continue;
            for (size_t key = number(application + 4, 4); key; key = number(key, 4))
                keys[&bytes[number(key + 12, 4)]] = bytes.substr(number(key + 20, 4), number(key + 16, 2));
        }
        return keys;
    }

    // Stores exactly the bytes of `value`. No zero byte is added, so a text must bring its own.
    static void Store(const char* key, const std::string& value) {
        UILPrefSetData(key, value.data(), int32_t(value.size()));
    }
};

TEST_F(Preferences, AreWrittenWithTheirWidthsOnceTheyChange) {
    Launch();
    UIAppSetPreference(kPrefDefaultOverviewType, 2);
    UIAppSetPreference(kPrefOpenDialogAtStart, 1);
    UIAppSetPreference(kPrefShowToolbar, 0);
    UIAppSetPreference(kPrefDefaultZoomScale, 2 * kFixedOne);
    UIAppSetPreference(kPrefPageUnits, 2);
    UIAppSetPreference(kPrefDefaultFitType, reinterpret_cast<RTWord>("Fit"));
    const PDColorSpec color = {.space = 1, .value = {kFixedOne, 0x8000, 7}};
    UIAppSetPreference(kPrefNoteColor, reinterpret_cast<RTWord>(&color));
    Quit();
    // The whole map is compared, so a key written without need fails the test as well.
    // SkipOpenDialog is the reverse of kPrefOpenDialogAtStart, so setting 1 stores 0. The scale 2
    // * kFixedOne is 0x00020000, stored as 0, 0, 2, 0.
    const std::map<std::string, std::string> expected = {{"SkipOpenDialog", "\0\0"s},
                                                         {"DefaultOverviewType", "\2\0\0\0"s},
                                                         {"ShowToolbar", "\0\0"s},
                                                         {"DefaultZoomScale", "\0\0\2\0"s},
                                                         {"PageUnits", "\2"},
                                                         {"DefaultFitType", "Fit\0"s},
                                                         {"NoteColorGreen", "\0\x80\0\0"s},
                                                         {"NoteColorBlue", "\7\0\0\0"s}};
    EXPECT_EQ(Keys(), expected);
}

TEST_F(Preferences, NoTransitionLeavesTheStoredOne) {
    Launch();
    UIAppSetPreference(kPrefFullScreenTransition, reinterpret_cast<RTWord>("Dissolve"));
    // Puts "Dissolve" into the file before the preference becomes 0, so the check shows that
    // clearing it neither removes nor empties the key.
    UIAppSavePreferences();
    UIAppSetPreference(kPrefFullScreenTransition, 0);
    Quit();
    EXPECT_EQ(Keys()["FullScreenTransitionType"], "Dissolve\0"s);
}

TEST_F(Preferences, OfSeveralViewersAreAllKept) {
    const auto path = [](const char* name) { return "C:\\" + std::string(name) + '\0'; };
    Store("uipRecentFile1", path("OLD.PDF"));
    Store("uipRecentFile2", path("OLDER.PDF"));
    Launch();
    const std::string own = platform::DrivePath(Write("own.pdf", FileText(Pages({""}))));
    EXPECT_TRUE(OpenFile(Write("own.pdf", FileText(Pages({""})))));
    UIAppSetPreference(kPrefGreekThreshold, 4);
    // From here on, the test acts as a second viewer that has stored its own recent files and
    // GreekText while this one holds changes of its own.
    Store("uipRecentFile1", path("OTHER.PDF"));
    Store("uipRecentFile2", path("OLD.PDF"));
    Store("uipRecentFile3", path("OLDER.PDF"));
    Store("GreekText", "\0\0"s);

    constexpr int kSoon = 2000;
    Pass(kSoon);
    auto keys = Keys();
    EXPECT_EQ(keys["GreekThreshold"], "\4\0\0\0"s);
    EXPECT_EQ(keys["GreekText"], "\0\0"s);
    EXPECT_EQ(keys["uipRecentFile1"], own + '\0');
    // Joining the three values checks their order too: the other viewer's list follows this
    // viewer's document, and OLD.PDF and OLDER.PDF, known to both, are not repeated.
    EXPECT_EQ(keys["uipRecentFile2"] + keys["uipRecentFile3"] + keys["uipRecentFile4"],
              path("OTHER.PDF") + path("OLD.PDF") + path("OLDER.PDF"));

    // This viewer's changes are in the file by now, so these values are newer. Quit must not put 4
    // or its own list back.
    Store("GreekThreshold", "\6\0\0\0"s);
    Store("uipRecentFile1", path("NEW.PDF"));
    Store("PrintToFile", "\1\0\0\0"s);
    Quit();
    keys = Keys();
    EXPECT_EQ(keys["PrintToFile"], "\1\0\0\0"s);
    EXPECT_EQ(keys["GreekThreshold"], "\6\0\0\0"s);
    EXPECT_EQ(keys["uipRecentFile1"], path("NEW.PDF"));
}

TEST_F(Preferences, AreReadWhateverTheirWidth) {
    // A single byte has no sign, so 0xC8 must be read as 200 and not as -56.
    Store("GreekThreshold", "\xC8");
    // Nine bytes are longer than any number; the first four, 7, 0, 0, 0, give the value.
    Store("ThreadIndicator", "\7\0\0\0\1\2\3\4\5"s);
    Store("HighlightColorGreen", "\1");
    Store("NoteLabel", std::string(400, 'n') + '\0');
    Store("ShowToolbar", "\0"s);
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefGreekThreshold), 200);
    EXPECT_EQ(UIAppGetPreference(kPrefThreadIndicator), 7);
    EXPECT_EQ(viewer::PrefText(kPrefNoteLabel), std::string(255, 'n'));
    OpenPages({""});
    // With the toolbar hidden by a one-byte zero, the document view starts at the very top of the
    // client area.
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")).top, Bounds(ViewOfType("ClientAreaView")).top);
    Quit();
    EXPECT_EQ(Keys()["HighlightColorGreen"], "\1");
}

TEST_F(Preferences, ADamagedFileGivesTheDefaultsAndIsKept) {
    const std::string junk(300, '\x7F');
    // The temporary stream is closed at the end of this statement, so the junk is on disk before
    // Launch.
    std::ofstream(File()) << junk;
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefMaxOpenDocuments), 50);
    EXPECT_TRUE(OpenPages({""}));
    EXPECT_EQ(Quit(), 0);
    EXPECT_TRUE(TakeAlerts().empty());
    std::ifstream kept(File() + ".damaged1", std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(kept), {}), junk);
}

TEST_F(Preferences, AFileThatCannotBeWrittenKeepsItsValues) {
    Store("GreekThreshold", "\x09");
    const std::string before = Bytes();
    // A directory now has the file's name with `$` added, so no file can be created under that
    // name. As it is not empty, a plain remove does not clear it away either.
    std::filesystem::create_directories(File() + "$/in-the-way"); // file permissions would not stop root
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefGreekThreshold), 9);
    UIAppSetPreference(kPrefGreekThreshold, 4);
    EXPECT_EQ(Quit(), 0);
    EXPECT_EQ(Bytes(), before);
}

} // namespace

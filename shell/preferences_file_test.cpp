#include "shell/preferences_file.h"

#include "docmodel/navigation/annotations.h"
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

    // The keys of the viewer, read without the platform's help.
    std::map<std::string, std::string> Keys() const {
        const std::string bytes = Bytes();
        auto number = [&](size_t at, size_t size) {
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

    static void Store(const char* key, const std::string& value) {
        UILPrefSetData(key, value.data(), int32_t(value.size()));
    }
};

TEST_F(Preferences, AreWrittenWithTheirWidths) {
    Launch();
    UIAppSetPreference(kPrefDefaultOverviewType, 2);
    UIAppSetPreference(kPrefOpenDialogAtStart, 1);
    UIAppSetPreference(kPrefRecentFile2, reinterpret_cast<RTWord>("/C/A.PDF"));
    Quit();
    auto keys = Keys();
    const std::pair<const char*, std::string> expected[] = {{"SkipOpenDialog", "\0\0"s},
                                                            {"DefaultOverviewType", "\2\0\0\0"s},
                                                            {"ShowToolbar", "\1\0"s},
                                                            {"DefaultZoomScale", "\0\0\1\0"s},
                                                            {"PageUnits", "\1"},
                                                            {"MaxOpenDocuments", "\x32\0\0\0"s},
                                                            {"NoteColorBlue", "\x99\x99\0\0"s},
                                                            {"DefaultFitType", "XYZ\0"s},
                                                            {"NoteFontName", "Helvetica\0"s},
                                                            {"uipRecentFile2", "/C/A.PDF\0"s},
                                                            {"gReuseWindow", "\0"s},
                                                            {"PrintToFile", "\0\0\0\0"s}};
    for (const auto& [key, value] : expected) EXPECT_EQ(keys[key], value) << key;
    EXPECT_FALSE(keys.contains("HighlightColorRed")); // it is the system's
}

TEST_F(Preferences, AreReadWhateverTheirWidth) {
    Store("GreekThreshold", "\xC8");
    Store("ThreadIndicator", "\7\0\0\0\1\2\3\4\5"s);
    Store("HighlightColorGreen", "\1");
    Store("NoteLabel", std::string(400, 'n') + '\0');
    Store("ShowToolbar", "\0"s);
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefGreekThreshold), 200);
    EXPECT_EQ(UIAppGetPreference(kPrefThreadIndicator), 7);
    EXPECT_EQ(viewer::PrefText(kPrefNoteLabel), std::string(255, 'n'));
    OpenPages({""});
    EXPECT_EQ(Bounds(ViewOfType("UIDocView")).top, Bounds(ViewOfType("ClientAreaView")).top);
    Quit();
    EXPECT_EQ(Keys()["HighlightColorGreen"], "\1\0\0\0"s);
}

TEST_F(Preferences, ADamagedFileGivesTheDefaultsAndIsLeftAlone) {
    const std::string junk(300, '\x7F');
    std::ofstream(File()) << junk;
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefMaxOpenDocuments), 50);
    EXPECT_TRUE(OpenPages({""}));
    EXPECT_EQ(Quit(), 0);
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_EQ(Bytes(), junk);
}

TEST_F(Preferences, AFileThatCannotBeWrittenKeepsItsValues) {
    Store("GreekThreshold", "\x09");
    const std::string before = Bytes();
    std::filesystem::create_directories(File() + "$/in-the-way"); // rights don't stop the superuser
    Launch();
    EXPECT_EQ(UIAppGetPreference(kPrefGreekThreshold), 9);
    UIAppSetPreference(kPrefGreekThreshold, 4);
    EXPECT_EQ(Quit(), 0);
    EXPECT_EQ(Bytes(), before);
}

} // namespace

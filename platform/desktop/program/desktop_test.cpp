// The desktop as its user meets it: started with a script of keys and pointer, judged by its files.
// Icons stand in a column from the top left corner: the viewer first, then the folders.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

class Desktop : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(mkdtemp(folder.data()));
        fs::create_directories(desk = folder + "/data/Desktop");
    }
    void TearDown() override { fs::remove_all(folder); }

    // Plays the lines, waiting after each, and then shuts the desktop down.
    int Play(std::initializer_list<std::string> lines) {
        std::ofstream script(folder + "/script");
        script << "await Desktop\n";
        for (const std::string& line : lines) script << line << "\nidle\n";
        script << "click 2 900 700\nidle\nkey t\nidle\nkey Alt+y\n" << std::flush;
        const std::string command = "cd " + folder +
                                    " && env -u HOME -u PM_SESSION VELLIXA_DATA=data PM_SCREEN=1024x768 "
                                    "PM_SCRIPT=script timeout 100 " PROGRAM;
        return std::system(command.c_str());
    }

    std::string folder = fs::temp_directory_path() / "desktopXXXXXX";
    fs::path desk;
};

TEST_F(Desktop, MakesRenamesOpensAndDeletesFolders) {
    fs::create_directories(desk / "Work");
    for (const char* name : {"keep", "old"}) std::ofstream(desk / "Work" / name) << "text";
    EXPECT_EQ(Play({"click 2 900 700", "key f", "await Folder - Properties", "text Letters", "key Enter",
                    "click 1 900 700", "key w", "key Enter", "await Work", "key k", "key Delete", "key Enter",
                    "key o", "key Delete", "key Alt+y"}),
              0);
    EXPECT_TRUE(fs::is_directory(desk / "Letters"));
    EXPECT_TRUE(fs::exists(desk / "Work/keep")); // Enter answers no
    EXPECT_FALSE(fs::exists(desk / "Work/old"));
}

TEST_F(Desktop, DraggingMovesAndWithCtrlCopies) {
    fs::create_directories(desk / "A");
    for (const char* name : {"B1", "B2"}) std::ofstream(desk / name) << "text";
    EXPECT_EQ(Play({"move 60 300\ndown 1", "move 60 250", "hold Ctrl", "move 60 130", "up 1", "release Ctrl",
                    "move 60 210\ndown 1", "move 60 180", "move 60 130", "up 1"}),
              0);
    EXPECT_TRUE(fs::exists(desk / "A/B1") && fs::exists(desk / "A/B2") && fs::exists(desk / "B2"));
    EXPECT_FALSE(fs::exists(desk / "B1"));
}

} // namespace

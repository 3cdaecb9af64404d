/*
 * Plays scripts of mouse and keyboard input to the two programs of sessiondemo and checks what
 * they print. Play starts the first program in a new temporary folder that holds the script,
 * collects the output and expects the exit status 0. The tests search this output for single lines
 * and don't compare it as a whole, because two processes write to it and the order of their lines
 * is not fixed.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

namespace {

// Runs both programs with a script. Returns their output when both have ended.
std::string Play(const std::string& script) {
    std::string folder = std::filesystem::temp_directory_path() / "demoXXXXXX", output;
    // Replaces the six X in place, so `folder` is the name of the new folder from here on.
    EXPECT_TRUE(mkdtemp(folder.data()));
    std::ofstream(folder + "/script") << "await Guest\n" << script;
    const std::string command = "cd " + folder +
                                " && VELLIXA_DATA=data PM_SCREEN=640x480 PM_SCRIPT=script " SHELL_PROGRAMS
                                "/sessiondemo";
    FILE* programs = popen(command.c_str(), "r");
    // The end of the file comes only when every process that holds the pipe has closed it. So the
    // output of the second program is included even if the first one ends earlier, as in the last
    // test.
    for (int c; (c = std::fgetc(programs)) != EOF;) output += char(c);
    EXPECT_EQ(pclose(programs), 0);
    std::filesystem::remove_all(folder);
    return output;
}

TEST(SessionDemo, TypingCopyingAndDraggingCrossBetweenThePrograms) {
    const std::string output =
        Play("click 1 100 90\nidle\ntext one\nkey Shift+Home\nkey Ctrl+c\nidle\n"
             "click 1 420 190\nidle\nkey Ctrl+v\ntext two\nkey Shift+Home\nkey Ctrl+c\nidle\n"
             "click 1 100 90\nidle\nkey End\nkey Ctrl+v\nidle\n"
             "move 560 300\ndown 2\nidle\nmove 550 300\nidle\nmove 300 70\nidle\nup 2\nidle\n"
             "close\n");
    for (const char* line : {"Host: oneonetwo\n", "Guest: onetwo\n", "Host got Guest\n"})
        EXPECT_NE(output.find(line), output.npos) << line << output;
}

TEST(SessionDemo, TheOwnerServesTheScreenAfterItsOwnEnd) {
    const std::string output = Play("click 1 100 90\nidle\nkey Alt+F4\nidle\n"
                                    "click 1 420 190\nidle\ntext late\nidle\nkey Alt+F4\n");
    EXPECT_NE(output.find("Guest: late\n"), output.npos) << output;
}

} // namespace

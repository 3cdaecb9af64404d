// Runs the viewer's program from outside, and checks how it finds its modules and what it reports if it
// can't.
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/desktop/objects.h"
#include "shell/test_viewer.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

// Gives each test a way to run the program from a folder where chosen modules are missing. The
// program puts its own folder first in the module search path, so the modules beside it are what
// it finds first.
class Launcher : public UnstartedViewerTest {
protected:
    // Makes a folder "bin" with the program and all its modules except those in `without`.
    void Install(std::initializer_list<std::string_view> without) {
        // Starts from an empty folder, so that a module from an earlier case cannot stand in for a
        // missing one.
        fs::remove_all(folder + "/bin");
        fs::create_directory(folder + "/bin");
        fs::copy(PROGRAM, folder + "/bin");
        for (const fs::directory_entry& entry : fs::directory_iterator(PROGRAMS)) {
            const std::string name = entry.path().filename();
            if (name.ends_with(".so") && !std::ranges::count(without, name))
                fs::create_symlink(entry, folder + "/bin/" + name);
        }
    }
    Outcome RunInstalled(const char* script) const { return RunProgram({"/s"}, script, "./bin/vellixa"); }
};

// The quotes in the first name test ArgumentText(), which doubles them: the viewer receives "a
// ""b"".pdf" as one argument.
TEST_F(Launcher, OpensFilesByRelativePathsUnderEitherName) {
    for (const char* name : {"a \"b\".pdf", "ü.pdf"}) Write(name, FileText(Pages({""})));
    // An alert would take one of the keys, and the program would not end.
    const Outcome outcome = RunProgram({"--", "a \"b\".pdf", "./ü.pdf"},
                                       "key F3\nidle\nshot one.png\nkey F3\n", PROGRAMS "/novapage.exe");
    EXPECT_EQ(outcome.exitCode, 0);
    EXPECT_EQ(outcome.output, "");
    EXPECT_TRUE(fs::exists(folder + "/one.png"));
}

// The code page has "ü", but not the Japanese characters.
TEST_F(Launcher, OpensAFileByADrivePathThatTheCodePageLacks) {
    fs::create_directory(data + "/Grün");
    fs::rename(Write("a.pdf", FileText(Pages({""}))), data + "/Grün/報告.pdf");
    // An alert would take the key, and the program would not end.
    EXPECT_EQ(RunProgram({"C:\\Grün\\報告.pdf"}, "key F3\n").exitCode, 0);
}

TEST_F(Launcher, GivesItsFileTheIdentifierOnce) {
    // The program joins its identifying thread before it ends, so the identifier is assigned by
    // the time this returns.
    ASSERT_EQ(RunProgram({"/s"}, "quit\n").exitCode, 0);
    char path[1024] = "";
    WinQueryObjectPath(WinQueryObject("<VELLIXA_PERUSA_EXE>"), path, sizeof path);
    EXPECT_TRUE(platform::SameFile(path, platform::DrivePath(PROGRAM))) << path;

    fs::remove(data + "/OS2/EA.DB"); // would be created again if the identifier were assigned again
    ASSERT_EQ(RunProgram({"/s"}, "quit\n").exitCode, 0);
    EXPECT_FALSE(fs::exists(data + "/OS2/EA.DB"));
}

TEST_F(Launcher, TellsWhichModuleIsMissing) {
    // A module that cannot be loaded also gives exit code 0, so there only the text tells failure
    // from success. An empty `text` matches any output. The 8 is passed on from the viewer, as
    // main() has no such code itself.
    const struct {
        std::initializer_list<std::string_view> without;
        const char* text;
        int exitCode;
    } cases[] = {
        {{}, "", 0},
        {{"libviewer.so"}, "VIEWER.DLL could not be loaded (code 0x2)", 0},
        {{"libpdscreen.so"}, "PDSCREEN.DLL could not be loaded", 0},
        {{"libviewer.so", "liblocalepm.so"}, "Error loading VIEWER.DLL\nrc = Ox2", 0},
        {{"liblocalepm.so"}, "", 8},
    };
    for (const auto& [without, text, exitCode] : cases) {
        Install(without);
        // Enter closes the message box, if there is one.
        const Outcome outcome = RunInstalled("key Enter\nquit\n");
        EXPECT_EQ(outcome.exitCode, exitCode) << text;
        EXPECT_TRUE(outcome.output.starts_with(text)) << outcome.output;
    }
}

TEST_F(Launcher, EndsWithTwoWhenTheViewerHasNoEntry) {
    Install({"libviewer.so"});
    // This library loads but lacks the entry that main() looks up, which leads to kNoEntry instead
    // of kNotLoaded.
    fs::create_symlink(PROGRAMS "/libdizozer.so", folder + "/bin/libviewer.so");
    const Outcome outcome = RunInstalled("key Enter\n");
    EXPECT_EQ(outcome.exitCode, 2);
    EXPECT_TRUE(outcome.output.starts_with("VIEWER.DLL is damaged")) << outcome.output;
}

TEST_F(Launcher, AnOpenDialogFollowsTheScaleOfTheScreen) {
    const std::string file = Write("a.pdf", FileText(Pages({"1 0 0 rg 0 0 200 200 re f"})));
    // Returns the bytes of a picture of the dialog opened at `scale`, after the script lines in
    // `change` have run while it is open.
    const auto picture = [&](const std::string& scale, const std::string& change) {
        const std::string script = "key Ctrl+p\nidle\n" + change + "shot dialog.png\nquit\n";
        EXPECT_EQ(RunProgram({"PM_SCALE=" + scale, PROGRAM, "/s", file}, script, "env").exitCode, 0);
        std::ifstream in(folder + "/dialog.png", std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    for (const std::string scale : {"1.25", "2"})
        EXPECT_TRUE(picture("1", "scale " + scale + "\nidle\n") == picture(scale, "")) << scale;
}

TEST_F(Launcher, SaysInOneLineThatThereIsNoDisplay) {
    const Outcome outcome = RunProgram({"-u", "PM_SCREEN", "SDL_VIDEODRIVER=dummy", PROGRAM}, "", "env");
    EXPECT_EQ(outcome.exitCode, 1);
    // Nothing follows "available" here, because ReportNoDisplay() adds a colon and a reason only
    // if a late library reports a problem.
    EXPECT_EQ(outcome.output, "vellixa: no display is available\n");
}

} // namespace

#include "platform/attributes/file_operations.h"
#include "platform/control/clock.h"
#include "platform/control/processes/test_process.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

namespace {

constexpr char kPlugIn[] = PROGRAMS "/browser/brwsplug.dll", kCopy[] = "C:\\WEB\\PLUGINS\\BRWSPLUG.DLL";

class PlugInst : public testing::Test {
protected:
    void SetUp() override {
        platform::DeleteTree("C:\\WEB");
        DosCreateDir("C:\\WEB"), DosCreateDir("C:\\WEB\\PLUGINS");
        PrfWriteProfileString(HINI_USERPROFILE, "Netscape", "3.0", "C:\\WEB");
        profile = PrfOpenProfile("C:\\WEB\\netscape.ini");
    }
    void TearDown() override { PrfCloseProfile(profile); }

    // Returns the exit code of PLUGINST, followed by its output.
    static std::string Run(const std::vector<std::string>& arguments) {
        std::string tail, output(1000, '\0');
        for (const std::string& argument : arguments) tail += platform::QuotedArgument(argument) + " ";
        StandardHandles handles;
        platform::OpenFile("C:\\WEB\\OUTPUT", platform::Access::Create, &handles.output);
        platform::SetFileLength(handles.output, 0);
        RESULTCODES result = {};
        DosExecPgm(nullptr, 0, EXEC_SYNC, platform::ArgumentBlock("pluginst", tail).c_str(), nullptr, &result,
                   "pluginst", &handles);
        size_t length = 0;
        platform::SeekFile(handles.output, 0);
        platform::ReadFile(handles.output, output.data(), output.size(), &length);
        platform::CloseFile(handles.output);
        return std::to_string(result.codeResult) + output.substr(0, length);
    }
    void PutType(int n, const char* type) {
        PrfWriteProfileString(profile, "Viewers", ("TYPE" + std::to_string(n)).c_str(), type);
    }
    std::string Entry(const char* application, const char* key) {
        char text[300];
        PrfQueryProfileString(profile, application, key, "-", text, sizeof text);
        return text;
    }
    std::string Entries() {
        return Entry("Viewers", "TYPE0") + " " + Entry("Viewers", "TYPE1") + " " + Entry("Viewers", "TYPE2") +
               " " + Entry("Suffixes", "application/vnd.fdf") + " " + Entry("Viewers", "application/vnd.fdf");
    }

    HINI profile = 0;
};

TEST_F(PlugInst, InstallsTwiceAndRemoves) {
    PutType(0, "text/x");
    for (const char* fourth : {"", "delete"}) {
        EXPECT_EQ(Run({kPlugIn, "\\PLUGINS", "3.0", fourth}), "0");
        EXPECT_EQ(Entries(),
                  "text/x application/vnd.fdf - fdf " + platform::DrivePath(PROGRAMS "/novapage.exe"));
        EXPECT_EQ(std::filesystem::file_size(*platform::HostPath(kCopy)),
                  std::filesystem::file_size(kPlugIn));
    }
    EXPECT_EQ(Run({kPlugIn, "\\PLUGINS", "3.0", "DELETE"}), "0");
    EXPECT_EQ(Entries(), "text/x - - - -");
    EXPECT_FALSE(platform::FileExists(kCopy));
}

TEST_F(PlugInst, TellsWhatFailsAndSparesTheTypesOfOthers) {
    EXPECT_EQ(Run({}) + Run({"a", "b", "c", "d", "e"}) + Run({"short.dll", "\\PLUGINS", "3.0"}), "002");
    EXPECT_TRUE(Run({kPlugIn, "\\PLUGINS", "9.9"}).find("FAILED") != std::string::npos);
    EXPECT_EQ(Entries(), "- - - - -");
    for (int n = 0; n < 99; n++) PutType(n, "text/x");
    EXPECT_EQ(
        Run({"C:\\browser\\brwsplug.dll", "\\PLUGINS", "3.0", "DELETE"}),
        "0Copy C:\\browser\\brwsplug.dll to  C:\\WEB\\PLUGINS\\brwsplug.dll FAILED  Error code - SYS002 \n");
    EXPECT_EQ(Entry("Viewers", "TYPE98"), "text/x");
}

TEST_F(PlugInst, SetsUpAnObjectAndClosesTheViewer) {
    EXPECT_EQ(Run({"<NOBODY>", "TITLE=x"}), "1");
    EXPECT_TRUE(Run({PROGRAMS "/vellixa", "OBJECTID=<VELLIXA_PERUSA_EXE>"}).starts_with("0Vellixa Exe "));
    EXPECT_NE(WinQueryObject("<VELLIXA_PERUSA_EXE>"), 0u);

    setenv("PM_SCREEN", "640x480", 1);
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    RESULTCODES viewer = {};
    ASSERT_EQ(DosExecPgm(nullptr, 0, EXEC_ASYNCRESULT, platform::ArgumentBlock("vellixa", "/s /o").c_str(),
                         nullptr, &viewer, "vellixa"),
              0u);
    while (!WinIsWindowShowing(WinWindowFromID(WinQueryActiveWindow(), FID_CLIENT))) platform::Wait(10);
    EXPECT_EQ(Run({kCopy}), "0");
    const RESULTCODES end = Role::Finish(viewer.codeTerminate);
    EXPECT_EQ(end.codeTerminate | end.codeResult, 0u);
    WinDestroyMsgQueue(queue);
}

} // namespace

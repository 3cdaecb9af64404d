#include "shell/plug_in_files.h"

#include "platform/control/files/drives.h"
#include "shell/test_viewer.h"
#include "support/atom.h"

#include <filesystem>

namespace {

using PlugInFiles = UnstartedViewerTest;

TEST_F(PlugInFiles, OnlyTheGoodOneStaysAndOnlyTheFailingOneIsReported) {
    namespace fs = std::filesystem;
    fs::copy(PROGRAMS "/liblocalepm.so", folder);
    platform::SetLibraryPath(platform::DrivePath(folder));
    unsetenv("VELLIXA_PLUG_INS");
    fs::create_directory(folder + "/plug_ins");
    Write("plug_ins/a-text.api", "no module");
    fs::copy(PROGRAMS "/libdizozer.so", folder + "/plug_ins/b-no-entry.api");
    fs::copy(PROGRAMS "/libFailingPlugin.so", folder + "/plug_ins/failing.api");
    fs::copy(PROGRAMS "/libSamplePlugin.so", folder + "/plug_ins/SAMPLING.API");
    Launch();
    EXPECT_NE(AlertText().find("failing.api"), std::string::npos) << AlertText();
    Key("Enter");
    EXPECT_EQ(TakeAlerts().size(), 1u);
    EXPECT_TRUE(RTGetHFTByNameAndVersion(RTAtomFromString("Sample"), 1));

    const auto stopAtTheGoodOne = [](RTWord file, RTWord) -> RTBool {
        return !reinterpret_cast<UILPlugInFile*>(file)->path.ends_with("SAMPLING.API");
    };
    RTExtensionHandler* handler = WIN_GetPlugInFileHandler();
    char name[4];
    EXPECT_EQ(handler->getName(handler, WIN_EnumPlugInFiles(stopAtTheGoodOne, 0), name, sizeof name), 12);
    EXPECT_STREQ(name, "SAM");
}

} // namespace

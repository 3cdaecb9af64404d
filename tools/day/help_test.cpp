// Tests the option --help of the programs.
#include "desktop/tools/common/test_tools.h"

namespace {

// The option --help must work without a display and a data folder, and do nothing else: docunins, for
// example, deletes files.
TEST(Help, IsTheOnlyThingThatHappens) {
    for (const std::string program :
         {"vellixa", "desktop", "netscape", "clipos2", "docunins", "pluginst", "rexx", "logon", "format"}) {
        const ToolRun run =
            RunTool("-i VELLIXA_DATA=new sh -c '\"$0\" --help 2>/dev/null' " SHELL_PROGRAMS "/" + program);
        EXPECT_EQ(run.exitCode, 0) << program;
        EXPECT_TRUE(run.output.starts_with("Usage: ")) << program << ": " << run.output;
        EXPECT_FALSE(std::filesystem::exists(Host("C:\\new"))) << program;
    }
}

} // namespace

// Measures a whole run of DESKSAVE on a desktop with 2,000 programs in 20 folders.
#include "desktop/tools/common/test_tools.h"

#include <benchmark/benchmark.h>

namespace {

// Programs are numbered folder * kPerFolder + i, so the last one is 19 * 100 + 99 = 1999. The
// benchmark waits for that name in the output, so it must change with these constants.
constexpr int kFolders = 20, kPerFolder = 100;

void Furnish() {
    for (int folder = 0; folder < kFolders; folder++) {
        const std::string location = "<FOLDER" + std::to_string(folder) + '>';
        Create("WPFolder", "Folder " + std::to_string(folder), "OBJECTID=" + location);
        for (int i = 0; i < kPerFolder; i++) {
            const std::string name = std::to_string(folder * kPerFolder + i);
            Create("WPProgram", "Tool " + name,
                   "EXENAME=Z:\\bin\\cp;PARAMETERS=-v %*;STARTUPDIR=C:\\;OBJECTID=<TOOL" + name + '>',
                   location.c_str());
        }
    }
}

void Save2000Objects(benchmark::State& state) {
    // mkdtemp replaces the XXXXXX inside `folder` itself, so the string names the real directory
    // when it is removed at the end.
    std::string folder = std::filesystem::temp_directory_path() / "backupXXXXXX";
    platform::MapDrive('C', {mkdtemp(folder.data())});
    Furnish();
    platform::LeaveDesktop();
    // The first run finds no earlier backup. Later runs also rename the previous DESKSAVE.DAT to
    // DESKSAVE.OLD.
    for (auto _ : state)
        if (const ToolRun run = RunTool("desksave /Y"); run.exitCode || !run.Says("Writing Tool 1999\n"))
            state.SkipWithError("the backup failed");
    std::filesystem::remove_all(folder);
}
BENCHMARK(Save2000Objects)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

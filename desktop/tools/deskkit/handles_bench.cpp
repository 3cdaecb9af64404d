// Measures how long it takes to find the path of one of 20,000 handles, in a tree with five levels.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/test_records.h"
#include "platform/control/files/drives.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {

constexpr int kNodes = 20'000, kPerFolder = 10;

void WriteTable(HINI profile) {
    constexpr size_t kBlockSize = 60'000;
    std::string table = "head" + by_hand::Drive("C:") + by_hand::Node(1, 0, "C:");
    // Numbers 2 to 11 are in folder 1, numbers 12 to 21 in folder 2, and so on. Thus a folder has
    // a smaller number than its contents.
    for (int number = 2; number <= kNodes; number++)
        table += by_hand::Node(number, (number - 2) / kPerFolder + 1, "Name " + std::to_string(number));
    // The keys count up from BLOCK1 without a gap, because reading ends at the first missing one.
    // The cut is made by size alone, so a record can be split between two blocks.
    for (size_t i = 0; i * kBlockSize < table.size(); i++) {
        const std::string block = table.substr(i * kBlockSize, kBlockSize),
                          key = "BLOCK" + std::to_string(i + 1);
        PrfWriteProfileData(profile, "PM_Workplace:Handles0", key.c_str(), block.data(), block.size());
    }
    PrfWriteProfileString(profile, "PM_Workplace:ActiveHandles", "HandlesAppName", "PM_Workplace:Handles0");
}

void PathAmong20000(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / "handlesXXXXXX", path;
    platform::MapDrive('C', {mkdtemp(folder.data())});
    const HINI user = PrfOpenProfile("C:\\USER.INI"), system = PrfOpenProfile("C:\\SYSTEM.INI");
    PrfWriteProfileString(user, "PM_Workplace:BaseClass", "ClassList", "WPFileSystem");
    WriteTable(system);
    SetInis(user, system);
    // 7919 and 20,000 have no common factor, so the steps reach each number once before one
    // repeats: 7920, 15839, 3758 and so on. The first call reads the table from the profile, and
    // later calls find it in memory.
    unsigned step = 0;
    for (auto _ : state)
        if (!PathFromObject(HINI_PROFILE, MakeDiskHandle((step += 7919) % kNodes + 1), &path))
            state.SkipWithError("no path");
    for (HINI profile : {user, system}) PrfCloseProfile(profile);
    std::filesystem::remove_all(folder);
}
BENCHMARK(PathAmong20000)->Unit(benchmark::kMicrosecond);

} // namespace

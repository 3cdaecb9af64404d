// Reading and writing settings, the disk included.
#include "platform/profile/profile.h"

#include "platform/control/files/drives.h"
#include "platform/profile/ini_file.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

namespace {

// An open profile with `keys` keys, whose values have `size` bytes each.
class Filled {
public:
    // Encodes the whole file at once, because writing each key through the profile functions would
    // save the file each time. The stream is closed at the end of its statement, so the file is
    // complete when it is opened.
    Filled(int keys, size_t size) {
        std::string pattern = std::filesystem::current_path() / "profileXXXXXX";
        folder_ = mkdtemp(pattern.data());
        platform::MapDrive('X', {folder_});
        platform::IniFile contents;
        for (int i = 0; i < keys; i++) contents.Set("Application", std::to_string(i), std::string(size, 'x'));
        std::ofstream(folder_ + "/TEST.INI", std::ios::binary) << contents.Encode();
        profile = PrfOpenProfile("X:\\TEST.INI");
    }
    // The profile is closed while its drive still exists.
    ~Filled() {
        PrfCloseProfile(profile);
        platform::UnmapDrive('X');
        std::filesystem::remove_all(folder_);
    }
    HINI profile;

private:
    std::string folder_;
};

void Read10000Keys(benchmark::State& state) {
    Filled filled(10'000, 40);
    char value[40];
    for (auto _ : state) {
        for (int i = 0; i < 10'000; i++) {
            // The call overwrites `size`, so it is set anew for each key.
            uint32_t size = sizeof value;
            if (!PrfQueryProfileData(filled.profile, "Application", std::to_string(i).c_str(), value, &size))
                state.SkipWithError("a key is missing");
        }
    }
}
BENCHMARK(Read10000Keys)->Unit(benchmark::kMillisecond);

void WriteOneKeyOfAMegabyte(benchmark::State& state) {
    Filled filled(1000, 1000);
    int value = 0;
    for (auto _ : state) {
        // The number changes each time, so that there is always something to store.
        value++;
        if (!PrfWriteProfileData(filled.profile, "Application", "500", &value, sizeof value))
            state.SkipWithError("could not write");
    }
}
// Real time includes waiting for the disk, which CPU time would leave out.
BENCHMARK(WriteOneKeyOfAMegabyte)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

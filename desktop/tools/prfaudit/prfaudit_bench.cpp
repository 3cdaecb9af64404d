// Measures a whole run of PRFAUDIT on a desktop without errors, with 2,000 objects and 20,000 handles. The
// counter cpu_seconds is the processor time of PRFAUDIT and of the shell that it starts.
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/saved_data.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <sys/resource.h>

using namespace platform;
using namespace platform::desktop;
namespace fs = std::filesystem;

namespace {

// The product of the first two gives the 20,000 files, and 200 times 10 gives the 2,000 objects.
constexpr int kFolders = 200, kFilesEach = 100, kObjectsEach = 10;

// Odd numbers become programs and even ones shadows, so both ways of referring to a file are
// measured equally often. The zeros behind the program's file leave its working directory
// unspecified.
std::string RecordFor(int number, uint16_t file) {
    SavedData record;
    record.className = number % 2 ? "WPProgram" : "WPShadow";
    record.Set("WPAbstract", 1, SavedData::kText, Terminated("Object " + std::to_string(number)));
    if (number % 2)
        record.Set("WPProgramRef", 11, SavedData::kBytes, Bytes({file, 0, 0, 0, 0, 0, 0}));
    else
        record.Set("WPShadow", 104, SavedData::kNumber, Bytes(MakeHandle(Kind::FileSystem, file), 4));
    return *record.Encode();
}

void Furnish(const fs::path& data) {
    // Asking for the desktop makes the shell set it up. The process must then leave it before it
    // edits the profiles directly.
    WinQueryObject("<WP_DESKTOP>");
    platform::LeaveDesktop();
    Profile user(HINI_USERPROFILE), system(HINI_SYSTEMPROFILE);
    HandleTable handles(system);
    // Raised before each use, so the objects get the numbers 1001 to 3000.
    int number = 1000;
    for (int folder = 0; folder < kFolders; folder++) {
        const fs::path place = data / "Desktop" / ("Folder " + std::to_string(folder));
        fs::create_directory(place);
        const std::string path = platform::DrivePath(place.string());
        std::vector<uint32_t> content;
        for (int file = 0; file < kFilesEach; file++) {
            const std::string name = "Document " + std::to_string(file) + ".pdf";
            std::ofstream(place / name).flush();
            const uint16_t handle = handles.Enter(path + '\\' + name);
            // Every file gets a handle, but only the first ten in a folder get an object.
            if (file >= kObjectsEach) continue;
            content.push_back(uint32_t(++number));
            user.Write(kAbstractObjects, HexKey(content.back()), RecordFor(number, handle));
        }
        // The folder's own handle is looked up after its files were entered, because entering
        // their paths also enters the folder.
        user.Write(kFolderContents, HexKey(handles.Find(path)), Bytes(content));
    }
    handles.Save(&system);
    user.Commit();
}

// Counts only child processes that have ended and been waited for, which is the case once system()
// returns.
double ChildSeconds() {
    rusage use;
    getrusage(RUSAGE_CHILDREN, &use);
    return double(use.ru_utime.tv_sec + use.ru_stime.tv_sec) +
           double(use.ru_utime.tv_usec + use.ru_stime.tv_usec) / 1e6;
}

void WholeCheck(benchmark::State& state) {
    // mkdtemp replaces the X characters in place, so `data` names the real folder afterwards.
    std::string data = fs::temp_directory_path() / "prfauditXXXXXX";
    platform::MapDrive('C', {mkdtemp(data.data())});
    Furnish(data);
    const std::string audit =
        "cd " + data + " && VELLIXA_DATA=$PWD " SHELL_PROGRAMS "/prfaudit /S </dev/null >/dev/null";
    // Taken after the desktop is set up, so that this work is not counted.
    const double before = ChildSeconds();
    for (auto _ : state) {
        if (system(audit.c_str()) != 0) state.SkipWithError("the check failed");
    }
    state.counters["cpu_seconds"] = {ChildSeconds() - before, benchmark::Counter::kAvgIterations};
    // If PRFAUDIT had found errors, the time would not be comparable.
    if (system(("grep -q '  Object \\|=>' " + data + "/PRFAUDIT.LOG").c_str()) == 0)
        state.SkipWithError("faults found");
    fs::remove_all(data);
}
// The work happens in child processes, so the processor time of this process would say nothing
// about it. That is why real time is measured.
BENCHMARK(WholeCheck)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

// Measures scripts that run in this process, with a data folder of their own.
#include "platform/control/files/drives.h"
#include "platform/rexx/rexx.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

class Machine {
public:
    Machine() : folder_(std::filesystem::temp_directory_path() / "lanXXXXXX") {
        platform::MapDrive('C', {mkdtemp(folder_.data())});
        platform::RegisterRexxFunction("LoadNetRxFnFuncs", "NETRXFN", "LoadNetRxFnFuncs");
        platform::RunRexx("load", "call LoadNetRxFnFuncs\n", "");
    }
    ~Machine() { std::filesystem::remove_all(folder_); }

private:
    std::string folder_;
};

void Run(benchmark::State& state, const std::string& script) {
    if (platform::RunRexx("bench", script + '\n', "").result != "0") state.SkipWithError("the script failed");
}

// Returns a script that adds users. They have no passwords, because the time for hashing these would be
// measured, too.
std::string AddUsers(int first, int count) {
    return "do n = " + std::to_string(first) + " for " + std::to_string(count) +
           "; u.name = 'U'n; if NetAdd(280, 'u', '') \\== 0 then exit 1; end; exit 0";
}

void AddThousandUsers(benchmark::State& state) {
    const Machine machine;
    for (int first = 0; [[maybe_unused]] auto step : state) Run(state, AddUsers(1000 * first++, 1000));
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(AddThousandUsers)->Unit(benchmark::kMillisecond)->Iterations(3)->UseRealTime();

void ListThreeThousandUsers(benchmark::State& state) {
    const Machine machine;
    Run(state, AddUsers(1, 2999));
    for (auto _ : state) Run(state, "call NetEnumerate 280, 'x'; exit x.0 - 3000");
}
BENCHMARK(ListThreeThousandUsers)->Unit(benchmark::kMillisecond)->Iterations(100);

} // namespace

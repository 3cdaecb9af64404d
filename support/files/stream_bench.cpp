#include "support/files/file.h"
#include "support/files/stream.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

constexpr int32_t kSize = 100'000'000;

// Copies a file through a read stream and a write stream. The file is already in the host's cache.
void CopyFile(benchmark::State& state) {
    RTPathPtr from(RTFileSysGetTempPathName(nullptr, nullptr)),
        to(RTFileSysGetTempPathName(nullptr, nullptr));
    RTFilePtr in(RTFileOpen(nullptr, from.get(), kFileWrite)), out(RTFileOpen(nullptr, to.get(), kFileWrite));
    std::vector<char> piece(8000, 'x');
    for (int32_t done = 0; done < kSize; done += int32_t(piece.size())) {
        RTFileWrite(in.get(), piece.data(), int32_t(piece.size()));
    }
    for (auto _ : state) {
        RTStmPtr source(RTFileStmRdOpen(in.get(), uint16_t(state.range(0))));
        RTStm* target = RTFileStmReplaceOpen(out.get(), uint16_t(state.range(0)));
        while (int32_t count = RTStmRead(piece.data(), 1, int32_t(piece.size()), source.get())) {
            RTStmWrite(piece.data(), 1, count, target);
        }
        if (RTStmClose(target) != 0) state.SkipWithError("not written");
    }
    state.SetBytesProcessed(state.iterations() * kSize);
    RTFileCloseRemove(in.release());
    RTFileCloseRemove(out.release());
}
BENCHMARK(CopyFile)->Arg(4096)->Arg(32767)->Unit(benchmark::kMillisecond);

void ReadBytes(benchmark::State& state) {
    std::vector<uint8_t> data(1'000'000, 1);
    int64_t sum = 0;
    for (auto _ : state) {
        RTStmPtr stm(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        for (int byte; (byte = RTStmGetc(stm.get())) >= 0;) sum += byte;
    }
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * int64_t(data.size()));
}
BENCHMARK(ReadBytes);

} // namespace

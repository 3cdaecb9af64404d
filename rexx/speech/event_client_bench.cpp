#include "rexx/speech/event_client.h"
#include "rexx/speech/testdata/recorder/recorder.h"

#include <benchmark/benchmark.h>

namespace {

// Measures how long it takes to send a line to the recorder and to read it there.
void EventLine(benchmark::State& state) {
    Recorder recorder("BENCH", 64);
    speech::EvrStart("bench");
    for (auto _ : state) {
        if (speech::EvrWriteEvent("Entering Rexx%s", "SR_DosRead") || recorder.Next(0).empty())
            state.SkipWithError("a line was lost");
    }
    speech::EvrStop();
}
BENCHMARK(EventLine)->Unit(benchmark::kMicrosecond);

} // namespace

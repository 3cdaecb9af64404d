// Measures how long it takes to search pages of text.
#include "docmodel/test_bench_document.h"
#include "docmodel/text/text_find.h"
#include "docmodel/words/test_pages.h"

#include <benchmark/benchmark.h>

namespace {

int32_t CountHits(PDFind* find, int32_t page, const char* text) {
    int32_t count = 0;
    PDFindSetPage(find, page);
    while (PDTextSelectPtr{PDFindText(find, text, 0, 0, 0, nullptr, 0)}) count++;
    return count;
}

// Searches pages of 550 words, with a hit on each of their 50 lines.
void FindText(benchmark::State& state, int32_t pages, const char* text) {
    const BenchDocument file(PagesOfWords(pages, 50));
    const PDDocPtr doc = file.Open();
    const PDFindPtr find(PDFindCreate(doc.get()));
    int64_t hits = 0;
    for (auto _ : state) {
        hits = 0;
        for (int32_t i = 0; i < pages; i++) hits += CountHits(find.get(), i, text);
    }
    state.counters["hits"] = double(hits);
    state.counters["pages"] = {double(pages), benchmark::Counter::kIsIterationInvariantRate};
}
BENCHMARK_CAPTURE(FindText, WordAmongKnownWords, 1, "fox");
BENCHMARK_CAPTURE(FindText, PhraseAmongKnownWords, 1, "lazy dogs, again");
BENCHMARK_CAPTURE(FindText, WordInManyPages, 500, "fox")->Unit(benchmark::kMillisecond);

} // namespace

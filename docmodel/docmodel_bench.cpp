// Measures how long it takes to open a document with many pages, and to find its pages.
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "docmodel/test_bench_document.h"
#include "objects/test_file.h"

#include <benchmark/benchmark.h>

namespace {

// CountPages refuses more than kMaxPages pages, so this number can't grow beyond that limit.
constexpr int kPages = 32000;

// Returns a file in which all pages are kids of the same node.
std::string FlatFile() {
    // Object 1 is the catalog and object 2 the page tree node, whose text must wait until all kids
    // are known. Page i becomes object 3 + i, so the last one is object 32002.
    std::vector<std::pair<int, std::string>> objects = {{1, "<< /Pages 2 0 R >>"}, {2, ""}};
    std::string kids;
    for (int i = 0; i < kPages; i++) {
        objects.push_back({3 + i, "<< /Type /Page /Parent 2 0 R /Resources << /Font << >> >> >>"});
        kids += std::to_string(3 + i) + " 0 R ";
    }
    objects[1].second = "<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(kPages) +
                        " /Kids [" + kids + "] >>";
    return TestFile().Add(objects, "/Root 1 0 R").text;
}

void OpenDocument(benchmark::State& state) {
    const BenchDocument file(FlatFile());
    // The returned pointer is dropped at once, so the time includes closing the document.
    for (auto _ : state) file.Open();
}
BENCHMARK(OpenDocument)->Unit(benchmark::kMillisecond);

void LastPage(benchmark::State& state) {
    const BenchDocument file(FlatFile());
    for (auto _ : state) {
        // Each round gets a newly opened document, so it can't profit from the round before.
        // Opening and closing stay outside the measured time.
        state.PauseTiming();
        PDDocPtr doc = file.Open();
        state.ResumeTiming();
        PDPagePtr(PDDocAcquirePage(doc.get(), kPages - 1));
        state.PauseTiming();
        doc.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(LastPage)->Unit(benchmark::kMillisecond);

void AllPages(benchmark::State& state) {
    const BenchDocument file(FlatFile());
    // All rounds share one document, so later rounds profit from whatever it keeps.
    const PDDocPtr doc = file.Open();
    for (auto _ : state) {
        for (int i = 0; i < kPages; i++) PDPagePtr(PDDocAcquirePage(doc.get(), i));
    }
}
BENCHMARK(AllPages)->Unit(benchmark::kMillisecond);

void NumberOfLastPage(benchmark::State& state) {
    const BenchDocument file(FlatFile());
    const PDDocPtr doc = file.Open();
    // Found before the loop, so that only the way back from object to number is measured.
    const LumObj page = PageTreeGetPageObj(doc->pagesRoot, kPages - 1);
    for (auto _ : state) benchmark::DoNotOptimize(PageTreeGetPageObjNum(page));
}
BENCHMARK(NumberOfLastPage)->Unit(benchmark::kMillisecond);

} // namespace

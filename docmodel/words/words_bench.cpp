// Measures how long it takes to find the words of pages.
#include "content/words/word_finder.h"
#include "docmodel/docmodel_api.h"
#include "docmodel/startup.h"
#include "docmodel/words/test_pages.h"
#include "platform/control/files/drives.h"
#include "support/startup.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <fstream>

namespace {

class Pages {
public:
    Pages(int pages, int lines) {
        char name[] = "/tmp/words_bench.XXXXXX";
        const int file = mkstemp(name);
        const std::string text = PagesOfWords(pages, lines);
        if (write(file, text.data(), text.size()) < 0) std::abort();
        close(file);
        RTInitialize();
        PDInitialize();
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(name).c_str()));
        doc = PDDocOpen(path.get(), nullptr, nullptr, false);
        unlink(name);
        finder = PDDocGetWordFinder(doc, 0);
    }
    ~Pages() {
        PDDocRelease(doc);
        PDShutdown();
        RTShutdown();
    }
    int32_t Find(int32_t page) {
        PDWord* first;
        int32_t count;
        PDWordFinderAcquireWordList(finder, page, &first, nullptr, nullptr, &count);
        PDWordFinderReleaseWordList(finder, page);
        return count;
    }

    PDDoc* doc;
    PDWordFinder* finder;
};

// Finds the words of a page whose contents are compiled already.
void PageOfManyWords(benchmark::State& state) {
    Pages pages(1, int(state.range(0)) / 11 + 1);
    const PDPagePtr page(PDDocAcquirePage(pages.doc, 0));
    pages.Find(0);
    int32_t count = 0;
    for (auto _ : state) {
        PDDocVerifyWordFinder(pages.doc, 8, 0, 0, 0);
        count = pages.Find(0);
    }
    state.counters["words"] = count;
}
BENCHMARK(PageOfManyWords)->Arg(5000)->Arg(50000)->Unit(benchmark::kMillisecond);

// Finds the words on all pages of a document. The measured time includes creating, opening and closing the
// document.
void ManyPages(benchmark::State& state) {
    int64_t count = 0;
    for (auto _ : state) {
        Pages pages(500, 50);
        count = 0;
        for (int32_t i = 0; i < 500; i++) count += pages.Find(i);
    }
    state.counters["words"] = double(count);
}
BENCHMARK(ManyPages)->Unit(benchmark::kMillisecond);

} // namespace

// Measures how long it takes to use long outlines and many named destinations.
#include "docmodel/navigation/bookmarks.h"
#include "docmodel/test_bench_document.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/test_file.h"

#include <benchmark/benchmark.h>

namespace {

// kNames is a multiple of kNamesInLeaf, so 20'000 / 50 gives 400 full leaves and no leaf gets
// names beyond kNames.
constexpr int kNames = 20'000, kNamesInLeaf = 50, kItems = 31'000;

// The padding with zeros makes the order of the bytes equal to the order of the numbers, which the
// search by Limits needs: "chapter.00099" comes before "chapter.00100". This holds up to 99999.
std::string NameOf(int number) {
    char name[20];
    snprintf(name, sizeof name, "chapter.%05d", number);
    return name;
}

// Returns a file with many outline items and named destinations. Objects 1 to 4 are the catalog, the pages, a
// page and the root of the outline.
std::string LongFile() {
    std::vector<std::pair<int, std::string>> objects = {
        {1, "<< /Pages 2 0 R /Outlines 4 0 R /Names << /Dests 5 0 R >> >>"},
        {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 300 300] >>"},
        {3, "<< /Type /Page /Parent 2 0 R >>"},
        {4, ""},
        {5, ""}};
    std::string kids;
    for (int first = 0; first < kNames; first += kNamesInLeaf) {
        std::string names;
        for (int i = first; i < first + kNamesInLeaf; i++) names += "(" + NameOf(i) + ") [3 0 R /Fit] ";
        // This is the number that the leaf gets in the push_back below: 6 for the first leaf, 405
        // for the last.
        kids += std::to_string(objects.size() + 1) + " 0 R ";
        objects.push_back({int(objects.size()) + 1, "<< /Limits [(" + NameOf(first) + ") (" +
                                                        NameOf(first + kNamesInLeaf - 1) + ")] /Names [" +
                                                        names + "] >>"});
    }
    // Object n is at index n - 1, so this is object 5. It is filled in late because the numbers of
    // its kids are known only now.
    objects[4].second = "<< /Kids [" + kids + "] >>";
    // After 5 fixed objects and 400 leaves, the items are the objects 406 to 31405.
    const int item = int(objects.size()) + 1, last = item + kItems - 1;
    for (int i = item; i <= last; i++) {
        std::string text = "<< /Title (Item) /Parent 4 0 R";
        if (i > item) text += " /Prev " + std::to_string(i - 1) + " 0 R";
        if (i < last) text += " /Next " + std::to_string(i + 1) + " 0 R";
        objects.push_back({i, text + " >>"});
    }
    objects[3].second = "<< /First " + std::to_string(item) + " 0 R /Last " + std::to_string(last) +
                        " 0 R /Count " + std::to_string(kItems) + " >>";
    return TestFile().Add(objects, "/Root 1 0 R").text;
}

void NamedDestination(benchmark::State& state) {
    const BenchDocument file(LongFile());
    const PDDocPtr doc = file.Open();
    // This name is in leaf 246, counted from 0, which covers 12'300 to 12'349. The lookup has to
    // choose among the kids and then among the names.
    const std::string name = NameOf(12'345);
    // The key is made before the loop, so that only resolving it is timed.
    const LumObj dest = LumNewString(PDDocGetLumDoc(doc.get()), false, name.data(), int32_t(name.size()));
    for (auto _ : state)
        if (LumObjIsNull(PDViewDestResolve(dest, doc.get()))) state.SkipWithError("not found");
}
BENCHMARK(NamedDestination)->Unit(benchmark::kMicrosecond);

void LateOutlineItem(benchmark::State& state) {
    const BenchDocument file(LongFile());
    LumSetMaxDocStorage(50'000'000); // all objects stay in memory
    const PDDocPtr doc = file.Open();
    for (auto _ : state)
        if (!PDBookmarkIsValid(PDBookmarkGetItemPriv(doc.get(), 30'000))) state.SkipWithError("not found");
}
BENCHMARK(LateOutlineItem)->Unit(benchmark::kMillisecond);

// Measures the first request for the outline, which reads all visible items.
void OpeningALongOutline(benchmark::State& state) {
    // Only the text of the file is shared between rounds. Each round opens it anew, because only a
    // fresh document still has its first request for the outline ahead.
    const BenchDocument file(LongFile());
    for (auto _ : state) {
        const PDDocPtr doc = file.Open();
        if (PDBookmarkGetCount(PDDocGetBookmarkRoot(doc.get())) != kItems) state.SkipWithError("miscounted");
    }
}
BENCHMARK(OpeningALongOutline)->Unit(benchmark::kMillisecond);

} // namespace

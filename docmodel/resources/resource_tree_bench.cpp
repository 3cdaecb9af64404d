// Measures how long it takes to build and read the resource trees of long documents, as printing does.
#include "docmodel/resources/resource_tree.h"
#include "docmodel/test_bench_document.h"
#include "objects/test_file.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kPages = 500;

class File {
public:
    // Adds an object to the file, and returns a reference to it.
    std::string Add(const std::string& object) {
        objects_.push_back({int(objects_.size()) + 1, object});
        return std::to_string(objects_.size()) + " 0 R ";
    }
    std::string AddImage() {
        return Add(
            TestStream("/Subtype /Image /Width 9 /Height 9 /BitsPerComponent 8 /ColorSpace /DeviceGray", ""));
    }
    std::string AddForm(const std::string& resources, const std::string& content = "") {
        return Add(TestStream("/Subtype /Form /BBox [0 0 9 9] /Resources " + resources, content));
    }
    void AddPage(const std::string& resources) {
        kids_ += Add("<< /Parent 2 0 R /Resources " + resources + " >>");
    }
    void SetShared(const std::string& resources) { objects_[2].second = resources; } // object 3

    std::string Text() {
        objects_[1].second =
            "<< /MediaBox [0 0 612 792] /Count " + std::to_string(kPages) + " /Kids [" + kids_ + "] >>";
        return TestFile().Add(objects_, "/Root 1 0 R").text;
    }

private:
    std::vector<std::pair<int, std::string>> objects_ = {{1, "<< /Pages 2 0 R >>"}, {2, ""}, {3, "null"}};
    std::string kids_;
};

template <class Make> std::string Items(int count, Make make) {
    std::string items;
    for (int i = 0; i < count; i++) items += "/R" + std::to_string(i) + " " + make();
    return "<< " + items + ">>";
}

// Returns a file whose pages share twelve fonts. Each page has ten images, and a drawing of 500 lines.
std::string Book() {
    File file;
    const std::string fonts = Items(12, [&] { return file.Add("<< /Subtype /Type1 /BaseFont /Courier >>"); });
    std::string drawing;
    for (int i = 0; i < 500; i++) drawing += "10.5 20.5 m 30.5 40.5 l S\n";
    for (int i = 0; i < kPages; i++) {
        const std::string images = Items(10, [&] { return file.AddImage(); });
        const std::string form = file.AddForm("<< /Font " + fonts + " /XObject " + images + " >>", drawing);
        file.AddPage("<< /ProcSet [/PDF /Text] /Font " + fonts + " /XObject << /X " + form + ">> >>");
    }
    return file.Text();
}

// Returns a file with a single Resources dictionary, which all pages share. The 1000 forms in this dictionary
// use it, too.
std::string OneDictionary() {
    File file;
    file.SetShared("<< /XObject " + Items(1000, [&] { return file.AddForm("3 0 R"); }) + " >>");
    for (int i = 0; i < kPages; i++) file.AddPage("3 0 R");
    return file.Text();
}

// Returns a file with 1000 levels of two forms. Each form uses both forms of the next level.
std::string Ladder() {
    File file;
    std::string level = Items(2, [&] { return file.AddImage(); });
    for (int i = 0; i < 1000; i++)
        level = Items(2, [&] { return file.AddForm("<< /XObject " + level + " >>"); });
    for (int i = 0; i < kPages; i++) file.AddPage("<< /XObject " + level + " >>");
    return file.Text();
}

void ResourceTree(benchmark::State& state, std::string (*text)()) {
    const BenchDocument file(text());
    for (auto _ : state) {
        const PDDocPtr doc = file.Open();
        const PDResTreePtr tree(PDResTreeCreate(PDPagePtr(PDDocAcquirePage(doc.get(), 0)).get()));
        for (int i = 1; i < kPages; i++)
            PDResTreeAdd(tree.get(), PDPagePtr(PDDocAcquirePage(doc.get(), i)).get());
        const PDResEnumProc count = [](PDRes*, RTWord sum) -> RTBool {
            return ++*reinterpret_cast<int*>(sum) > 0;
        };
        int entries = 0;
        PDResTreeEnumInOrder(tree.get(), count, reinterpret_cast<RTWord>(&entries));
        state.counters["entries"] = entries;
    }
}
BENCHMARK_CAPTURE(ResourceTree, Book, Book)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ResourceTree, OneDictionary, OneDictionary)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ResourceTree, Ladder, Ladder)->Unit(benchmark::kMillisecond);

} // namespace

// Measures how fast syntax is parsed, and how fast objects are accessed and read again after eviction.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/scanner.h"
#include "support/files/file.h"
#include "support/files/stream.h"

#include <benchmark/benchmark.h>

#include <random>
#include <string>
#include <vector>

using namespace objects;

namespace {

std::string SampleText(int copies) {
    std::string text = "[";
    for (int i = 0; i < copies; i++) {
        std::string number = std::to_string(i + 1);
        text +=
            "<< /Type /Page /Parent " + number +
            " 0 R /MediaBox [ 0 0 612 792 ] /Resources << /ProcSet [ /PDF "
            "/Text /ImageC ] /Font << /F1 " +
            number +
            " 0 R /F2 12 0 R >> >> /Contents 31 0 R /Rotate 90 >>\n"
            "<< /Type /Annot /Subtype /Link /Rect [ 72.5 100.25 144 " +
            number +
            " ] /Border [ 0 0 0 ] "
            "/Dest [ 5 0 R /XYZ 0 792 null ] /Contents (A note of some length, as people write them) >>\n"
            "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold /FirstChar 32 /LastChar 255 /Widths "
            "[ 278 333 474 556 556 889 722 238 333 333 389 584 278 333 278 278 556 556 556 556 556 ] >>\n";
    }
    return text + "]";
}

class Document {
public:
    Document() {
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
        doc = LumNewDoc(false);
    }
    ~Document() { LumFinalize(); }

    LumDoc* doc;
};

void ScanTokens(benchmark::State& state) {
    std::string text = SampleText(1000);
    for (auto _ : state) {
        RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        LumToken token;
        do LumScanToken(stm.get(), true, nullptr, 0, &token);
        while (token.kind != kTokenEnd);
    }
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}
BENCHMARK(ScanTokens);

void ParseObjects(benchmark::State& state) {
    Document document;
    std::string text = SampleText(10);
    for (auto _ : state) {
        RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        LumObj object = LumParseObject(document.doc, stm.get());
        state.PauseTiming();
        LumObjDestroyDeep(object);
        state.ResumeTiming();
    }
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
}
BENCHMARK(ParseObjects);

void LookUpInDictionary(benchmark::State& state) {
    Document document;
    LumObj dict = LumNewDict(document.doc, true, 10);
    for (int i = 0; i < 10; i++) LumDictPut(dict, RTAtom(atom::Size + i), LumDirectInteger(i));
    int i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(LumDictGet(dict, RTAtom(atom::Size + i)));
        i = (i + 1) % 10;
    }
}
BENCHMARK(LookUpInDictionary);

void ReadPagedObject(benchmark::State& state) {
    Document document;
    std::vector<LumObj> objects;
    for (int i = 0; i < state.range(0); i++) {
        LumObj dict = LumNewDict(document.doc, true, 4), box = LumNewArray(document.doc, false, 4);
        for (int side = 0; side < 4; side++) LumArrayPut(box, side, LumDirectInteger(i + side));
        LumDictPut(dict, atom::Type, LumDirectName(atom::Page));
        LumDictPut(dict, atom::MediaBox, box);
        LumDictPut(dict, atom::Rotate, LumDirectInteger(90));
        objects.push_back(dict);
    }
    std::mt19937 random(1);
    int64_t most = 0;
    for (auto _ : state) {
        LumObj object = objects[random() % objects.size()];
        LumObjUnload(object);
        benchmark::DoNotOptimize(LumDictGet(object, atom::MediaBox));
        most = std::max<int64_t>(most, LumDocGetStorageUsed(document.doc));
    }
    state.counters["most bytes"] = double(most);
}
BENCHMARK(ReadPagedObject)->Arg(1000)->Arg(100000);

} // namespace

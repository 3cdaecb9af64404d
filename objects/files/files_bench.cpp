// A file of 100 MB with 100,000 objects: how long it takes to open, to repair and to save.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/storage/store.h"
#include "platform/control/files/drives.h"
#include "support/files/file.h"
#include "support/files/stream.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <random>

namespace {

// Odd numbers become pages and even numbers become streams, so there are 50,000 of each. The data
// of the streams alone takes 50,000 * 1700 bytes = 85 MB.
constexpr int kObjects = 100000;

class BigFile {
public:
    BigFile() {
        char name[] = "/tmp/files_benchXXXXXX";
        folder_ = mkdtemp(name);
        platform::MapDrive('T', {.folder = folder_});
        std::ofstream out(folder_ / "BIG.PDF", std::ios::binary);
        // `xref` collects the lines of the table while the objects are written. It begins with the
        // line of object 0. The random bytes below have a fixed seed, so every run measures the
        // same file.
        std::string data(1700, ' '), xref = "0000000000 65535 f \n";
        std::mt19937 random(1);
        for (char& byte : data) byte = char(random());
        out << "%PDF-1.3\n";
        for (int i = 1; i <= kObjects; i++) {
            char line[32];
            // The position is taken before the object is written, so the line points to the
            // object's header. Each line has exactly 20 bytes, the fixed size of a cross-reference
            // entry.
            std::snprintf(line, sizeof line, "%010d 00000 n \n", int(out.tellp()));
            xref += line;
            out << i << " 0 obj\n";
            // A page uses the stream right after it as its Contents: object 1 refers to 2, and
            // 99999 to 100000. With an odd kObjects, the last page would refer to a missing
            // object.
            if (i % 2) {
                out << "<< /Type /Page /Parent 1 0 R /MediaBox [ 0 0 612 792 ] /Resources << /ProcSet [ /PDF "
                       "/Text /ImageC ] /Font << /F1 7 0 R /F2 12 0 R >> >> /Contents "
                    << i + 1 << " 0 R /Rotate 90 >>\nendobj\n";
            } else {
                out << "<< /Length " << data.size() << " /Filter /FlateDecode >>\nstream\n"
                    << data << "\nendstream\nendobj\n";
            }
        }
        int position = int(out.tellp());
        out << "xref\n0 " << kObjects + 1 << "\n"
            << xref << "trailer\n<< /Size " << kObjects + 1 << " /Root 1 0 R >>\n";
        // The copy could lack the end of the data without this flush. It is made before
        // "startxref" is written, so nothing in it tells where the cross-reference table is.
        out.flush();
        std::filesystem::copy_file(folder_ / "BIG.PDF", folder_ / "DAMAGED.PDF");
        out << "startxref\n" << position << "\n%%EOF\n";
        out.close();
        size = int64_t(std::filesystem::file_size(folder_ / "BIG.PDF"));
        LumInit(
            [](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 200000);
    }
    ~BigFile() {
        LumFinalize();
        platform::UnmapDrive('T');
        std::filesystem::remove_all(folder_);
    }
    static LumDoc* Open(const char* name) {
        RTPathPtr path(RTPathFromPlatformPath(name));
        LumDocOpenParams params{.flags = kLumOpenRepair, .path = path.get()};
        return LumDocOpenWithParams(&params);
    }
    int64_t size;

private:
    std::filesystem::path folder_;
};

void OpenFile(benchmark::State& state) {
    BigFile file;
    // This is measured after the setup, so that `used` does not include the memory that LumInit
    // takes.
    size_t before = mallinfo2().uordblks, used = 0;
    for (auto _ : state) {
        LumDoc* doc = BigFile::Open("T:\\BIG.PDF");
        // 100000 / 2 + 1 = 50001 is odd, so this object is a page and has Contents.
        benchmark::DoNotOptimize(LumDictGet(LumDocGetObject(doc, kObjects / 2 + 1), atom::Contents));
        used = mallinfo2().uordblks - before;
        LumDocClose(doc);
    }
    state.counters["bytes used"] = double(used);
}
BENCHMARK(OpenFile)->Unit(benchmark::kMillisecond);

void RepairFile(benchmark::State& state) {
    BigFile file;
    for (auto _ : state) LumDocClose(BigFile::Open("T:\\DAMAGED.PDF"));
    state.SetBytesProcessed(state.iterations() * file.size);
}
BENCHMARK(RepairFile)->Unit(benchmark::kMillisecond);

// The measured time includes opening and closing the document, so compare it with OpenFile.
void SaveFile(benchmark::State& state) {
    BigFile file;
    for (auto _ : state) {
        LumDoc* doc = BigFile::Open("T:\\BIG.PDF");
        RTPathPtr path(RTPathFromPlatformPath("T:\\NEW.PDF"));
        RTFilePtr target(RTFileOpen(nullptr, path.get(), kFileCreate));
        LumDocSaveFile(doc, target.get(), {});
        LumDocClose(doc);
    }
    state.SetBytesProcessed(state.iterations() * file.size);
}
BENCHMARK(SaveFile)->Unit(benchmark::kMillisecond);

} // namespace

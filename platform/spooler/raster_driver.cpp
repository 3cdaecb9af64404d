// The raster driver. It writes a PDF file in which each page is one picture. Every print system accepts such
// a file, and the user can open it. The rows of a picture are run-length encoded, which is fast, and then
// deflated to keep the file small.
//
// Object 1 of the file is the catalog, and object 2 the page tree. Each page adds four objects: its picture,
// the length of the picture's data, the page's contents, and the page itself.
#include "platform/spooler/drivers.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>
#include <zlib.h>

namespace platform::spooler {

namespace {

constexpr size_t kLongestRun = 128;
constexpr char kEndOfRuns = '\x80';

std::span<const uint32_t> RowOf(const Pixels& page, int32_t y) {
    return {reinterpret_cast<const uint32_t*>(page.data + ptrdiff_t(y) * page.rowBytes), size_t(page.width)};
}

bool IsGray(const Pixels& page) {
    uint32_t differences = 0;
    for (int32_t y = 0; y < page.height && !differences; y++)
        for (const uint32_t pixel : RowOf(page, y)) differences |= (pixel ^ pixel >> 8) & 0xFFFF;
    return !differences;
}

void Pack(std::span<const uint32_t> row, bool isGray, char* bytes) {
    if (isGray) {
        std::ranges::transform(row, bytes, [](uint32_t pixel) { return char(pixel); });
        return;
    }
    for (const uint32_t pixel : row)
        for (const int shift : {16, 8, 0}) *bytes++ = char(pixel >> shift);
}

// Returns how many bytes at the start of `bytes` are equal to the first one, but at most kLongestRun.
size_t RunAt(std::string_view bytes) {
    const size_t most = std::min(bytes.size(), kLongestRun);
    if (memcmp(bytes.data(), bytes.data() + 1, most - 1) == 0) return most;
    size_t length = 1;
    while (bytes[length] == bytes[0]) length++;
    return length;
}

// Returns the number of bytes before the next three equal bytes, but at most kLongestRun.
size_t LiteralsAt(std::string_view bytes) {
    const size_t most = std::min(bytes.size(), kLongestRun);
    for (size_t i = 0; i + 2 < most; i++)
        if (bytes[i] == bytes[i + 1] && bytes[i] == bytes[i + 2]) return i;
    return most;
}

void AppendRuns(std::string_view bytes, std::string* runs) {
    while (!bytes.empty()) {
        size_t length = LiteralsAt(bytes);
        if (length) {
            *runs += char(length - 1);
            *runs += bytes.substr(0, length);
        } else {
            length = RunAt(bytes);
            *runs += char(257 - length);
            *runs += bytes[0];
        }
        bytes.remove_prefix(length);
    }
}

class DeflatedData {
public:
    explicit DeflatedData(JobFile& file) : file_(file) {
        if (deflateInit(&stream_, Z_BEST_SPEED) != Z_OK) throw std::bad_alloc();
    }
    ~DeflatedData() { deflateEnd(&stream_); }
    DeflatedData(const DeflatedData&) = delete;

    void Write(std::string_view bytes, int flush = Z_NO_FLUSH) {
        stream_.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        stream_.avail_in = uInt(bytes.size());
        char buffer[16 << 10];
        do {
            stream_.next_out = reinterpret_cast<Bytef*>(buffer);
            stream_.avail_out = sizeof buffer;
            deflate(&stream_, flush);
            file_.Write({buffer, sizeof buffer - stream_.avail_out});
        } while (stream_.avail_out == 0);
    }

private:
    JobFile& file_;
    z_stream stream_ = {};
};

std::string Reference(size_t object) { return std::to_string(object) + " 0 R"; }

class RasterWriter : public JobWriter {
public:
    RasterWriter(JobFile& file, const Paper& paper)
        : file_(file), width_(std::to_string(paper.width)), height_(std::to_string(paper.height)) {
        file_.Write("%PDF-1.2\n%\xE2\xE3\xCF\xD3\n");
        Put(kCatalog, "<< /Type /Catalog /Pages " + Reference(kPages) + " >>");
        offsets_.resize(kPages + 1);
    }

    void Page(const Pixels& page) override {
        const size_t picture = offsets_.size(), contents = picture + 2, self = picture + 3;
        PutPicture(picture, page);
        const std::string drawing = width_ + " 0 0 " + height_ + " 0 0 cm /P Do";
        Put(contents,
            "<< /Length " + std::to_string(drawing.size()) + " >>\nstream\n" + drawing + "\nendstream");
        Put(self, "<< /Type /Page /Parent " + Reference(kPages) + " /Contents " + Reference(contents) +
                      " /Resources << /XObject << /P " + Reference(picture) + " >> >> >>");
        kids_ += Reference(self) + "\n";
        pages_++;
    }

    void End() override {
        if (pages_ == 0) throw JobError(SystemText(kTextNothingToPrint));
        Put(kPages, "<< /Type /Pages /MediaBox [0 0 " + width_ + " " + height_ + "] /Count " +
                        std::to_string(pages_) + " /Kids [" + kids_ + "] >>");
        const std::string table = std::to_string(file_.Size()), size = std::to_string(offsets_.size());
        file_.Write("xref\n0 " + size + "\n0000000000 65535 f \n");
        for (size_t object = 1; object < offsets_.size(); object++) {
            char entry[32];
            snprintf(entry, sizeof entry, "%010zu 00000 n \n", size_t(offsets_[object]));
            file_.Write(entry);
        }
        file_.Write("trailer\n<< /Size " + size + " /Root " + Reference(kCatalog) + " >>\nstartxref\n" +
                    table + "\n%%EOF\n");
    }

private:
    static constexpr size_t kCatalog = 1, kPages = 2;

    void Begin(size_t object) {
        offsets_.resize(std::max(offsets_.size(), object + 1));
        offsets_[object] = file_.Size();
        file_.Write(std::to_string(object) + " 0 obj\n");
    }

    void Put(size_t object, const std::string& text) {
        Begin(object);
        file_.Write(text + "\nendobj\n");
    }

    // Writes a picture as the object with the number `object`, and the length of its data as the next object.
    void PutPicture(size_t object, const Pixels& page) {
        const bool isGray = IsGray(page);
        Begin(object);
        file_.Write("<< /Type /XObject /Subtype /Image /Width " + std::to_string(page.width) + " /Height " +
                    std::to_string(page.height) + " /BitsPerComponent 8 /ColorSpace " +
                    (isGray ? "/DeviceGray" : "/DeviceRGB") +
                    " /Filter [/FlateDecode /RunLengthDecode] /Length " + Reference(object + 1) +
                    " >>\nstream\n");
        const uint64_t start = file_.Size();
        std::string bytes(size_t(page.width) * (isGray ? 1 : 3), 0), runs;
        DeflatedData data(file_);
        for (int32_t y = 0; y < page.height; y++) {
            if (y == 0 || !std::ranges::equal(RowOf(page, y), RowOf(page, y - 1))) {
                Pack(RowOf(page, y), isGray, bytes.data());
                runs.clear();
                AppendRuns(bytes, &runs);
            }
            data.Write(runs);
        }
        data.Write({&kEndOfRuns, 1}, Z_FINISH);
        const uint64_t length = file_.Size() - start;
        file_.Write("\nendstream\nendobj\n");
        Put(object + 1, std::to_string(length));
    }

    JobFile& file_;
    std::string width_, height_, kids_;
    std::vector<uint64_t> offsets_; // by object number
    int pages_ = 0;
};

} // namespace

std::unique_ptr<JobWriter> NewRasterWriter(JobFile& file, const Settings& settings) {
    return std::make_unique<RasterWriter>(file, settings.GetPaper());
}

} // namespace platform::spooler

// The font engine sees a new directory, the changed tables, and then the original file, so that other tables
// need not be copied.
#include "fonts/programs/table_file.h"

#include "fontengine/truetype/font_tables.h"
#include "fontengine/truetype/reader.h"

#include <map>

namespace {

using Span = std::span<const uint8_t>;
using Bytes = std::vector<uint8_t, RTAllocator<uint8_t>>;

constexpr int kMostTables = 128;
constexpr size_t kHeader = 12, kEntry = 16;

// Writes a big-endian number of `length` bytes.
void Put(Bytes& bytes, size_t at, size_t value, size_t length) {
    if (bytes.size() < at + length) bytes.resize(at + length);
    for (size_t i = 0; i < length; i++) bytes[at + i] = uint8_t(value >> 8 * (length - 1 - i));
}

class Tables {
public:
    Tables(Span file, int face) : file_(file) {
        ReadDirectory(face);
        const Span places = Find("loca");
        if (places.empty()) return;
        // If all glyphs are blank, the `glyf` table may be empty. But the font engine needs a table that is
        // not empty, although it never reads this table.
        const bool isBlank = std::ranges::all_of(places, [](uint8_t byte) { return byte == 0; });
        if (isBlank) inFile_.try_emplace(TTSTag("glyf"), places);
        if (Find("glyf").empty()) return;
        ExtendGlyphs();
        MendHeader();
        MendLimits();
        MendMetrics();
    }

    // Returns the bytes that FileSource puts in front of the file: a new table directory, and the changed
    // tables.
    Bytes Front() const {
        Bytes front;
        Put(front, 0, 0x10000, 4);
        Put(front, 4, inFile_.size() + written_.size(), 2);
        front.resize(kHeader + kEntry * (inFile_.size() + written_.size()));
        size_t entry = kHeader;
        auto list = [&](uint32_t tag, size_t offset, size_t length) {
            Put(front, entry, tag, 4);
            Put(front, entry + 8, offset, 4);
            Put(front, entry + 12, length, 4);
            entry += kEntry;
        };
        for (auto& [tag, table] : written_) {
            list(tag, front.size(), table.size());
            front.insert(front.end(), table.begin(), table.end());
        }
        for (auto& [tag, table] : inFile_)
            list(tag, front.size() + size_t(table.data() - file_.data()), table.size());
        return front;
    }

private:
    void ReadDirectory(int face) {
        TTSReader reader(file_);
        if (reader.U32() == TTSTag("ttcf")) {
            reader.Skip(4);
            if (uint32_t(face) >= reader.U32()) return;
            reader.Skip(size_t(face) * 4);
            reader = TTSReader(file_, size_t(reader.U32()) + 4);
        }
        const int count = std::min(reader.U16(), kMostTables);
        reader.Skip(6);
        for (int i = 0; i < count; i++) {
            const uint32_t tag = reader.U32();
            reader.Skip(4); // checksum
            const uint32_t offset = reader.U32(), length = reader.U32();
            const Span table = TTSReader(file_, offset).Bytes(length);
            if (!table.empty()) inFile_.emplace(tag, table);
        }
    }

    Span Find(const char (&name)[5]) const {
        const auto found = inFile_.find(TTSTag(name));
        return found == inFile_.end() ? Span() : found->second;
    }

    // Replaces a table by a copy that can be changed, and returns this copy. It has `length` bytes: the table
    // is cut off, or filled up with zeros.
    Bytes& Rewrite(const char (&name)[5], size_t length) {
        const Span old = Find(name).first(std::min(length, Find(name).size()));
        inFile_.erase(TTSTag(name));
        Bytes& table = written_[TTSTag(name)];
        table.assign(old.begin(), old.end());
        table.resize(length);
        return table;
    }

    // Extends the `glyf` table to the start of the next table, because the directory can give a length for
    // `glyf` that is too small.
    void ExtendGlyphs() {
        Span& glyphs = inFile_[TTSTag("glyf")];
        const uint8_t* end = file_.data() + file_.size();
        for (auto& [tag, table] : inFile_)
            if (table.data() > glyphs.data()) end = std::min(end, table.data());
        glyphs = {glyphs.data(), std::max(glyphs.size(), size_t(end - glyphs.data()))};
    }

    // Corrects the `head` table, which says how large the entries of the `loca` table are. Also calculates
    // the number of glyphs. `loca` has one entry more than there are glyphs.
    void MendHeader() {
        const size_t said = size_t(TTSReader(Find("maxp"), 4).U16()), length = Find("loca").size();
        placeBytes_ = TTSReader(Find("head"), 50).U16() ? 4 : 2;
        for (size_t bytes : {2u, 4u})
            if (said > 0 && length == (said + 1) * bytes) placeBytes_ = bytes;
        glyphCount_ = std::max(said, std::clamp<size_t>(length / placeBytes_, 1, 0x10000) - 1);
        Bytes& head = Rewrite("head", 54);
        Put(head, 12, 0x5F0F3CF5, 4);
        if (TTSReader(head, 18).U16() == 0) Put(head, 18, GuessUnitsPerEm(), 2);
        Put(head, 50, placeBytes_ == 4, 2);
    }

    // Returns one of the two usual numbers of units in an em, depending on the height of a line.
    size_t GuessUnitsPerEm() const {
        TTSReader line(Find("hhea"), 4);
        const int ascent = line.S16(), height = ascent - line.S16();
        return height > 0 && height < 1600 ? 1000 : 2048;
    }

    // Raises limits that are too low. Glyphs that exceed them would not be drawn.
    void MendLimits() {
        constexpr std::pair<size_t, int> kLeast[] = {{6, 2048}, {8, 256}, {26, 8192}};
        Bytes& limits = Rewrite("maxp", 32);
        Put(limits, 4, glyphCount_, 2);
        for (auto [at, least] : kLeast)
            Put(limits, at, size_t(std::max(TTSReader(limits, at).U16(), least)), 2);
    }

    // Adds missing metrics. The `hmtx` table has a width for each of the first `said` glyphs. The other
    // glyphs are as wide as the last of these, and have only a side bearing. If widths are missing, too, each
    // is chosen so that the glyph has the same space on both sides.
    void MendMetrics() {
        const size_t said = std::min(size_t(TTSReader(Find("hhea"), 34).U16()), glyphCount_);
        const size_t length = Find("hmtx").size();
        if (said > 0 && length >= 2 * (said + glyphCount_)) return;
        const bool hasWidths = said > 0 && length >= 4 * said;
        const size_t widths = hasWidths ? said : glyphCount_;
        Put(Rewrite("hhea", 36), 34, widths, 2);
        Bytes& metrics = Rewrite("hmtx", 2 * (widths + glyphCount_));
        size_t glyph = hasWidths ? length / 2 - said : std::min(said, length / 4);
        for (; glyph < glyphCount_; glyph++) {
            TTSReader place(Find("loca"), glyph * placeBytes_);
            TTSReader box(Find("glyf"), (placeBytes_ == 4 ? place.U32() : 2 * size_t(place.U16())) + 2);
            const int left = box.S16();
            box.Skip(2);
            if (!hasWidths) Put(metrics, 4 * glyph, size_t(std::max(left + box.S16(), 0)), 2);
            Put(metrics, hasWidths ? 2 * (said + glyph) : 4 * glyph + 2, uint16_t(left), 2);
        }
    }

    const Span file_;
    std::map<uint32_t, Span> inFile_;
    std::map<uint32_t, Bytes> written_;
    size_t glyphCount_ = 0, placeBytes_ = 2;
};

class FileSource final : public FEFontSource {
public:
    FileSource(FEBytes file, int face) : file_(std::move(file)), front_(Tables(file_.bytes, face).Front()) {}

    FEBytes Data(uint32_t offset, uint32_t length) override {
        const Span bytes = offset < front_.size()
                               ? TTSReader(front_, offset).Bytes(length)
                               : TTSReader(file_.bytes, offset - front_.size()).Bytes(length);
        // The font record keeps the data in memory, so the result needs no owner.
        return bytes.size() == length ? FEBytes{bytes, nullptr} : FEBytes();
    }

private:
    const FEBytes file_;
    const Bytes front_;
};

} // namespace

std::unique_ptr<FEFontSource> FSNewFileSource(FEBytes file, int face) {
    return std::make_unique<FileSource>(std::move(file), face);
}

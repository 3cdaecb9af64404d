// The GSUB table of a font has lookups, which replace glyphs, and features, which tell what the lookups are
// for. This file reads the lookups of the feature "vert" that replace single glyphs.
#include "fonts/programs/vertical_forms.h"

#include "fontengine/truetype/font_tables.h"
#include "fontengine/truetype/reader.h"

#include <algorithm>

namespace {

constexpr int kSingle = 1, kExtension = 7;
constexpr size_t kMostForms = 65536;

using Table = std::span<const uint8_t>;
using Forms = std::unordered_map<int, int>;

// Calls `take(glyph, place)` for each glyph of a coverage table. `place` is the glyph's coverage index. Ends
// at the first glyph that is not in ascending order.
template <class Take> void ForEachCovered(Table table, size_t at, Take take) {
    TTSReader reader(table, at);
    const int format = reader.U16(), count = reader.U16();
    for (int i = 0, next = 0; i < count && !reader.PastEnd(); i++) {
        const int first = reader.U16(), last = format == 2 ? reader.U16() : first;
        const int place = format == 2 ? reader.U16() : i;
        if (first < next) return;
        next = last + 1;
        for (int glyph = first; glyph <= last; glyph++) take(glyph, place + glyph - first);
    }
}

void ReadSingle(Table table, size_t at, Forms* forms) {
    TTSReader reader(table, at);
    const int format = reader.U16();
    const size_t coverage = at + size_t(reader.U16());
    const int delta = reader.U16(); // in format 2, the number of substitutes
    ForEachCovered(table, coverage, [&](int glyph, int place) {
        if (forms->size() >= kMostForms) return;
        if (format == 1) forms->emplace(glyph, (glyph + delta) & 0xFFFF);
        if (format == 2 && place < delta)
            forms->emplace(glyph, TTSReader(table, at + 6 + 2 * size_t(place)).U16());
    });
}

void ReadLookup(Table table, size_t at, Forms* forms) {
    TTSReader reader(table, at);
    const int type = reader.U16();
    reader.Skip(2);
    for (int count = reader.U16(); count > 0 && !reader.PastEnd(); count--) {
        const size_t part = at + size_t(reader.U16());
        if (type == kSingle) ReadSingle(table, part, forms);
        if (type != kExtension) continue;
        TTSReader extension(table, part + 2);
        if (extension.U16() == kSingle) ReadSingle(table, part + extension.U32(), forms);
    }
}

} // namespace

Forms FSReadVerticalForms(const FERec& rec) {
    Forms forms;
    try {
        const FEBytes bytes = TTSTables(rec).Read(TTSTag("GSUB"));
        const Table table = bytes.bytes;
        TTSReader header(table, 6);
        const auto features = size_t(header.U16()), lookups = size_t(header.U16());
        std::vector<int> wanted;
        TTSReader list(table, features);
        for (int count = list.U16(); count > 0 && !list.PastEnd(); count--) {
            const uint32_t tag = list.U32();
            TTSReader feature(table, features + size_t(list.U16()) + 2);
            if (tag != TTSTag("vert")) continue;
            for (int i = feature.U16(); i > 0 && !feature.PastEnd(); i--) wanted.push_back(feature.U16());
        }
        std::sort(wanted.begin(), wanted.end());
        wanted.erase(std::unique(wanted.begin(), wanted.end()), wanted.end());
        for (int lookup : wanted)
            if (lookup < TTSReader(table, lookups).U16())
                ReadLookup(table, lookups + size_t(TTSReader(table, lookups + 2 + 2 * size_t(lookup)).U16()),
                           &forms);
    } catch (const FEError&) {
    }
    return forms;
}

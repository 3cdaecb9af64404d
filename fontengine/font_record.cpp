/*
 * Numbers named glyphs in the order they are added, and unpacks CID map entries.
 */
#include "fontengine/font_record.h"

#include "fontengine/caches.h"
#include "fontengine/standard_names.h"

FERec::FERec() : serial(FENewClientID()) {}

int FET1Rec::AddGlyph(const std::string& glyph) {
    auto place = glyphs_.try_emplace(glyph, uint16_t(names_.size())).first;
    // The pointer stays valid, because rehashing an unordered_map does not move its keys.
    names_.push_back(&place->first);
    return int(names_.size()) - 1;
}

uint16_t FET1Rec::FindCharName(const std::string& glyph, uint16_t missing) const {
    auto found = glyphs_.find(glyph);
    return found == glyphs_.end() ? missing : found->second;
}

uint16_t FET1Rec::GlyphIndexForCode(int code) const {
    const char* glyph = FEStandardName(code);
    return glyph ? FindCharName(glyph, kNoGlyph) : kNoGlyph;
}

FECIDRec::Place FECIDRec::PlaceOf(int cid) const {
    if (cid < 0 || cid >= cidCount) cid = 0;
    size_t width = size_t(fdBytes + gdBytes), at = size_t(cid) * width;
    if (at + width > cidMap.size()) return {0, 0};
    auto read = [&](int bytes) {
        uint32_t value = 0;
        while (bytes-- > 0) value = value << 8 | cidMap[at++];
        return value;
    };
    // Must precede the second read, since each read advances `at`. With widths 1 and 2, CID 5
    // starts at byte 15, and bytes 01 02 03 give {1, 515}.
    int dict = int(read(fdBytes));
    return {dict, read(gdBytes)};
}

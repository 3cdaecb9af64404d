#include "fonts/programs/truetype_program.h"
#include "fontengine/truetype/reader.h"
#include "fontengine/truetype/scaler.h"
#include "fonts/programs/font_servers.h"
#include "fonts/programs/table_file.h"
#include "fonts/programs/vertical_forms.h"
#include "support/atom.h"

#include <algorithm>

namespace {

// Reads the PostScript name from the `name` table. This can be ASCII or UTF-16, whose zero bytes are left
// out.
std::string ReadName(std::span<const uint8_t> table) {
    constexpr int kPostScriptName = 6;
    TTSReader reader(table, 2);
    int count = reader.U16();
    const auto texts = size_t(reader.U16());
    for (; count > 0 && !reader.PastEnd(); count--) {
        reader.Skip(6);
        const int kind = reader.U16(), length = reader.U16();
        TTSReader text(table, texts + size_t(reader.U16()));
        if (kind != kPostScriptName) continue;
        std::string name;
        for (uint8_t c : text.Bytes(size_t(length)))
            if (c > ' ' && c < 0x7F) name += char(c);
        return name;
    }
    return {};
}

std::unique_ptr<FETTRec> ReadFont(const FEBytes& program, int face) {
    auto rec = std::make_unique<FETTRec>();
    rec->source = FSNewFileSource(program, face);
    const TTSTables tables(*rec);
    const FEBytes head = tables.Need(TTSTag("head")), maxp = tables.Need(TTSTag("maxp"));
    for (uint32_t tag : {TTSTag("glyf"), TTSTag("loca")}) tables.Need(tag);
    rec->unitsPerEm = TTSReader(head.bytes, 18).U16();
    TTSReader box(head.bytes, 36);
    for (Fixed& side : rec->bbox) side = FEFixDiv(box.S16() * 1000, rec->unitsPerEm);
    rec->glyphCount = TTSReader(maxp.bytes, 4).U16();
    rec->name = ReadName(tables.Read(TTSTag("name")).bytes);
    return rec;
}

class TrueTypeServer final : public FSFontServer {
    FSProgramPtr Open(const FEBytes& program, int face) const override {
        try {
            return std::make_shared<FSTrueTypeProgram>(ReadFont(program, face));
        } catch (const FEError&) { // a table that every font needs is missing
            return nullptr;
        }
    }
};

} // namespace

FSTrueTypeProgram::FSTrueTypeProgram(std::unique_ptr<FETTRec> rec)
    : FSFontProgram(std::move(rec), FENewEngineTT()), font_(*rec_), maps_(*rec_) {
    // Use Latin-1 as the encoding. If the font lacks a character, look up the code in the font's own
    // encoding, which is necessary for symbol fonts.
    for (int code = 0; code < int(rec_->encoding.size()); code++) {
        const int letter = maps_.ByUnicode(uint32_t(code));
        rec_->encoding[size_t(code)] = uint16_t(letter ? letter : std::max(ByCode(code), 0));
    }
}

RTAtom FSTrueTypeProgram::Kind() const { return atom::TrueType; }

std::string FSTrueTypeProgram::GlyphName(int glyph) const {
    const std::string& name = maps_.NameOf(glyph);
    return name.empty() ? std::to_string(glyph) : name;
}

int FSTrueTypeProgram::VerticalForm(int glyph) const {
    if (!verticals_) verticals_ = FSReadVerticalForms(*rec_);
    const auto form = verticals_->find(glyph);
    return form == verticals_->end() || form->second >= GlyphCount() ? glyph : form->second;
}

// Returns true for composite glyphs that are as wide as an em. In some Asian fonts, these are ideographs, and
// only their instructions move the strokes to the right positions.
bool FSTrueTypeProgram::NeedsHints(int glyph) const {
    try {
        return font_.GlyphMetrics(glyph).advance == font_.unitsPerEm &&
               TTSReader(font_.GlyphData(glyph).bytes).S16() < 0;
    } catch (const FEError&) {
        return false;
    }
}

// Without character maps, a code is the number of a glyph.
int FSTrueTypeProgram::ByCode(int code) const { return Existing(maps_.HasAny() ? maps_.ByCode(code) : code); }

const FSFontServer* FSTrueTypeServer() {
    static const TrueTypeServer server;
    return &server;
}

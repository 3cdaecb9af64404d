// Compact font programs (CFF). Their glyphs have names, or numbers of a character collection (CIDs).
#include "fontengine/type1/scaler.h"
#include "fonts/programs/cff_parser.h"
#include "fonts/programs/char_maps.h"
#include "fonts/programs/font_servers.h"
#include "fonts/programs/table_file.h"
#include "fonts/programs/type1_program.h"
#include "fonts/programs/vertical_forms.h"
#include "support/atom.h"

#include <optional>

namespace {

// The character maps and vertical forms of the OpenType file that contains a compact font (CFF). If the font
// is not in an OpenType file, there are none.
class OuterMaps {
public:
    OuterMaps(const FEBytes& file, int face) {
        file_.source = FSNewFileSource(file, face);
        maps_.emplace(file_);
    }
    const FSCharMaps& Maps() const { return *maps_; }
    int VerticalForm(int glyph) const {
        if (!verticals_) verticals_ = FSReadVerticalForms(file_);
        const auto form = verticals_->find(glyph);
        return form == verticals_->end() ? glyph : form->second;
    }

private:
    FERec file_;
    std::optional<FSCharMaps> maps_;
    mutable std::optional<std::unordered_map<int, int>> verticals_;
};

// A font program in the Compact Font Format (CFF). Its glyphs have CIDs instead of names.
class NumberedProgram final : public FSFontProgram {
public:
    NumberedProgram(std::unique_ptr<FECIDRec> rec, const FEBytes& file, int face)
        : FSFontProgram(std::move(rec), FENewEngineCID()), outer_(file, face) {}

    RTAtom Kind() const override { return atom::CIDFontType0; }
    int GlyphCount() const override { return Font().cidCount; }
    std::string GlyphName(int cid) const override { return std::to_string(cid); }
    FEGlyph Glyph(int cid) const override { return {*rec_, Font().PlaceOf(cid).dict, cid}; }

    int ByName(const char*) const override { return kNoGlyph; }
    int ByCode(int code) const override { return ByCID(uint32_t(code)); }
    int ByCID(uint32_t cid) const override { return cid < uint32_t(GlyphCount()) ? int(cid) : kNoGlyph; }

    int ByUnicode(uint32_t unicode) const override {
        const int place = outer_.Maps().ByUnicode(unicode);
        return place == 0 ? kNoGlyph : CIDAt(place);
    }
    int VerticalForm(int cid) const override {
        const int place = int(Font().PlaceOf(cid).program), form = outer_.VerticalForm(place);
        return form == place ? cid : CIDAt(form);
    }

private:
    const FECIDRec& Font() const { return static_cast<const FECIDRec&>(*rec_); }

    // Returns the CID of the glyph with the number `place`. The tables of the OpenType file have such numbers
    // instead of CIDs.
    int CIDAt(int place) const {
        if (cids_.empty()) {
            cids_.assign(65536, uint16_t(0));
            for (int cid = GlyphCount(); cid-- > 0;)
                cids_[uint16_t(Font().PlaceOf(cid).program)] = uint16_t(cid);
        }
        return cids_[uint16_t(place)];
    }

    OuterMaps outer_;
    mutable std::vector<uint16_t, RTAllocator<uint16_t>> cids_; // the CID of each glyph of the file
};

// A font program in the Compact Font Format (CFF). Its glyphs have names.
class NamedProgram final : public FSNamedProgram {
public:
    NamedProgram(std::unique_ptr<FET1Rec> rec, const FEBytes& file, int face)
        : FSNamedProgram(std::move(rec)), outer_(file, face) {}

    int ByUnicode(uint32_t unicode) const override {
        const int glyph = outer_.Maps().ByUnicode(unicode);
        return glyph > 0 && glyph < GlyphCount() ? glyph : FSNamedProgram::ByUnicode(unicode);
    }

private:
    OuterMaps outer_;
};

class CompactServer final : public FSFontServer {
    FSProgramPtr Open(const FEBytes& program, int face) const override {
        std::unique_ptr<FERec> rec = FSParseCFF(program, face);
        if (auto* named = dynamic_cast<FET1Rec*>(rec.get())) {
            rec.release();
            return std::make_shared<NamedProgram>(std::unique_ptr<FET1Rec>(named), program, face);
        }
        if (!rec) return nullptr;
        std::unique_ptr<FECIDRec> numbered(static_cast<FECIDRec*>(rec.release()));
        return std::make_shared<NumberedProgram>(std::move(numbered), program, face);
    }
};

} // namespace

const FSFontServer* FSCompactServer() {
    static const CompactServer server;
    return &server;
}

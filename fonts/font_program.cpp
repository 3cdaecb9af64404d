#include "fonts/font_program.h"

#include "fontengine/type1/scaler.h"
#include "fonts/cff_parser.h"
#include "fonts/type1_parser.h"

#include <algorithm>
#include <string_view>

FSFontProgram::FSFontProgram(std::span<const uint8_t> bytes) {
    auto startsWith = [=](std::string_view text) {
        return bytes.size() > text.size() && std::equal(text.begin(), text.end(), bytes.begin(),
                                                        [](char a, uint8_t b) { return uint8_t(a) == b; });
    };
    if (startsWith("%!") || startsWith("\x80\x01")) {
        rec_ = FSParseType1(bytes);
        engine_ = FENewEngineT1();
    } else if (startsWith(std::string_view("\x01\x00", 2)) || startsWith("OTTO")) {
        rec_ = FSParseCFF(bytes);
        engine_ = dynamic_cast<FECIDRec*>(rec_.get()) ? FENewEngineCID() : FENewEngineT1();
    }
}

int FSFontProgram::GlyphCount() const {
    if (auto* font = dynamic_cast<const FET1Rec*>(rec_.get())) return font->GlyphCount();
    if (auto* font = dynamic_cast<const FECIDRec*>(rec_.get())) return font->cidCount;
    return 0;
}

std::string FSFontProgram::GlyphName(int glyph) const {
    auto* font = dynamic_cast<const FET1Rec*>(rec_.get());
    return font ? font->GlyphName(glyph) : std::to_string(glyph);
}

FEGlyph FSFontProgram::Glyph(int glyph) const {
    auto* font = dynamic_cast<const FECIDRec*>(rec_.get());
    return {*rec_, font ? font->PlaceOf(glyph).dict : 0, glyph};
}

// What page contents actually use, as opposed to what their resources list: which codes of Type 3 and
// composite fonts they show, and whether they have text and images at all.
// Internal to print.
#pragma once

#include "content/replay.h"
#include "print/fonts/fonts.h"

#include <map>

namespace print {

class Usage final : PDReplayer {
public:
    // With their forms, patterns and glyphs.
    void Add(PDContentMachine* compiled);
    void AddPage(PDPage* page, PDContent* content, bool withAnnotations);

    const Codes& CodesOf(const PDFont* font) const;

    bool hasText = false, hasImages = false;

private:
    void Instruction(PDContentMachine* machine, PDOperator code) override;
    void AddText(PDContentMachine* machine, PDOperator code);
    void AddGlyph(PDContentMachine* machine, PDFont* font, uint8_t code);
    void AddXObject(PDContentMachine* machine);
    void AddPattern(PDContentMachine* machine, PDOperator code);
    void AddNested(PDContentMachine* inner, PDContentMachine* outer, bool withResources);

    std::map<const PDFont*, Codes> codes_;
    std::set<std::pair<int32_t, uint16_t>> entered_; // of this content: objects, and the font that they found
};

} // namespace print

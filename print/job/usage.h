// Finds out what page contents really use, because their resources can list more than that: which codes of
// Type 3 and composite fonts they show, which forms they draw, and whether they have text and images.
// Internal to print.
#pragma once

#include "content/replay.h"
#include "print/fonts/fonts.h"

#include <map>
#include <tuple>
#include <unordered_set>

namespace print {

class Usage final : PDReplayer {
public:
    // Add collects the character codes that a compiled content stream shows in Type 3 and composite fonts. It
    // also notes which forms the stream draws, and whether it has text and images. The forms, patterns and
    // Type 3 glyphs in the stream are searched, too.
    //
    // AddPage does this for the contents of a page and, if `withAnnotations` is set, for its printable
    // annotations. AddPage ignores damaged parts of the page. If reading the page takes too much work, it
    // raises an error, because glyphs would be missing on paper if the page were read only in part.
    void Add(PDContentMachine* compiled);
    void AddPage(PDPage* page, PDContent* content, bool withAnnotations);

    const Codes& CodesOf(const PDFont* font) const;
    bool DrawsForm(LumObj form) const { return forms_.contains(form); }

    bool hasText = false, hasImages = false;

private:
    void Instruction(PDContentMachine* machine, PDOperator code) override;
    void AddText(PDContentMachine* machine, PDOperator code);
    void AddGlyph(PDContentMachine* machine, PDFont* font, uint8_t code);
    void AddXObject(PDContentMachine* machine);
    void AddPattern(PDContentMachine* machine);
    void AddNested(PDContentMachine* inner, int64_t compilation, PDContentMachine* outer, bool withResources);

    std::map<const PDFont*, Codes> codes_;
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> forms_; // the forms that the contents draw
    // The forms and patterns that the current call of Add has read. Each entry begins with the object number.
    // What a form shows can also depend on the caller's font and resources. So the entry of a form also has
    // the selected font, and the object number of the caller's resource dictionary. This number is 0 if the
    // form does not use that dictionary.
    std::set<std::tuple<int32_t, uint16_t, int32_t>> entered_;
};

} // namespace print

// A font instance: the way in which one font of a document uses a font record.
//
// An instance can have its own encoding. It can be one design of a multiple-master font, or imitate a font
// that is missing. To imitate a font, each glyph gets the weights of the master designs that bring it closest
// to the advance width and the stem width of the missing font. These weights are cached in an arena that all
// instances share, under the id that CurrentID returns.
#pragma once

#include "fontengine/font_record.h"
#include "fontengine/identity.h"

#include <optional>
#include <span>
#include <vector>

// Creates a cache that all instances share. When a multiple-master font imitates a missing font, the cache
// keeps the weights of the master designs that were calculated for each glyph. Returns false if memory runs
// out.
bool FEInstTableInit();
void FEInstTableShutdown();

// The properties of a missing font.
struct FESubstitution {
    std::array<Fixed, 4> bbox = {};       // left, bottom, right, top
    Fixed stem = 0;                       // width of vertical stems
    std::array<int16_t, 256> widths = {}; // advance widths by character code; 0 if unknown
};

// The weights of the master designs for one glyph of a multiple-master font.
struct FEGlyphFit {
    std::array<Fixed, kFEMaxMasters> weights = {};
    // The advance width of the glyph in the design with these weights. It is set only if the multiple-master
    // font imitates a missing font. In the missing font, the glyph can have another width.
    Fixed width = 0;
};

class FEInst {
public:
    enum State { kNew, kSubstitution, kDesign, kBase };

    // Creates an instance of the font with the key `key`. If `source` is given, the new instance starts as a
    // copy of it. The font keeps its id (identity.h) as long as the instance exists.
    FEInst(const FEKey& key, RTAtom name, const FEInst* source = nullptr);
    ~FEInst();
    FEInst(const FEInst&) = delete;
    FEInst& operator=(const FEInst&) = delete;

    State state() const { return state_; }
    int32_t BaseID() const { return baseID_; }
    int32_t CurrentID() const { return currentID_; } // the id of the font or design in use
    RTAtom Name() const { return name_; }
    // The glyph for each character code. Empty if the instance uses the encoding of the font record.
    std::span<const uint16_t> GlyphMap() const { return glyphMap_; }
    std::span<const int16_t> Widths() const { return widths_; } // wanted advance widths, by glyph

    // Returns to the default design of the font, and no longer imitates another font. The encoding is kept.
    void Reset();

    // Uses one design of a multiple-master font. `design` has a coordinate for each axis in the font's own
    // units, such as a weight of 400. `id` must be different for each pair of a font and a design. Returns
    // false if `design` does not suit the font.
    bool SetDesign(const FET1Rec& rec, std::span<const Fixed> design, int32_t id);

    // Imitates the font that `wanted` describes, with the multiple-master font `rec`. The weights of the
    // master designs are cached under `id`. So `id` must be different for each pair of a font record and a
    // stem width (`wanted.stem`).
    void SelectRec(const FET1Rec& rec, int32_t id, RTAtom name, const FESubstitution& wanted);

    // Gives the instance its own encoding. `names` has the glyph name for each character code, or null where
    // the encoding of the font record applies. If the instance imitates a font, `widths` has new advance
    // widths for these codes; a width of 0 changes nothing.
    void SetEncoding(const FET1Rec& rec, std::span<const char* const> names, std::span<const int16_t> widths);

    // Returns the weights of the master designs for a glyph of `rec`. Returns std::nullopt in each of these
    // cases:
    // - `rec` is not a multiple-master font.
    // - This FEInst uses the default design of the font.
    // - This FEInst imitates another font, and `rec` has no glyph with the index `glyph`.
    std::optional<FEGlyphFit> GetGlyphMetrics(const FET1Rec& rec, int glyph) const;

    // Gets the bounding box of the font as left, bottom, right and top. Returns false if the box is not
    // known.
    bool GetFontBBox(const FERec& rec, std::array<Fixed, 4>* box) const;

private:
    void Show(int32_t id);
    void SetWidths(std::span<const uint16_t> glyphs, std::span<const int16_t> widths);

    State state_ = kNew;
    RTAtom name_;
    int32_t baseID_, currentID_;
    FEGlyphFit design_;
    std::vector<uint16_t> glyphMap_;
    std::vector<int16_t> widths_;
    FESubstitution wanted_;
};

// Font instances: a font record as a document uses it.
//
// An instance may have an encoding of its own, be one design of a multiple-master font, or imitate
// a font that is not there: then each glyph gets the weights that give it the missing font's width
// and stem. The weights are cached in an arena that all instances share, under the id of what the
// instance shows, and are recomputed if they were evicted.
#pragma once

#include "fontengine/font_record.h"
#include "fontengine/identity.h"

#include <optional>
#include <span>
#include <vector>

// Makes the arena for the weights; false without memory. Without it they are found at each use.
bool FEInstTableInit();
void FEInstTableShutdown();

// The font to imitate.
struct FESubstitution {
    std::array<Fixed, 4> bbox = {};       // left, bottom, right, top
    Fixed stem = 0;                       // wanted width of vertical stems
    std::array<int16_t, 256> widths = {}; // wanted advance width by code
};

// How to build one glyph.
struct FEGlyphFit {
    std::array<Fixed, kFEMaxMasters> weights = {};
    // Of a substitution, the advance that results: less or more than wanted where the masters
    // end.
    Fixed width = 0;
};

class FEInst {
public:
    enum State { kNew, kSubstitution, kDesign, kBase };

    // Holds the key's id. With a source the instance starts as a copy of it.
    FEInst(const FEKey& key, RTAtom name, const FEInst* source = nullptr);
    ~FEInst();
    FEInst(const FEInst&) = delete;
    FEInst& operator=(const FEInst&) = delete;

    State state() const { return state_; }
    int32_t BaseID() const { return baseID_; }
    int32_t CurrentID() const { return currentID_; } // of what the instance shows now
    RTAtom Name() const { return name_; }
    std::span<const uint16_t> GlyphMap() const { return glyphMap_; } // by code; empty: the record's encoding
    std::span<const int16_t> Widths() const { return widths_; }      // by glyph

    // Back to the base font.
    void Reset();

    // One design of a multiple-master font, given in the font's own terms, such as a weight of
    // 400 and a width of 600; `id` stands for the font at this design.
    bool SetDesign(const FET1Rec& rec, std::span<const Fixed> design, int32_t id);

    // Imitates a font with the multiple-master font `rec`. Instances with the same `id` share their
    // weights, so it has to stand for the record and the stem.
    void SelectRec(const FET1Rec& rec, int32_t id, RTAtom name, const FESubstitution& wanted);

    // An encoding of the instance's own: a glyph name for each code, null where the record's
    // encoding holds. Widths by code replace those of a substitution.
    void SetEncoding(const FET1Rec& rec, std::span<const char* const> names, std::span<const int16_t> widths);

    // The weights of a glyph. A substitution finds them on first use. Nothing for a glyph or
    // font without.
    std::optional<FEGlyphFit> GetGlyphMetrics(const FET1Rec& rec, int glyph) const;

    // Left, bottom, right, top. False for a new instance.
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

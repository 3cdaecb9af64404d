// Approximates the transparency of later versions of PDF. Paint is always opaque here, and has the color that
// it would have on white paper. But opaque paint would hide the text below it. So a path or an image that is
// mostly transparent is drawn as its outline, and an invisible one is left out. A filled path with a soft
// mask is left out, too, because it usually is a shadow.
#pragma once

#include "support/fixed.h"
#include "support/types.h"

#include <cstdint>
#include <optional>
#include <utility>

class PDSeeThrough {
public:
    // The changes that a graphics state dictionary makes to the flags. Only the flags in `known` change.
    // Those that are also in `set` are switched on, and the others off.
    struct Change {
        uint8_t known = 0, set = 0;
        std::optional<Fixed> fill, stroke; // the new opacities; empty if they stay the same
        bool isSimplified = false;         // whether something in the dictionary can only be approximated
    };
    static Change Read(LumObj dict);

    void Apply(Change change) {
        own_ = uint8_t((own_ & ~change.known) | change.set);
        fill_ = change.fill.value_or(fill_);
        stroke_ = change.stroke.value_or(stroke_);
    }
    // Call this at the start of a form. The current blend mode, soft mask and fill opacity then apply to the
    // form as a whole, and its content cannot undo them. If this fill opacity is less than 1, the current
    // stroke opacity is dropped. Otherwise, the current stroke opacity applies to the lines in the form,
    // until the content of the form sets another one.
    void BeginForm() {
        const int whole = own_ & ~(kNoStroke | kFaintStroke);
        ofForms_ = uint8_t(ofForms_ | whole | (whole & kNoFill ? kNoStroke : 0) |
                           (whole & kFaint ? kFaintStroke : 0));
        if (fill_ < kFixedOne) stroke_ = kFixedOne;
        forms_ = FixedMul(forms_, std::exchange(fill_, kFixedOne));
    }
    // Call this at the start of a Type 3 glyph. Its shapes and images are drawn like letters.
    void BeginGlyph() {
        if (ShowsLetters()) own_ = ofForms_ = 0;
    }

    enum class Paint { Solid, Hairline, None };
    Paint Shapes() const { return PaintOf(kNoFill | kMasked, kFaint); }
    Paint Lines() const { return PaintOf(kNoStroke, kFaintStroke); }
    // Returns whether all paths and images are drawn completely, and not as outlines or left out.
    bool IsSolid() const { return (own_ | ofForms_) == 0; }
    bool ShowsLetters() const { return !Has(kNoFill); }
    Paint Images() const { return Has(kNoFill) ? Paint::None : Has(kFaint) ? Paint::Hairline : Paint::Solid; }

    // These functions return the opacity of filled shapes and letters, and that of lines.
    Fixed OfFill() const { return FixedMul(forms_, fill_); }
    Fixed OfStroke() const { return FixedMul(forms_, stroke_); }

private:
    enum : uint8_t { kNoFill = 1, kFaint = 2, kNoStroke = 4, kFaintStroke = 8, kBlends = 16, kMasked = 32 };

    Paint PaintOf(int unseen, int faint) const {
        return Has(unseen) ? Paint::None : Has(faint | kBlends) ? Paint::Hairline : Paint::Solid;
    }
    bool Has(int flags) const { return (own_ | ofForms_) & flags; }

    uint8_t own_ = 0, ofForms_ = 0;
    Fixed fill_ = kFixedOne, stroke_ = kFixedOne, forms_ = kFixedOne; // opacities
};

// Approximates the transparency of later versions of PDF. Paint is always opaque here, and would hide the
// text below it. So a path or an image that is mostly transparent is drawn as its outline, and an invisible
// one is left out. A filled path with a soft mask is left out, too, because it usually is a shadow.
#pragma once

#include "support/types.h"

#include <cstdint>

class PDSeeThrough {
public:
    // The changes that a graphics state dictionary makes to the flags. Only the flags in `known` change.
    // Those that are also in `set` are switched on, and the others off.
    struct Change {
        uint8_t known = 0, set = 0;
        bool isSimplified = false; // whether something in the dictionary can only be approximated
    };
    static Change Read(LumObj dict);

    void Apply(Change change) { own_ = uint8_t((own_ & ~change.known) | change.set); }
    // Call this at the start of a form. The current blend mode, soft mask and fill opacity then apply to the
    // form as a whole, and its content cannot undo them. So this fill opacity also applies to the lines in
    // the form. The current stroke opacity applies only until the content of the form sets another one.
    void BeginForm() {
        const int whole = own_ & ~(kNoStroke | kFaintStroke);
        ofForms_ = uint8_t(ofForms_ | whole | (whole & kNoFill ? kNoStroke : 0) |
                           (whole & kFaint ? kFaintStroke : 0));
    }

    enum class Paint { Solid, Hairline, None };
    Paint Shapes() const { return PaintOf(kNoFill | kMasked, kFaint); }
    Paint Lines() const { return PaintOf(kNoStroke, kFaintStroke); }
    bool IsSolid() const { return (own_ | ofForms_) == 0; } // whether all paint is opaque
    bool ShowsLetters() const { return !Has(kNoFill); }
    Paint Images() const { return Has(kNoFill) ? Paint::None : Has(kFaint) ? Paint::Hairline : Paint::Solid; }

private:
    enum : uint8_t { kNoFill = 1, kFaint = 2, kNoStroke = 4, kFaintStroke = 8, kBlends = 16, kMasked = 32 };

    Paint PaintOf(int unseen, int faint) const {
        return Has(unseen) ? Paint::None : Has(faint | kBlends) ? Paint::Hairline : Paint::Solid;
    }
    bool Has(int flags) const { return (own_ | ofForms_) & flags; }

    uint8_t own_ = 0, ofForms_ = 0;
};

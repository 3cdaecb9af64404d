// How the transparency of later versions of PDF is approximated. Paint here is always opaque and would
// hide the text below it. So a path or an image that is mostly transparent is drawn as its outline, and
// what is invisible, or visible only through a soft mask as shadows are, is left out.
#pragma once

#include "support/types.h"

#include <cstdint>

class PDSeeThrough {
public:
    // What a graphics state dictionary changes.
    struct Change {
        uint8_t known = 0, set = 0;
        bool isSimplified = false; // it asks for something that is not painted as it should be
    };
    static Change Read(LumObj dict);

    void Apply(Change change) { own_ = uint8_t((own_ & ~change.known) | change.set); }
    // What applies to a form as a whole can't be undone inside it. Its opacity is that of fills.
    void BeginForm() {
        const int whole = own_ & ~(kNoStroke | kFaintStroke);
        ofForms_ = uint8_t(ofForms_ | whole | (whole & kNoFill ? kNoStroke : 0) |
                           (whole & kFaint ? kFaintStroke : 0));
    }

    enum class Paint { Solid, Hairline, None };
    Paint Shapes() const { return PaintOf(kNoFill | kMasked, kFaint); }
    Paint Lines() const { return PaintOf(kNoStroke, kFaintStroke); }
    bool IsSolid() const { return (own_ | ofForms_) == 0; } // whatever is painted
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

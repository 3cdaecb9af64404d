// Paint here is always solid. Later versions of the format can ask for paint that lets the page shine
// through, and would hide the text below it. So a shape that is mostly clear is only outlined, and what
// can't be seen, or only through a mask, as shadows are, is left out.
#pragma once

#include "support/types.h"

#include <cstdint>

class PDSeeThrough {
public:
    // What a graphics state dictionary changes.
    struct Change {
        uint8_t known = 0, set = 0;
    };
    static Change Read(LumObj dict);

    void Apply(Change change) { own_ = uint8_t((own_ & ~change.known) | change.set); }
    // What holds for a form as a whole can't be taken back within it.
    void BeginForm() { ofForms_ |= own_ & kNoFill ? own_ | kNoStroke : own_; }

    enum class Fill { Solid, Outline, None };
    Fill Shapes() const {
        return Has(kNoFill | kMasked) ? Fill::None : Has(kFaint | kDarkens) ? Fill::Outline : Fill::Solid;
    }
    bool ShowsLines() const { return !Has(kNoStroke); }
    bool ShowsLetters() const { return !Has(kNoFill); }
    bool ShowsImages() const { return !Has(kNoFill | kFaint); }

private:
    enum : uint8_t { kNoFill = 1, kFaint = 2, kNoStroke = 4, kDarkens = 8, kMasked = 16 };

    bool Has(int flags) const { return (own_ | ofForms_) & flags; }

    uint8_t own_ = 0, ofForms_ = 0;
};

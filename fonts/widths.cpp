// Finds the advance widths of glyphs in font dictionaries, or in font programs.
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/standard_fonts.h"
#include "objects/document.h"
#include "support/atom.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kCodes = 256;
constexpr size_t kMostCIDs = 65536;
// The limit for a width in thousandths of an em. In ems, it is kFixedMax.
constexpr double kWidest = 1000.0 * kFixedMax;

Fixed InEms(Fixed thousandths) { return PDTextDistance{thousandths}.InEms(); }

// --- Simple fonts ------------------------------------------------------------------

class SimpleWidths final : public PDFontWidths {
public:
    // `byCode` points into this object, so later changes by UseProgram are visible to everyone who
    // reads through it.
    explicit SimpleWidths(PDFont& font) : font_(font) {
        byCode = widths_;
        if (!ReadTable()) UseProgram();
    }

    // Sets the widths if the document does not give them. They come from the font program, except for
    // characters of a standard font that have a predefined width.
    void UseProgram() {
        if (font_.subtype == atom::Type3) return;
        const int32_t standard = PDStandardFontOf(font_);
        const char* const* names = PDFontGetGlyphNames(&font_);
        bool isSubstitute = false;
        for (int code = 0; code < kCodes; code++) {
            if (standard >= 0) {
                // Codes without a glyph, and names such as ".notdef", keep the width they have.
                if (!names[code] || names[code][0] == '.') continue;
                widths_[code] = {IntToFixed(PDFindStandardFont(standard).WidthOf(names[code]))};
                // A predefined width of 0 means that the standard font lacks the glyph, so the
                // font program is asked instead.
                if (widths_[code].thousandths != 0) continue;
            }
            if (const std::shared_ptr<const FSFontRef> ref = PDFontHoldRef(font_)) {
                widths_[code] = PDTextDistance::OfEms(ref->NaturalWidth(uint32_t(code)));
                isSubstitute |= ref->IsStandIn();
            }
        }
        // The widths are provisional if some came from a substitute although the document embeds a
        // program that is not marked as broken. PDFontGetWidthObj then calls this method again
        // later.
        font_.widthsComplete = !isSubstitute || !PDFontIsEmbedded(&font_) || font_.broken;
    }

private:
    // Returns false if there is no usable Widths array, so that the constructor turns to the font
    // program.
    bool ReadTable() {
        const LumObj list = PDFontWidthList(font_);
        if (LumObjIsNull(list)) return false;
        PDFontMetrics metrics;
        PDFontGetMetrics(&font_, &metrics);
        // This is for the codes that the array does not cover.
        std::fill_n(widths_, kCodes, PDTextDistance{IntToFixed(metrics.missingWidth)});
        const LumObj firstEntry = LumDictGet(font_.dict, atom::FirstChar);
        const int32_t first = LumObjIs(firstEntry, kLumInteger) ? LumIntegerValue(firstEntry) : 0;
        // The widths of a Type 3 font are in its own glyph units, and its matrix converts them to
        // ems. If `a` is 0.01, the scale is 10, and a width of 50 becomes 500 thousandths.
        const double scale = font_.subtype == atom::Type3 ? 1000 * double(PDFontGetExactMatrix(&font_).a) : 1;
        for (int32_t i = 0; i < std::min(LumArrayLength(list), kCodes); i++) {
            // The sum needs 64 bits, because FirstChar can be any integer. If it is 250, only the
            // first six widths are used, for the codes 250 to 255.
            const int64_t code = int64_t(first) + i;
            if (code < 0 || code >= kCodes) continue;
            const Fixed width = PDNumber(LumArrayGet(list, i), 0);
            // The width is clamped before it is rounded, because the matrix can scale it far out
            // of range.
            widths_[code] = {std::llround(std::clamp(width * scale, -kWidest, kWidest))};
        }
        return true;
    }

    PDFont& font_;
    PDTextDistance widths_[kCodes];
};

// --- CID fonts -----------------------------------------------------------------------

class CIDWidths final : public PDFontWidths {
public:
    // The object keeps a reference to the decoder of the font's encoding, so it must not outlive
    // that encoding. The widths are copied out of the dictionary here.
    explicit CIDWidths(PDFont& font) : decoder_(*PDFontGetEncoding(&font).decoder) {
        const LumObj dict = PDFontWithGlyphs(font).dict;
        usual_ = PDNumberEntry(dict, atom::DW, IntToFixed(1000));
        ForEachRange(LumDictGet(dict, atom::W), 1, [&](size_t first, size_t last, const Fixed* values) {
            // The table reaches only to the highest CID listed, and gaps get the usual width. For
            // example, "10 [500 600]" makes 12 entries, of which 0 to 9 have the usual width. A
            // later entry for the same CID replaces an earlier one.
            if (widths_.size() <= last) widths_.resize(last + 1, usual_);
            std::fill(widths_.begin() + long(first), widths_.begin() + long(last) + 1, values[0]);
        });
        // Horizontal text does not need the rest, so `verticals_` stays empty.
        if (!PDFontGetWMode(&font)) return;
        if (const LumObj usual = LumDictGet(dict, atom::DW2); LumObjIs(usual, kLumArray)) {
            // DW2 holds the height of the origin first, then the advance.
            usualOriginV_ = InEms(PDNumber(LumArrayGet(usual, 0), IntToFixed(880)));
            usualDown_ = InEms(PDNumber(LumArrayGet(usual, 1), IntToFixed(-1000)));
        }
        // The three numbers for a CID are the vertical advance, then the x and y of the origin.
        ForEachRange(LumDictGet(dict, atom::W2), 3, [&](size_t first, size_t last, const Fixed* values) {
            verticals_.push_back(
                {uint32_t(first), uint32_t(last), InEms(values[0]), {InEms(values[1]), InEms(values[2])}});
        });
        // NextVertical does a binary search by `first`. Ranges with the same `first` stay in the
        // order of the list, so that the search finds the last of them.
        std::stable_sort(verticals_.begin(), verticals_.end(),
                         [](const Vertical& a, const Vertical& b) { return a.first < b.first; });
    }

private:
    // Both ends belong to the range. The distances are in ems, unlike those in `widths_`.
    struct Vertical {
        uint32_t first, last;
        Fixed down;
        FixedPoint origin;
    };

    // Calls `take` for each range of CIDs in a list of widths. An entry is "first [values...]", with `count`
    // numbers for each CID, or "first last values", with `count` numbers for the whole range. The total
    // number of CIDs is limited, because a hostile list can have thousands of entries for the same large
    // range.
    template <class Take> static void ForEachRange(LumObj list, int32_t count, Take take) {
        if (!LumObjIs(list, kLumArray)) return;
        // This allows 64 * 65536 = 4194304 CIDs in total.
        int64_t left = 64 * kMostCIDs;
        auto deliver = [&](int64_t first, int64_t last, const Fixed* values) {
            const bool isSound = first >= 0 && first <= last && last < int64_t(kMostCIDs);
            // An unsound range also costs one, so that a long list of them uses up the limit too.
            // The test of `last` keeps `widths_` to at most 65536 entries.
            left -= isSound ? last - first + 1 : 1;
            if (isSound) take(size_t(first), size_t(last), values);
        };
        auto cid = [&](int32_t i) {
            const LumObj value = LumArrayGet(list, i);
            // As either end of a range "first last", -1 makes `deliver` reject it.
            return LumObjIs(value, kLumInteger) ? LumIntegerValue(value) : -1;
        };
        Fixed values[3];
        for (int32_t i = 0; left > 0 && i + 1 < LumArrayLength(list);) {
            const int32_t first = cid(i);
            const LumObj second = LumArrayGet(list, i + 1);
            if (LumObjIs(second, kLumArray)) {
                // Each group of `count` numbers belongs to the next CID. If `count` is 3, "7
                // [...]" with six numbers describes the CIDs 7 and 8. An incomplete group at the
                // end is ignored.
                for (int32_t j = 0; j + count <= LumArrayLength(second); j += count) {
                    for (int32_t k = 0; k < count; k++) values[k] = PDNumber(LumArrayGet(second, j + k), 0);
                    deliver(int64_t(first) + j / count, int64_t(first) + j / count, values);
                }
                i += 2;
            } else {
                for (int32_t k = 0; k < count; k++) values[k] = PDNumber(LumArrayGet(list, i + 2 + k), 0);
                deliver(first, cid(i + 1), values);
                i += 2 + count;
            }
        }
    }

    // Moves `text` and `length` past the code that was read, so it must be called just once for
    // each character.
    uint32_t TakeCID(const uint8_t** text, int32_t* length) const {
        const PDCode code = decoder_.Decode(*text, *length);
        *text += code.length;
        *length -= code.length;
        return code.value;
    }
    PDTextDistance WidthOf(uint32_t cid) const { return {cid < widths_.size() ? widths_[cid] : usual_}; }

    PDTextDistance NextOfMany(const uint8_t** text, int32_t* length) const override {
        return WidthOf(TakeCID(text, length));
    }

    // A CID without an entry in W2 gets the usual advance, and an origin in the middle of its
    // horizontal width. A width of 1000 thousandths puts x at 0.5 em.
    Fixed NextVertical(const uint8_t** text, int32_t* length, FixedPoint* origin) const override {
        const uint32_t cid = TakeCID(text, length);
        // This finds the first range that begins after `cid`. The one before it is the candidate,
        // and its `last` decides whether it contains `cid`.
        auto after =
            std::upper_bound(verticals_.begin(), verticals_.end(), cid,
                             [](uint32_t value, const Vertical& each) { return value < each.first; });
        if (after != verticals_.begin() && std::prev(after)->last >= cid) {
            *origin = std::prev(after)->origin;
            return std::prev(after)->down;
        }
        *origin = {WidthOf(cid).InEms() / 2, usualOriginV_};
        return usualDown_;
    }

    const PDCodeDecoder& decoder_;
    std::vector<Fixed, RTAllocator<Fixed>> widths_; // by CID, in thousandths of an em
    std::vector<Vertical> verticals_;
    Fixed usual_; // in thousandths of an em
    // These apply if DW2 is absent: the origin is 0.88 em up, and the advance is one em down,
    // which is negative.
    Fixed usualOriginV_ = InEms(IntToFixed(880)), usualDown_ = -kFixedOne;
};

} // namespace

// SimpleWidths does not override this, as its widths are available through `byCode`. The text is
// not advanced here.
PDTextDistance PDFontWidths::NextOfMany(const uint8_t**, int32_t*) const { return {}; }

// Text of a simple font is never vertical.
Fixed PDFontWidths::NextVertical(const uint8_t** text, int32_t* length, FixedPoint* origin) const {
    *origin = {};
    // The advance is the horizontal one, and the origin is zero.
    return Next(text, length);
}

// A damaged Widths array is not used, because a lost number would shift all widths behind it. The widths of
// the font program are better then. A Type 3 font has no font program, so its array is always used.
LumObj PDFontWidthList(const PDFont& font) {
    const LumObj list = LumObjIsNull(font.dict) ? LumObj() : LumDictGet(font.dict, atom::Widths);
    if (!LumObjIs(list, kLumArray)) return {};
    const bool isDamaged = LumObjIsDamaged(list) || LumObjIsDamaged(font.dict);
    return isDamaged && font.subtype != atom::Type3 ? LumObj() : list;
}

const PDFontWidths* PDFontGetWidthObj(PDFont* font) {
    if (!font->widths) {
        std::unique_ptr<PDFontWidths> widths;
        if (PDFontIsCIDFont(font))
            widths = std::make_unique<CIDWidths>(*font);
        else
            widths = std::make_unique<SimpleWidths>(*font);
        // The object is stored only when it is complete. If its constructor throws, the font has
        // no widths yet, and the next call tries again.
        font->widths = std::move(widths);
    } else if (!font->widthsComplete && PDFontHaveRef(font) && !PDFontWasFauxed(font)) {
        // The object is updated in place, so pointers that callers already have stay valid. The
        // cast relies on `widthsComplete` being false only for simple fonts: UseProgram can clear
        // it, while CIDWidths does not touch it.
        static_cast<SimpleWidths&>(*font->widths).UseProgram();
    }
    return font->widths.get();
}

// `widths` needs room for 256 numbers, which are whole thousandths of an em. For a CID font, which
// has no table by code, nothing is written and the result is false.
RTBool PDFontGetWidths(PDFont* font, int16_t* widths) {
    const PDTextDistance* byCode = PDFontGetWidthObj(font)->byCode;
    for (int code = 0; byCode && code < kCodes; code++)
        widths[code] = int16_t(FixedRound(fixed_detail::Saturate(byCode[code].thousandths)));
    return byCode != nullptr;
}

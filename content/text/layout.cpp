/*
 * Turns the strings and numbers of a shown text into one row of codes with a distance for each. A
 * single pen runs along the line, and strings and numbers both move it. A glyph's distance is
 * known only when the next origin or the end is reached, so it is filled in one step late.
 * Measuring a string without a layout uses the same step per code, so both agree.
 */
#include "content/text/layout.h"

#include <algorithm>

namespace {

// Sizes the buffers before anything is copied. The constructor must visit the same parts, or Add
// would write past their end.
int32_t PDTextArrayByteCount(PDListSegment* segment, const PDTextShowRec& record, bool isArray) {
    int32_t count = 0;
    PDTextForEachPart(
        segment, record, isArray, [](PDTextDistance) {},
        [&](const uint8_t*, int32_t length) { count += length; });
    return count;
}

// Reads the first code of `text`, moves `text` and `length` past it, and returns how far the code moves the
// text position. In vertical writing, `below` receives the vector from the glyph's origin to the text
// position. In horizontal writing, `below` is null.
PDTextDistance Advance(const PDFontWidths& widths, const PDTextSpacing& spacing, const uint8_t** text,
                       int32_t* length, FixedPoint* below) {
    const uint8_t* code = *text;
    PDTextDistance distance = below ? PDTextDistance::OfEms(widths.NextVertical(text, length, below))
                                    : widths.NextExact(text, length);
    // Glyphs of vertical fonts move by negative amounts, so positive spacing shortens the step:
    // -0.9 em with 0.1 em of spacing gives -0.8 em.
    distance += spacing.perCode;
    // Word spacing belongs to the one-byte code 32 only. A longer code that begins with this byte
    // gets none.
    if (*code == ' ' && *text == code + 1) distance += spacing.perSpace;
    return distance;
}

FixedPoint Difference(FixedPoint a, FixedPoint b) {
    FixedPointSubtract(&a, &a, &b);
    return a;
}

} // namespace

PDTextSpacing PDTextSpacing::Of(const PDDrawState& state) {
    auto perEm = [&](Fixed spacing) -> PDTextDistance {
        constexpr int64_t kFarthest = int64_t(kFixedMax) * 1000;
        if (spacing == 0 || state.fontSize == 0) return {};
        // The unit is a thousandth of a Fixed step. A spacing of 2 at font size 10 is 0.2 em,
        // stored as 0.2 * 65536 * 1000 = 13107200. The product fits into 64 bits, and the clamp
        // keeps the result within the range of Fixed ems.
        return {std::clamp(int64_t(spacing) * 1000 * kFixedOne / state.fontSize, -kFarthest, kFarthest)};
    };
    return {perEm(state.charSpacing), perEm(state.wordSpacing)};
}

PDTextLayout::PDTextLayout(PDScratchPool& pool, PDFont* font, const PDTextSpacing& spacing,
                           PDListSegment* segment, const PDTextShowRec& record, bool isArray)
    : codes_(pool, size_t(PDTextArrayByteCount(segment, record, isArray))),
      advances_(pool, size_t(PDTextArrayByteCount(segment, record, isArray))),
      decoder_(*PDFontGetEncoding(font).decoder), vertical_(PDFontGetWMode(font) != 0) {
    PDTextForEachPart(
        segment, record, isArray,
        [&](PDTextDistance distance) {
            pen_ += distance;
            // Until a code has been seen, numbers add up in the lead. Later ones count towards the
            // reach.
            last_ < 0 ? void(lead_ = Pen()) : NoteReach();
        },
        [&](const uint8_t* text, int32_t length) {
            Add(font, spacing, text, length);
            NoteReach();
        });
    // The last glyph has no successor, so its distance ends at the pen and includes any numbers
    // after it.
    if (last_ >= 0) advances_[size_t(last_)] = Difference(Pen(), lastOrigin_);
}

void PDTextLayout::Add(PDFont* font, const PDTextSpacing& spacing, const uint8_t* text, int32_t length) {
    const PDFontWidths& widths = *PDFontGetWidthObj(font);
    std::copy_n(text, length, codes_.get() + length_);
    std::fill_n(advances_.get() + length_, length, FixedPoint());
    while (length > 0) {
        const uint8_t* code = text;
        const FixedPoint pen = Pen();
        FixedPoint below = {};
        pen_ += Advance(widths, spacing, &text, &length, vertical_ ? &below : nullptr);
        // With a vertical origin of (0.5, 0.8) em, the glyph's origin lies 0.5 em left of the pen
        // and 0.8 em below it.
        const FixedPoint origin = vertical_ ? Difference(pen, below) : pen;
        // Distances are taken between rounded positions, while the pen stays exact. Rounding
        // errors therefore do not add up over a long text.
        if (last_ < 0)
            first_ = Difference(origin, lead_);
        else
            advances_[size_t(last_)] = Difference(origin, lastOrigin_);
        last_ = length_;
        lastOrigin_ = origin;
        length_ += int32_t(text - code);
    }
}

// Both limits start at 0, so the start of the first string is included. With codes of half an em,
// [ (A) 2000 (B) ] reaches 0.5, -1.5 and -1 em, which gives 0.5 forward and -1.5 backward.
void PDTextLayout::NoteReach() {
    const Fixed reached = fixed_detail::Sub(pen_.InEms(), vertical_ ? lead_.v : lead_.h);
    forward_ = std::max(forward_, reached);
    backward_ = std::min(backward_, reached);
}

PDTextDistance PDTextStringWidth(PDFont* font, const uint8_t* text, int32_t length,
                                 const PDTextSpacing& spacing) {
    const PDFontWidths& widths = *PDFontGetWidthObj(font);
    const bool vertical = PDFontGetWMode(font) != 0;
    PDTextDistance sum;
    FixedPoint below;
    while (length > 0) sum += Advance(widths, spacing, &text, &length, vertical ? &below : nullptr);
    return sum;
}

// Works in place, and repeating it with the same length gives the same result. Only line ends at
// the very end are cut, and callers must use the returned length because the bytes themselves
// stay.
int32_t PDTextCleanString(PDFont* font, uint8_t* text, int32_t length) {
    const uint16_t flags = PDFontGetStateFlags(font);
    if (flags & kFontTabsAreSpaces) std::replace(text, text + length, uint8_t('\t'), uint8_t(' '));
    if (flags & kFontNulsAreSpaces) std::replace(text, text + length, uint8_t(0), uint8_t(' '));
    auto isDropped = [&](uint8_t code) {
        return (code == '\r' && flags & kFontDropsReturns) || (code == '\n' && flags & kFontDropsLineFeeds);
    };
    while (length > 0 && isDropped(text[length - 1])) length--;
    return length;
}

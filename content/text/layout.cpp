#include "content/text/layout.h"

#include <algorithm>

namespace {

int32_t CountBytes(PDListSegment* segment, const PDTextShowRec& record, bool isArray) {
    int32_t count = 0;
    PDTextForEachPart(
        segment, record, isArray, [](Fixed) {}, [&](const uint8_t*, int32_t length) { count += length; });
    return count;
}

Fixed SpacingBehind(const uint8_t* code, int64_t length, const PDTextSpacing& spacing) {
    return length == 1 && *code == ' ' ? fixed_detail::Add(spacing.perCode, spacing.perSpace)
                                       : spacing.perCode;
}

FixedPoint Sum(FixedPoint a, FixedPoint b) {
    FixedPointAdd(&a, &a, &b);
    return a;
}
FixedPoint Difference(FixedPoint a, FixedPoint b) {
    FixedPointSubtract(&a, &a, &b);
    return a;
}

} // namespace

PDTextSpacing PDTextSpacing::Of(const PDDrawState& state) {
    auto perEm = [&](Fixed spacing) { return spacing ? FixedDiv(spacing, state.fontSize) : 0; };
    return {perEm(state.charSpacing), perEm(state.wordSpacing)};
}

PDTextLayout::PDTextLayout(PDScratchPool& pool, PDFont* font, const PDTextSpacing& spacing,
                           PDListSegment* segment, const PDTextShowRec& record, bool isArray)
    : codes_(pool, size_t(CountBytes(segment, record, isArray))),
      advances_(pool, size_t(CountBytes(segment, record, isArray))),
      decoder_(*PDFontGetEncoding(font).decoder), vertical_(PDFontGetWMode(font) != 0) {
    PDTextForEachPart(
        segment, record, isArray,
        [&](Fixed distance) {
            pen_ = Sum(pen_, vertical_ ? FixedPoint{0, distance} : FixedPoint{distance, 0});
            last_ < 0 ? void(lead_ = pen_) : NoteReach();
        },
        [&](const uint8_t* text, int32_t length) {
            Add(font, spacing, text, length);
            NoteReach();
        });
    if (last_ >= 0) advances_[size_t(last_)] = Difference(pen_, lastOrigin_);
}

void PDTextLayout::Add(PDFont* font, const PDTextSpacing& spacing, const uint8_t* text, int32_t length) {
    const PDFontWidths& widths = *PDFontGetWidthObj(font);
    std::copy_n(text, length, codes_.get() + length_);
    std::fill_n(advances_.get() + length_, length, FixedPoint());
    while (length > 0) {
        const uint8_t* code = text;
        FixedPoint below = {}; // of the pen, where the glyph's own origin is
        FixedPoint width = {};
        if (vertical_)
            width.v = widths.NextVertical(&text, &length, &below);
        else
            width.h = widths.Next(&text, &length);
        const FixedPoint origin = Difference(pen_, below);
        if (last_ < 0)
            first_ = Difference(origin, lead_);
        else
            advances_[size_t(last_)] = Difference(origin, lastOrigin_);
        last_ = length_;
        lastOrigin_ = origin;
        Fixed& along = vertical_ ? width.v : width.h;
        along = fixed_detail::Add(along, SpacingBehind(code, text - code, spacing));
        pen_ = Sum(pen_, width);
        length_ += int32_t(text - code);
    }
}

void PDTextLayout::NoteReach() {
    const Fixed reached = AlongLine(Difference(pen_, lead_));
    forward_ = std::max(forward_, reached);
    backward_ = std::min(backward_, reached);
}

Fixed PDTextStringWidth(PDFont* font, const uint8_t* text, int32_t length, const PDTextSpacing& spacing) {
    const PDFontWidths& widths = *PDFontGetWidthObj(font);
    const bool vertical = PDFontGetWMode(font) != 0;
    Fixed sum = 0;
    while (length > 0) {
        const uint8_t* code = text;
        FixedPoint origin;
        const Fixed width =
            vertical ? widths.NextVertical(&text, &length, &origin) : widths.Next(&text, &length);
        sum = fixed_detail::Add(sum, fixed_detail::Add(width, SpacingBehind(code, text - code, spacing)));
    }
    return sum;
}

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

#include "content/words/text_line.h"

#include "content/text/layout.h"
#include "content/text/text_state.h"
#include "support/atom.h"

#include <algorithm>
#include <cmath>

namespace {

// The height of a font's letters, from the descenders to the ascenders, as a multiple of the font size. The
// font's box can be much higher.
struct Extent {
    double bottom, top;
    double em = 1;
};
Extent ExtentOf(PDFont* font) {
    FixedRect box;
    PDFontGetCachedBBox(font, &box);
    if (box.left == kNoFontBox || box.top <= box.bottom) return {-0.2, 0.8};
    const double bottom = FixedToDouble(box.bottom), top = FixedToDouble(box.top);
    // The boxes of some Type 3 fonts are in points or pixels instead of ems, or upside down. The letters of
    // these fonts are assumed to be as high as the box.
    const bool hasOwnUnit = PDFontGetSubtype(font) == atom::Type3 && (top - bottom > 3 || top < -bottom);
    if (hasOwnUnit && PDFontGetBBoxFlag(font)) {
        // A measured box has a margin above and below the glyphs, which is a twelfth of the height of the
        // box. The margins are removed, because words of tall scripts would otherwise overlap the lines above
        // and below. But a margin is kept if the glyphs end at the baseline. Large brackets lie below the
        // baseline, for example, and their boxes would otherwise be too flat to be clicked.
        const double margin = (top - bottom) / 12;
        return {std::clamp(-margin, bottom, bottom + margin), std::clamp(margin, top - margin, top),
                top - bottom};
    }
    if (hasOwnUnit) return {bottom, top, top - bottom};
    if (top <= 0) return {-0.2, 0.8};
    return {std::clamp(bottom, -0.3, 0.0), std::clamp(top, 0.5, 1.0)};
}

constexpr double kLargest = 16000; // the largest font size, so that it fits a Fixed

PDTextStyle StyleOf(const PDDrawState& state, PDFont* font, double size) {
    const bool strokes = (PDTextModeOf(state) & (kTextFills | kTextStrokes)) == kTextStrokes;
    const DRWColor& color = strokes ? state.strokeColor : state.fillColor;
    PDTextStyle style = {.size = DoubleToFixed(std::min(size, kLargest)), .font = PDFontGetIndex(font)};
    if ((strokes ? state.strokePattern : state.fillPattern) || color.kind > kDRWCMYK) return style;
    static constexpr int components[] = {1, 3, 4};
    style.space = color.kind;
    std::copy_n(color.components, components[color.kind], style.color);
    return style;
}

} // namespace

bool PDTextReader::Read(PDContentMachine* machine, const PDTextChunk& chunk, PDTextRun* run) {
    glyphs.clear();
    if (chunk.length <= 0) return false;
    const PDDrawState& state = PDContentMachineGetState(machine);
    const DoubleMatrix em = state.ctm.After(PDTextComputeRenderMatrix(state));
    PDFont* font = chunk.font;
    const bool isVertical = PDFontGetWMode(font) != 0;
    const double width = std::hypot(em.a, em.b), height = std::hypot(em.c, em.d);
    const double scale = isVertical ? height : width;
    if (!(width > 1e-4 && height > 1e-4)) return false;

    *run = {.font = &fonts_.Get(font, encoding_)};
    run->isVertical = isVertical;
    run->frame = isVertical ? PDLineFrame::Along(-em.c / height, -em.d / height)
                            : PDLineFrame::Along(em.a / width, em.b / width);
    run->style = styles_.Add(StyleOf(state, font, height));

    const auto [x, y] = state.ctm(chunk.record->origin + chunk.offset);
    const double baseline = run->baseline = run->frame.AcrossOf(x, y);
    run->em = scale;
    if (isVertical) {
        run->bottom = baseline - width / 2;
        run->top = baseline + width / 2;
    } else {
        const Extent extent = ExtentOf(font);
        run->em *= extent.em;
        const double up = run->frame.AcrossOf(em.c, em.d); // negative for mirrored text
        std::tie(run->bottom, run->top) =
            std::minmax({baseline + extent.bottom * up, baseline + extent.top * up});
        // A measured font box also contains large signs, such as root signs, which reach much lower than
        // letters. If the boxes of words were as tall as the font box, they would overlap the next line.
        if (PDFontGetBBoxFlag(font) && run->top > baseline)
            run->bottom = std::max(run->bottom, baseline - 0.6 * (run->top - baseline));
    }

    const PDTextSpacing spacing = PDTextSpacing::Of(state);
    const double perCode = FixedToDouble(spacing.perCode.InEms()) * scale;
    const double perSpace = FixedToDouble(spacing.perSpace.InEms()) * scale;
    const PDFontWidths& widths = *PDFontGetWidthObj(font);
    run->spacing = perCode;
    run->start = run->frame.AlongOf(x, y);
    // `widening` is the additional space after blanks. It is subtracted in the end, because `run->advance`,
    // the average width of a glyph, must not include it.
    double pen = run->start, widening = 0;
    const uint8_t* text = chunk.text;
    for (int32_t length = chunk.length; length > 0;) {
        int32_t codeLength;
        const PDCodeText& code = run->font->Look(text, length, &codeLength);
        const uint8_t* next = text;
        FixedPoint below;
        // In vertical writing, the text advances downwards.
        const double advance = FixedToDouble(isVertical ? -widths.NextVertical(&next, &length, &below)
                                                        : widths.Next(&next, &length)) *
                               scale;
        glyphs.push_back({&code, pen, pen + advance, 0});
        pen += advance + (isVertical ? -perCode : perCode);
        if (codeLength == 1 && *text == ' ') {
            pen += isVertical ? -perSpace : perSpace;
            widening += isVertical ? -perSpace : perSpace;
        }
        text = next;
    }
    run->count = int32_t(glyphs.size());
    run->advance = std::abs(std::max(pen, glyphs.back().end) - run->start - widening) / run->count;
    return true;
}

// The five styles of border, around a rectangle or a circle.
#include "plugins/forms/appearance/builder.h"

namespace forms {
namespace {

// Colors are fixed-point numbers with 65536 as 1, so 49344 is about 0.75 and 32896 about 0.5.
constexpr FormsColor kBlack = Gray(0), kWhite = Gray(kFixedOne), kLightGray = Gray(49344),
                     kMidGray = Gray(32896);

// Darkens a color by about a quarter of the full range: CMYK gets more black, and other kinds lose
// the amount in each component. The light gray 49344 becomes 32896, the mid gray. Clamping keeps
// the values between 0 and 1, and a missing color gives light gray.
FormsColor ShadowOf(FormsColor color) {
    constexpr Fixed kStep = 16448;
    const auto shift = [](Fixed& value, Fixed by) { value = std::clamp(FixedAdd(value, by), 0, kFixedOne); };
    if (!color.Present()) return kLightGray;
    if (color.kind == kColorCMYK) {
        shift(color.value[3], kStep);
    } else {
        for (int i = 0; i < color.Components(); i++) shift(color.value[i], -kStep);
    }
    return color;
}

// A shade that is not present is not drawn, which is how the flat styles go without the two edge
// colors.
struct Shades {
    FormsColor background, upperLeft = {}, lowerRight = {};
};

// Pressing swaps the edges of a beveled border and darkens the fill of an inset one. An inset
// border without a background therefore becomes light gray while pressed, whereas the flat styles
// stay unfilled without a background.
Shades ShadesOf(BorderStyle style, const FormsColor& background, bool pressed) {
    const FormsColor shadow = ShadowOf(background);
    if (style == kBorderBeveled)
        return pressed ? Shades{background, shadow, kWhite} : Shades{background, kWhite, shadow};
    if (style == kBorderInset)
        return pressed ? Shades{shadow, kBlack, kWhite} : Shades{background, kMidGray, kLightGray};
    return {pressed && background.Present() ? shadow : background};
}

// Sets the color, width and dashes of a border's lines. Returns false if the border has no color or no width.
bool SetPen(FormsApBuilder& builder, const FormsBorder& border, const FormsColor& color) {
    if (!color.Present() || border.width <= 0) return false;
    FormsApSetColor(builder, color, false);
    FormsApEmit(builder, border.style == kBorderDashed ? "%d w [3] 0 d" : "%d w", {border.width});
    return true;
}

} // namespace

void FormsApRectBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                       bool pressed) {
    const Fixed width = builder.rect.right, height = builder.rect.top, a = IntToFixed(border.width);
    const bool underlined = border.style == kBorderUnderlined;
    // An underlined rectangle looks the same when pressed.
    const Shades shades = ShadesOf(border.style, colors.background, pressed && !underlined);
    if (shades.background.Present()) {
        FormsApSetColor(builder, shades.background, true);
        FormsApRect(builder, 0, 0, width, height, "f");
    }
    // Lines are centered on their path, so the path is moved inward by half the width. A border of
    // width 2 runs at distance 1 and covers 0 to 2, which keeps it inside the rectangle.
    if (SetPen(builder, border, colors.border)) {
        if (underlined)
            FormsApEmit(builder, "0 %f m %f %f l s", {a / 2, width, a / 2});
        else
            FormsApRect(builder, a / 2, a / 2, width - a, height - a, "s");
    }
    if (!shades.upperLeft.Present() || a <= 0) return;
    // The bevel lies directly inside the border and is as wide as it. Its space is the same even
    // if the border has no color and is not drawn.
    const FixedRect inner = {a, height - a, width - a, a};
    for (bool upperLeft : {true, false}) {
        FormsApSetColor(builder, upperLeft ? shades.upperLeft : shades.lowerRight, true);
        FormsApBevel(builder, inner, a, upperLeft);
    }
}

void FormsApDividers(FormsApBuilder& builder, const FormsBorder& border, const FormsColor& color,
                     int32_t count) {
    // Between `count` cells there are count - 1 lines, so fewer than two cells need none.
    if (count < 2 || !SetPen(builder, border, color)) return;
    for (int32_t i = 1; i < count; i++) {
        // The product is formed in 64 bits, because for a side of 16000 it already exceeds 32 bits
        // at i = 3.
        const Fixed x = Fixed(int64_t(builder.rect.right) * i / count);
        FormsApEmit(builder, "%f 0 m %f %f l", {x, x, builder.rect.top});
    }
    FormsApEmit(builder, "S");
}

void FormsApRoundBorder(FormsApBuilder& builder, const FormsBorder& border, const WidgetColors& colors,
                        bool pressed) {
    // The circle is centered and fits the shorter side.
    const Fixed x = builder.rect.right / 2, y = builder.rect.top / 2, radius = std::min(x, y);
    const Fixed a = IntToFixed(border.width);
    const Shades shades = ShadesOf(border.style, colors.background, pressed);
    if (shades.background.Present()) {
        FormsApSetColor(builder, shades.background, true);
        FormsApCircle(builder, x, y, radius, "f");
    }
    if (SetPen(builder, border, colors.border)) FormsApCircle(builder, x, y, radius - a / 2, "s");
    for (bool upperLeft : {true, false}) {
        // The edges are drawn as lines just inside the border. For a radius of 10 and a width of
        // 2, the border covers 8 to 10, and these lines at radius 7 cover 6 to 8. SetPen returns
        // false for a missing shade, so flat styles get none.
        if (SetPen(builder, border, upperLeft ? shades.upperLeft : shades.lowerRight))
            FormsApHalfCircle(builder, x, y, radius - a - a / 2, upperLeft);
    }
}

} // namespace forms

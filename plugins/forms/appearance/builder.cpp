// Writes operators and shapes into the text of an appearance.
#include "plugins/forms/appearance/builder.h"

#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"

#include <cstring>

namespace forms {
namespace {

constexpr Fixed kLongestSide = IntToFixed(16000); // longer than any page; the sum of two does not overflow
// The distance of the control points from the ends of a quarter circle with the radius 1: 0.5523.
constexpr Fixed kBezierCircle = 36196;

// An atom for 'n' travels as a number. Only 's' escapes its text; the default case, used for 'c',
// inserts it as it is, so it has to be valid operators already.
std::string Convert(char conversion, const FormsApArgument& argument) {
    switch (conversion) {
    case 'f': return NumberText(argument.number);
    case 'd': return std::to_string(argument.number);
    case 'b': return argument.number ? "true" : "false";
    case 'n': return NameToken(RTAtom(argument.number));
    case 's': return '(' + FormsApEscapeText(argument.text) + ')';
    default: return std::string(argument.text);
    }
}

void BeginCommand(FormsApBuilder& builder) {
    if (!builder.text.empty()) builder.text += ' ';
}

// Adds half a circle around the origin to the path, counterclockwise from (r, 0) to (-r, 0). A negative `r`
// gives the other half.
void HalfOfCircle(FormsApBuilder& builder, Fixed r) {
    // The factor has the sign of `r`, so a negative radius turns all points around the origin. The
    // current point has to be (r, 0) before the first curve.
    const Fixed k = FixedMul(kBezierCircle, r);
    FormsApEmit(builder, "%f %f %f %f 0 %f c", {r, k, k, r, r});
    FormsApEmit(builder, "%f %f %f %f %f 0 c", {-k, r, -r, k, -r});
}

} // namespace

// Only the size of the rectangle is used, because appearances are drawn from the origin. At 90 or
// 270 degrees the sides are swapped, so a widget of 100 by 20 is drawn as 20 by 100.
FormsApBuilder FormsApNew(const FixedRect& rect, int16_t rotation) {
    FormsApBuilder builder;
    builder.rotation = rotation;
    builder.rect.right = std::min(Width(rect), kLongestSide);
    builder.rect.top = std::min(Height(rect), kLongestSide);
    if (rotation == 90 || rotation == 270) std::swap(builder.rect.right, builder.rect.top);
    return builder;
}

// The rectangle, rotation and resources are kept, so the builder can be filled again for the same
// widget.
void FormsApReset(FormsApBuilder& builder) {
    builder.text.clear();
    builder.fontResource = kNoAtom;
    builder.icon = {};
}

void FormsApAppend(FormsApBuilder& target, const FormsApBuilder& source) {
    // An empty source changes nothing, so its icon or font is not taken over either.
    if (source.text.empty()) return;
    BeginCommand(target);
    target.text += source.text;
    if (!LumObjIsNull(source.icon)) target.icon = source.icon;
    // Resources, font and metrics belong together and are replaced as a group. A source without a
    // font leaves those of the target.
    if (source.fontResource == kNoAtom) return;
    target.resources = source.resources;
    target.fontResource = source.fontResource;
    target.metrics = source.metrics;
}

// Each call adds one command, separated by a space from the text before it. Arguments are used up
// in order, and surplus ones are ignored. If the letter after a percent sign is unknown or no
// argument is left, the letter is written without the sign, so "%%" gives "%". A percent sign at
// the very end is written as it is.
void FormsApEmit(FormsApBuilder& builder, const char* format,
                 std::initializer_list<FormsApArgument> arguments) {
    BeginCommand(builder);
    const FormsApArgument* argument = arguments.begin();
    for (const char* c = format; *c; c++) {
        const bool conversion = *c == '%' && c[1];
        if (conversion) c++;
        if (conversion && std::strchr("fdbcns", *c) && argument != arguments.end())
            builder.text += Convert(*c, *argument++);
        else
            builder.text += *c;
    }
}

std::string FormsApEscapeText(std::string_view text) {
    std::string escaped;
    // Reading each byte as unsigned keeps the shifts below correct for values above 127.
    for (uint8_t byte : text) {
        if (byte < ' ' || byte > '~') {
            // Three octal digits are always written, so a digit that follows in the text is not
            // taken as part of the escape. The byte 233 becomes \351.
            escaped += {'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))};
            continue;
        }
        if (std::strchr("()\\[]", byte)) escaped += '\\';
        escaped += char(byte);
    }
    return escaped;
}

void FormsApSetColor(FormsApBuilder& builder, const FormsColor& color, bool fill) {
    const Fixed* value = color.value;
    // An RGB color with three equal components is written as gray, which needs one number instead
    // of three.
    const bool gray = color.kind == kColorRGB && value[0] == value[1] && value[0] == value[2];
    std::string command = FormsColorToOperator(gray ? Gray(value[0]) : color, fill);
    // An absent color writes nothing, and pop_back must not be called on an empty string.
    if (command.empty()) return;
    command.pop_back();
    FormsApEmit(builder, "%c", {command});
}

void FormsApMarkedContent(FormsApBuilder& builder, RTAtom tag) {
    // The end operator has no conversion, so the tag passed along is ignored.
    FormsApEmit(builder, tag == kNoAtom ? "EMC" : "%n BMC", {tag});
}

void FormsApRect(FormsApBuilder& builder, Fixed x, Fixed y, Fixed width, Fixed height, const char* paint) {
    FormsApEmit(builder, "%f %f %f %f re %c", {x, y, width, height, paint});
}

void FormsApCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, const char* paint) {
    // The origin is moved to the center, since HalfOfCircle draws around the origin. The second
    // half starts at (-r, 0), exactly where the first one ends, and q and Q confine the shift to
    // this shape.
    FormsApEmit(builder, "q 1 0 0 1 %f %f cm %f 0 m", {x, y, radius});
    HalfOfCircle(builder, radius);
    HalfOfCircle(builder, -radius);
    FormsApEmit(builder, "%c Q", {paint});
}

void FormsApHalfCircle(FormsApBuilder& builder, Fixed x, Fixed y, Fixed radius, bool upperLeft) {
    const Fixed start = upperLeft ? radius : -radius;
    // The matrix also turns by 45 degrees, so the half that starts at (r, 0) runs from the upper
    // right over the upper left to the lower left. A negative start gives the opposite half.
    FormsApEmit(builder, "q 0.7071 0.7071 -0.7071 0.7071 %f %f cm %f 0 m", {x, y, start});
    HalfOfCircle(builder, start);
    FormsApEmit(builder, "S Q");
}

void FormsApBevel(FormsApBuilder& builder, const FixedRect& rect, Fixed width, bool upperLeft) {
    // The lower right part of the bevel is the upper left one, turned by 180 degrees.
    const FixedRect r = upperLeft ? rect : FixedRect{rect.right, rect.bottom, rect.left, rect.top};
    const Fixed a = upperLeft ? width : -width;
    FormsApEmit(builder, "%f %f m %f %f l %f %f l %f %f l %f %f l %f %f l f",
                {r.left, r.bottom, r.left, r.top, r.right, r.top, r.right - a, r.top - a, r.left + a,
                 r.top - a, r.left + a, r.bottom + a});
}

void FormsApClip(FormsApBuilder& builder, Fixed inset) {
    // This q stays open until FormsApRestore writes the matching Q, so the two calls have to be
    // paired.
    FormsApEmit(builder, "q");
    // An inset of more than half a side gives an empty clip and not a negative size. W only marks
    // the path for clipping, and the n that follows ends it without painting.
    FormsApRect(builder, inset, inset, std::max(builder.rect.right - 2 * inset, 0),
                std::max(builder.rect.top - 2 * inset, 0), "W");
    FormsApEmit(builder, "n");
    builder.clipped = inset;
}

// Ends the clipping in the text only; `clipped` keeps its last value.
void FormsApRestore(FormsApBuilder& builder) { FormsApEmit(builder, "Q"); }

} // namespace forms

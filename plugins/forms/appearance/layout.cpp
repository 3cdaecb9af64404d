#include "plugins/forms/appearance/layout.h"

#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/fonts.h"

#include <functional>
#include <span>

namespace forms {
namespace {

constexpr Fixed kUsualSize = IntToFixed(12), kSizeStep = kFixedOne / 2;
// The smallest size to which text shrinks. At a zoom of 100 %, the viewer shows smaller text as gray bars.
constexpr Fixed kSmallestSize = IntToFixed(5);
constexpr size_t kCharactersInOneString = 64;
// A tab is shown as several blanks, because fonts have no glyph for it. With a single blank, two numbers with
// a tab between them could be taken for one number.
constexpr int kBlanksForTab = 4;
constexpr Fixed kFarthest = IntToFixed(16000);

// Converts a character from PDFDocEncoding to the encoding of the builder's font. A character that this
// encoding lacks becomes a similar one or a question mark.
char CodeInFont(const FormsApBuilder& builder, char code) {
    struct Range {
        int first;
        std::string_view codes;
    };
    static constexpr Range kWinAnsi[] = {
        {24, "??\x88?\"\xB8\xB0\x98"},
        {128, "\x95\x86\x87\x85\x97\x96\x83/\x8B\x9B-\x89\x84\x93\x94\x91\x92\x82\x99??L"
              "\x8C\x8A\x9F\x8Eil\x9C\x9A\x9E?\x80"},
    };
    static constexpr Range kMacRoman[] = {
        {24, "\xF9\xFF\xF6\xFA\xFD\xFE\xFB\xF7"},
        {128, "\xA5\xA0\xE0\xC9\xD1\xD0\xC4\xDA\xDC\xDD-\xE4\xE3\xD2\xD3\xD4\xD5\xE2\xAA\xDE\xDFL"
              "\xCES\xD9Z\xF5l\xCFsz"},
        {160, "\xDB\xC1\xA2\xA3?\xB4|\xA4\xAC\xA9\xBB\xC7\xC2-\xA8\xF8\xA1\xB1"
              "23\xAB\xB5\xA6\xE1\xFC"
              "1\xBC\xC8???\xC0\xCB\xE7\xE5\xCC\x80\x81\xAE\x82\xE9\x83\xE6\xE8\xED\xEA\xEB\xEC"
              "D\x84\xF1\xEE\xEF\xCD\x85x\xAF\xF4\xF2\xF3\x86Y?\xA7\x88\x87\x89\x8B\x8A\x8C\xBE"
              "\x8D\x8F\x8E\x90\x91\x93\x92\x94\x95"
              "d\x96\x98\x97\x99\x9B\x9A\xD6\xBF\x9D\x9C\x9E\x9Fy?\xD8"},
    };
    std::span<const Range> ranges;
    if (builder.encoding == atom::WinAnsiEncoding) ranges = kWinAnsi;
    if (builder.encoding == atom::MacRomanEncoding) ranges = kMacRoman;
    for (const auto& [first, codes] : ranges) {
        const size_t index = size_t(uint8_t(code) - first);
        if (index < codes.size()) return codes[index];
    }
    return code;
}

// Sets the builder's encoding to that of the font of `appearance`. Returns the metrics of this font for a
// size of one point, with the widths in the order of PDFDocEncoding.
FormsFontMetrics ReadFont(FormsApBuilder& builder, const FormsTextAppearance& appearance) {
    const LumObj font = FontForValues(FontInResources(builder.resources, appearance.ResourceName()));
    LumObj encoding = Entry(font, names::Encoding);
    // An encoding whose Differences begin with code 24 is taken for PDFDocEncoding, in which field values
    // need no conversion.
    const LumObj differences = Entry(encoding, names::Differences);
    const bool isOwn = LengthOf(differences) > 0 && IntegerOf(LumArrayGet(differences, 0)) == 24;
    if (IsDict(encoding) && !isOwn) encoding = Entry(encoding, atom::BaseEncoding);
    builder.encoding = NameOf(encoding);

    FormsFontMetrics metrics = FormsGetFontMetrics(appearance.font, kFixedOne, font);
    if (!FormsIsStandardFont(appearance.font)) { // The widths are in the order of the font's encoding.
        const std::array<Fixed, 256> inFont = metrics.widths;
        for (size_t code = 0; code < inFont.size(); code++)
            metrics.widths[code] = inFont[uint8_t(CodeInFont(builder, char(code)))];
    }
    return metrics;
}

// Sets the builder's metrics to those of `font`, a result of ReadFont, in the size of `appearance`.
void UseSize(FormsApBuilder& builder, const FormsTextAppearance& appearance, const FormsFontMetrics& font) {
    builder.metrics = FormsScaledMetrics(font, appearance.size);
    std::array<Fixed, 256>& widths = builder.metrics.widths;
    widths['\t'] = FixedMul(widths[' '], IntToFixed(kBlanksForTab));
    const Fixed scale = std::max(appearance.horizontalScaling / 100, 0);
    for (Fixed& width : widths) width = FixedMul(width, scale);
}

void UseFont(FormsApBuilder& builder, const FormsTextAppearance& appearance) {
    UseSize(builder, appearance, ReadFont(builder, appearance));
}

// Converts a text to the codes of the builder's font.
std::string Coded(const FormsApBuilder& builder, std::string_view text) {
    std::string coded;
    for (const char code : text) {
        if (code == '\t')
            coded.append(kBlanksForTab, ' ');
        else
            coded += CodeInFont(builder, code);
    }
    return coded;
}

void BeginText(FormsApBuilder& builder, const FormsTextAppearance& appearance, Fixed x, Fixed y) {
    builder.fontResource = appearance.ResourceName();
    FormsApEmit(builder, "BT %c", {FormsWriteDA(appearance)});
    FormsApEmit(builder, "1 0 0 1 %f %f Tm", {x, y});
}

Fixed StartOfLine(const FormsApBuilder& builder, Fixed inset, int16_t quadding, std::string_view line) {
    const Fixed room = builder.rect.right - FormsTextWidth(builder.metrics, line);
    return quadding == kQuadCenter ? room / 2 : quadding == kQuadRight ? room - inset : inset;
}

// Removes the first line from `text` and returns it. A line wider than `room` ends at its last blank that
// fits, or after as many characters as fit, but at least one.
std::string_view TakeLine(std::string_view& text, const FormsFontMetrics& metrics, int64_t room) {
    size_t end = 0, blank = text.npos;
    bool dropsOne = true;
    for (; end < text.size() && text[end] != '\r' && text[end] != '\n'; end++) {
        if (text[end] == ' ') blank = end;
        room -= metrics.widths[uint8_t(text[end])];
        if (room >= 0) continue;
        dropsOne = blank != text.npos;
        end = dropsOne ? blank : std::max<size_t>(end, 1);
        break;
    }
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + dropsOne, text.size()));
    return line;
}

// Whether a text fits into a single line of this width.
bool LineFits(std::string_view text, const FormsFontMetrics& metrics, int64_t width) {
    return std::ranges::all_of(text, [&](uint8_t code) { return (width -= metrics.widths[code]) >= 0; });
}

// Whether all lines of a text fit into `width` and `height`.
bool LinesFit(std::string_view text, const FormsFontMetrics& metrics, int64_t width, Fixed height) {
    for (; height >= metrics.lineHeight && !text.empty(); height -= metrics.lineHeight)
        TakeLine(text, metrics, width);
    return text.empty();
}

// Loads the font of `appearance`. An automatic font size starts at `automatic`. The size, even a fixed one,
// is then reduced until `fits` returns true or the smallest size is reached. Without this, text that is too
// large would be cut off. For example, a right-aligned amount would lose its first digits.
void UseFittingFont(FormsApBuilder& builder, FormsTextAppearance& appearance, Fixed automatic,
                    const std::function<bool()>& fits) {
    if (appearance.size == 0) appearance.size = automatic;
    // Large text shrinks in larger steps, because each step calculates all widths again.
    const Fixed step = std::max(kSizeStep, appearance.size / 32);
    const FormsFontMetrics font = ReadFont(builder, appearance);
    UseSize(builder, appearance, font);
    while (appearance.size > kSmallestSize && !fits()) {
        appearance.size = std::max(appearance.size - step, kSmallestSize);
        UseSize(builder, appearance, font);
    }
}

// Returns the height of the lowest baseline at which most of a comma's tail is visible. If the line were
// lower, the comma would look like a period.
Fixed LowestBaseline(const FormsApBuilder& builder) {
    return builder.clipped - builder.metrics.descender / 2;
}

// Returns the height of the highest baseline at which capital letters and digits are not cut off.
Fixed HighestBaseline(const FormsApBuilder& builder) {
    return builder.rect.top - builder.clipped - builder.metrics.ascender;
}

// Returns the height of the baseline of a single line, which is centered vertically. If this would cut off
// most of a comma, the line is raised, as far as there is room above capital letters. It is not raised to
// show the whole lower ends of letters, because the accents of capital letters would then be cut off: MÜLLER
// would become MULLER.
Fixed BaselineOfOneLine(const FormsApBuilder& builder) {
    const FormsFontMetrics& metrics = builder.metrics;
    const Fixed centered = (builder.rect.top - metrics.lineHeight) / 2 - metrics.descender;
    return std::max(centered, std::min(LowestBaseline(builder), HighestBaseline(builder)));
}

struct Size {
    Fixed width, height;
};

struct Arrangement {
    Fixed scale = 0; // of the icon; 0 if it is not drawn
    FixedPoint icon = {}, caption = {};
};

Fixed ScaleToFit(Size icon, Size room) {
    if (icon.width <= 0 || icon.height <= 0) return 0;
    return std::max(std::min(FixedDiv(room.width, icon.width), FixedDiv(room.height, icon.height)), 0);
}

// Returns the positions of a button's icon and caption, and the scale of the icon. If they are side by side,
// they are centered as one block, with the border's width between them.
Arrangement Arrange(int32_t layout, Size box, Fixed border, Size icon, Size caption) {
    const bool stacked = layout == kCaptionBelow || layout == kCaptionAbove;
    const bool abreast = layout == kCaptionRight || layout == kCaptionLeft;
    Size room = {box.width - 4 * border, box.height - 4 * border};
    if (stacked) room.height -= caption.height + border;
    if (abreast) room.width -= caption.width + border;

    Arrangement result;
    result.scale = layout == kCaptionOnly ? 0 : ScaleToFit(icon, room);
    icon = {FixedMul(result.scale, icon.width), FixedMul(result.scale, icon.height)};
    result.icon = {(box.width - icon.width) / 2, (box.height - icon.height) / 2};
    result.caption = {(box.width - caption.width) / 2, (box.height - caption.height) / 2};
    if (stacked) {
        const Fixed margin = (box.height - icon.height - border - caption.height) / 2;
        result.icon.v = layout == kCaptionBelow ? box.height - margin - icon.height : margin;
        result.caption.v = layout == kCaptionBelow ? margin : box.height - margin - caption.height;
    } else if (abreast) {
        const Fixed margin = (box.width - icon.width - border - caption.width) / 2;
        result.icon.h = layout == kCaptionRight ? margin : margin + caption.width + border;
        result.caption.h = layout == kCaptionRight ? margin + icon.width + border : margin;
    }
    return result;
}

// Returns the height of a check mark. `mark` is its character in ZapfDingbats, such as "n" for a square and
// "8" for a cross.
Fixed GlyphHeight(std::string_view mark, Fixed size) {
    const int32_t height = mark.starts_with('n') ? 692 : mark.starts_with('8') ? 718 : 719;
    return FixedMul(FixedDivInt32(height, 1000), size);
}

Fixed AutoCaptionSize(const FormsApBuilder& builder, Fixed border, int32_t layout, RTAtom font,
                      bool glyphMode) {
    if (layout != kCaptionOnly && layout != kCaptionOver) return kUsualSize;
    const Fixed size = FormsAutoFontSize(builder.rect, font, border);
    return glyphMode ? FixedMul(size, FixedDivInt32(9, 7)) : size;
}

} // namespace

bool FormsApTextLine(FormsApBuilder& builder, Fixed inset, FormsTextAppearance appearance,
                     std::string_view text) {
    if (!appearance.Valid() || text.empty() || !appearance.fillColor.Present()) return text.empty();
    const Fixed room = builder.rect.right - 2 * inset;
    const std::string_view visible = WithoutBlankEnd(text);
    const auto fits = [&] { return LineFits(visible, builder.metrics, room); };
    const auto isWhole = [&] { return fits() && LowestBaseline(builder) <= HighestBaseline(builder); };
    UseFittingFont(builder, appearance, FormsAutoFontSize(builder.rect, appearance.font, inset), isWhole);
    // Blanks at the end move right-aligned text to the left. If they do not fit, they are left out.
    if (!LineFits(text, builder.metrics, room)) text = visible;
    Fixed x = StartOfLine(builder, inset, appearance.quadding, text);
    BeginText(builder, appearance, x, BaselineOfOneLine(builder));
    // The end of a very long text is left out, because its coordinates would overflow.
    for (size_t at = 0; at < text.size() && x < kFarthest; at += kCharactersInOneString) {
        const std::string_view part = text.substr(at, kCharactersInOneString);
        FormsApEmit(builder, "%s Tj", {Coded(builder, part)});
        x += FormsTextWidth(builder.metrics, part);
    }
    FormsApEmit(builder, "ET");
    return fits();
}

bool FormsApTextInBoxes(FormsApBuilder& builder, Fixed inset, FormsTextAppearance appearance,
                        std::string_view text, int32_t count) {
    if (!appearance.Valid() || text.empty() || !appearance.fillColor.Present()) return text.empty();
    const int64_t width = builder.rect.right;
    // A character must not touch the lines on both sides of its box. These lines are at most `inset` wide,
    // and half of each line is inside the box.
    const auto fits = [&] {
        return std::ranges::all_of(
            text, [&](uint8_t code) { return builder.metrics.widths[code] <= width / count - inset; });
    };
    UseFittingFont(builder, appearance, FormsAutoFontSize(builder.rect, appearance.font, inset), fits);
    const int32_t unused = count - int32_t(text.size());
    int32_t box = 0;
    if (appearance.quadding == kQuadCenter) box = unused / 2;
    if (appearance.quadding == kQuadRight) box = unused;
    BeginText(builder, appearance, 0, BaselineOfOneLine(builder));
    Fixed last = 0;
    for (const char code : text) {
        const Fixed middle = Fixed(width * (2 * box + 1) / (2 * count));
        const Fixed x = middle - builder.metrics.widths[uint8_t(code)] / 2;
        FormsApEmit(builder, "%f 0 Td %s Tj", {FixedAdd(x, -last), Coded(builder, {&code, 1})});
        last = x;
        box++;
    }
    FormsApEmit(builder, "ET");
    return fits();
}

bool FormsApTextLines(FormsApBuilder& builder, bool wrap, Fixed inset, FormsTextAppearance appearance,
                      std::string_view text) {
    if (!appearance.Valid() || text.empty()) return text.empty();
    FormsApSetColor(builder, appearance.fillColor, true);
    const int64_t room = wrap ? builder.rect.right - 2 * inset : INT64_MAX;
    const bool isAutomatic = appearance.size == 0;
    UseFittingFont(builder, appearance, kUsualSize, [&] {
        const Fixed height = builder.rect.top - 2 * inset, lineHeight = builder.metrics.lineHeight;
        // If a single line of a fixed size is higher than the field, it does not become smaller, because the
        // letters themselves may still fit.
        return LinesFit(WithoutBlankEnd(text), builder.metrics, room,
                        isAutomatic ? height : std::max(height, lineHeight));
    });
    FormsApLineWriter writer(builder, inset, appearance);
    int32_t left = writer.Capacity();
    for (; left > 0 && !text.empty(); left--) writer.Write(TakeLine(text, builder.metrics, room));
    writer.End();
    return left > 0; // The last line may be visible only in part.
}

FormsApLineWriter::FormsApLineWriter(FormsApBuilder& builder, Fixed inset,
                                     const FormsTextAppearance& appearance)
    : builder_(builder), inset_(inset), appearance_(appearance) {
    if (appearance_.size == 0) appearance_.size = kUsualSize;
    UseFont(builder_, appearance_);
}

int32_t FormsApLineWriter::Capacity() const {
    const Fixed room = builder_.rect.top - 2 * inset_, lineHeight = builder_.metrics.lineHeight;
    return room < 0 || lineHeight <= 0 ? 0 : room / lineHeight + 1;
}

void FormsApLineWriter::Highlight(int32_t line, const FormsColor& color) {
    if (started_ || line < 0 || line >= Capacity()) return;
    const Fixed lineHeight = builder_.metrics.lineHeight;
    FormsApSetColor(builder_, color, true);
    FormsApRect(builder_, inset_, builder_.rect.top - inset_ - (line + 1) * lineHeight,
                builder_.rect.right - 2 * inset_, lineHeight, "f");
}

void FormsApLineWriter::Write(std::string_view line, const FormsColor& color) {
    if (!started_) {
        const FormsFontMetrics& metrics = builder_.metrics;
        const bool isTooHigh = metrics.lineHeight > builder_.rect.top - 2 * inset_;
        BeginText(builder_, appearance_, 0,
                  isTooHigh ? BaselineOfOneLine(builder_) + metrics.lineHeight
                            : builder_.rect.top - metrics.descender - inset_);
    }
    started_ = true;
    const Fixed x = StartOfLine(builder_, inset_, appearance_.quadding, line);
    FormsApSetColor(builder_, color, true);
    FormsApEmit(builder_, "%f %f Td %s Tj",
                {x - lastX_, -builder_.metrics.lineHeight, Coded(builder_, line)});
    if (color.Present()) FormsApSetColor(builder_, appearance_.fillColor, true);
    lastX_ = x;
}

void FormsApLineWriter::End() {
    if (started_) FormsApEmit(builder_, "ET");
}

bool FormsApCaptionIcon(FormsApBuilder& builder, Fixed border, int32_t layout, LumObj icon,
                        FormsTextAppearance appearance, std::string_view caption, bool glyphMode) {
    const bool showsIcon = IsStream(icon) && layout != kCaptionOnly;
    const bool showsCaption = !caption.empty() && layout != kIconOnly && appearance.fillColor.Present();
    if ((!showsIcon && !showsCaption) || layout < kCaptionOnly || layout > kCaptionOver) return true;

    if (appearance.size == 0)
        appearance.size = AutoCaptionSize(builder, border, layout, appearance.font, glyphMode);
    UseFont(builder, appearance);
    const FormsFontMetrics& metrics = builder.metrics;
    const FixedRect iconBox = showsIcon ? FormsFormBBox(icon) : FixedRect{};
    const Size captionSize = {FormsTextWidth(metrics, caption),
                              glyphMode ? GlyphHeight(caption, metrics.size) : metrics.lineHeight};
    const Arrangement at = Arrange(layout, {builder.rect.right, builder.rect.top}, border,
                                   {Width(iconBox), Height(iconBox)}, captionSize);

    if (at.scale > 0) {
        builder.icon = icon;
        FormsApEmit(builder, "q %f 0 0 %f %f %f cm /FRM Do Q",
                    {at.scale, at.scale, FixedAdd(at.icon.h, FixedMul(-at.scale, iconBox.left)),
                     FixedAdd(at.icon.v, FixedMul(-at.scale, iconBox.bottom))});
    }
    if (showsCaption) {
        BeginText(builder, appearance, at.caption.h, at.caption.v - metrics.descender);
        FormsApEmit(builder, "%s Tj ET", {Coded(builder, caption)});
    }
    return std::min(at.icon.h, at.caption.h) >= border &&
           std::max(at.icon.v, at.caption.v) <= builder.rect.top - border;
}

} // namespace forms

// Writes runs of text as an RTF document. The document begins with the font, size and color of the first run.
// Each run that looks different is in a group, which names the differences:
//
//     {\rtf1\ansi {\fonttbl\f0\froman Times;\f1\fswiss Helvetica;}\pard\f0\fs24 Plain {\b\f1 bold}}
//
// If the next run looks the same as the last one, it overwrites the closing brace of the group.
#include "docmodel/text/text_rtf.h"

#include "fonts/pdfont.h"
#include "platform/control/text/code_page.h"
#include "support/atom.h"
#include "support/containers/record_list.h"

#include <algorithm>
#include <string>

namespace {

using Context = PDTextSelectRTFContext;

constexpr int32_t kNoFont = 0xFFFF;
constexpr int32_t kGrowth = 512;
// With two styles, five-digit indices and a size of 11 characters, the codes take 35 characters.
// The closing brace makes 36, so 48 is enough.
constexpr size_t kLongestMarkUp = 48; // the codes at the beginning of a group

struct FontEntry {
    int32_t fontIndex; // the index in the document's table of fonts
    uint8_t style;
};

struct ColorEntry {
    uint16_t red, green, blue;
    friend bool operator==(const ColorEntry&, const ColorEntry&) = default;
};

struct Look {
    uint16_t font, color; // indices in the font table and the color table
    int32_t size;
    uint8_t style;
    friend bool operator==(const Look&, const Look&) = default;
};

// The style stays 0, because AddRun never sets paraStyle. A bold or italic run is therefore always
// in a group, even if it is the first one.
Look ParagraphLook(const Context& c) { return {c.paraFont, c.paraColor, c.paraSize, c.paraStyle}; }
Look CurrentLook(const Context& c) { return {c.curFont, c.curColor, c.curSize, c.curStyle}; }

template <class Entry> std::span<Entry> EntriesOf(RecLst* table) {
    return table ? RecLstRecords<Entry>(table) : std::span<Entry>();
}

// --- Writing -------------------------------------------------------------------------

std::string Control(const char* word, int32_t number) { return '\\' + (word + std::to_string(number)); }

std::string Literal(char c) {
    return c == '\\' || c == '{' || c == '}' ? std::string{'\\', c} : std::string{c};
}

// Takes only ASCII characters, because a negative char would index before the digits. Escape keeps
// to this by passing on only characters below 0x80. A semicolon, 0x3B, becomes \'3B.
std::string Hexadecimal(char c) {
    constexpr const char* digits = "0123456789ABCDEF";
    return {'\\', '\'', digits[c >> 4], digits[c & 15]};
}

// Writes a character of a font's name in the font table. A semicolon would end the name, so it is escaped.
std::string InName(char c) { return c == ';' || c < ' ' ? Hexadecimal(c) : Literal(c); }

// Escapes a text. A character outside ASCII becomes its Unicode value, followed by a question mark. Programs
// that don't know Unicode show the question mark instead.
std::string Escape(std::string_view text, std::string (*writeAscii)(char)) {
    std::string result;
    while (!text.empty()) {
        // Steps by whole characters, because the second byte of a double-byte character can equal
        // a backslash or a brace, which must not be escaped on its own.
        const std::string_view character = text.substr(0, size_t(platform::CharLength(text)));
        text.remove_prefix(character.size());
        if (uint8_t(character[0]) < 0x80)
            result += writeAscii(character[0]);
        else if (const char32_t unicode = platform::ToUnicode(character))
            result += Control("u", int16_t(unicode)) + '?';
        else
            result += '?';
    }
    return result;
}

// --- Runs ------------------------------------------------------------------------------

ColorEntry ToRGB(const PDStyleColor* color) {
    if (!color) return {};
    // Scales a Fixed with rounding: kFixedHalf, 0x8000, gives 128. kFixedOne would give 256, so
    // the result is clamped to 255, and values below 0 become 0.
    auto byte = [](int64_t value) { return uint16_t(std::clamp<int64_t>((value + 0x80) >> 8, 0, 255)); };
    const Fixed* values = color->values;
    // Black is taken off first, and each ink is then subtracted from the rest. 64 bits keep
    // extreme values from overflowing before the clamp.
    const int64_t white = int64_t(kFixedOne) - values[3];
    switch (color->space) {
    case 0: return {byte(values[0]), byte(values[0]), byte(values[0])};
    case 1: return {byte(values[0]), byte(values[1]), byte(values[2])};
    case 2: return {byte(white - values[0]), byte(white - values[1]), byte(white - values[2])};
    default: return {};
    }
}

uint16_t PlaceOf(Context& context, const ColorEntry& color) {
    const auto colors = EntriesOf<ColorEntry>(context.colors);
    const auto known = std::ranges::find(colors, color);
    return known != colors.end() ? uint16_t(known - colors.begin()) : RecLstAdd(context.colors, &color);
}

uint16_t PlaceOf(Context& context, PDFont* font) {
    FontEntry entry = {font ? PDFontGetIndex(font) : kNoFont, 0};
    const auto fonts = EntriesOf<FontEntry>(context.fonts);
    // Compares the index alone, because the style of a new font isn't known yet. The callback is
    // asked for the style only if the font isn't in the table.
    const auto known = std::ranges::find(fonts, entry.fontIndex, &FontEntry::fontIndex);
    if (known != fonts.end()) return uint16_t(known - fonts.begin());
    if (context.fontInfoProc) context.fontInfoProc(font, &entry.style, nullptr, 0);
    entry.style &= kRTFBold | kRTFItalic;
    return RecLstAdd(context.fonts, &entry);
}

// AddRun uses this only for a look that differs from the paragraph's, so at least one code comes
// before the final space. The space ends that code and isn't shown as text.
std::string OpenGroup(const Look& look, const Look& paragraph) {
    std::string text = "{";
    if (look.style & kRTFBold) text += "\\b";
    if (look.style & kRTFItalic) text += "\\i";
    if (look.font != paragraph.font) text += Control("f", look.font);
    if (look.size != paragraph.size) text += Control("fs", look.size);
    if (look.color != paragraph.color) text += Control("cf", look.color);
    return text + ' ';
}

int32_t RoomFor(size_t size) {
    if (size >= INT32_MAX - kGrowth) Raise(kErrorOutOfMemory);
    return int32_t(size) / kGrowth * kGrowth + kGrowth;
}

void Reserve(Context& context, size_t more) {
    const size_t needed = size_t(context.length) + more;
    if (needed <= size_t(context.capacity)) return;
    // A quarter more than needed keeps a long series of short runs from reallocating each time. If
    // 1000 bytes are needed, 1250 are rounded up to 1536.
    const int32_t room = RoomFor(needed + needed / 4);
    context.text = static_cast<char*>(RTSureRealloc(context.text, room));
    context.capacity = room;
}

void AddRun(Context& context, PDFont* font, Fixed size, const PDStyleColor* color, std::string_view text) {
    const bool endsLine = text.ends_with("\r\n");
    std::string run = Escape(text.substr(0, text.size() - (endsLine ? 2 : 0)), Literal);
    if (endsLine) run += "\\par ";
    // Comes before the look is known, hence the allowance for the longest codes. Reserve and
    // PlaceOf can raise errors, so they run before the text or its length changes, and a refused
    // run leaves the collected text as it was.
    Reserve(context, run.size() + kLongestMarkUp);

    Look look = {PlaceOf(context, font), PlaceOf(context, ToRGB(color)),
                 FixedRound(FixedMul(size, 2 * kFixedOne)), 0};
    look.style = EntriesOf<FontEntry>(context.fonts)[look.font].style;
    // Only the first run finds a length of 0, because Collect skips empty texts and a run that
    // isn't empty writes at least one character.
    if (context.length == 0) {
        context.paraFont = context.curFont = look.font;
        context.paraColor = context.curColor = look.color;
        context.paraSize = context.curSize = look.size;
    }
    const bool isInGroup = look != ParagraphLook(context), goesOn = look == CurrentLook(context);
    // A run that goes on in a group adds only its text and a new brace. After {\b a} a similar run
    // "b" moves the length back from 6 to 5 and writes b} over the old brace, which gives {\b ab}.
    if (isInGroup) run = (goesOn ? "" : OpenGroup(look, ParagraphLook(context))) + run + '}';
    if (goesOn) context.length -= context.openGroups;
    context.length += int32_t(run.copy(context.text + context.length, run.size()));

    context.openGroups = isInGroup;
    context.curFont = look.font;
    context.curColor = look.color;
    context.curSize = look.size;
    context.curStyle = look.style;
}

// --- The head of the document --------------------------------------------------------------

const char* FamilyOf(const PDFont* font) {
    if (!font) return "nil";
    int32_t flags = 0;
    RTTryRead([&] { flags = PDFontGetFlags(font); });
    if (!(flags & kFontNonsymbolic)) return "tech";
    // The first match decides, so a fixed-pitch font with serifs, such as Courier, is modern
    // rather than roman.
    if (flags & kFontFixedPitch) return "modern";
    if (flags & kFontScript) return "script";
    return flags & kFontSerif ? "roman" : "swiss";
}

std::string NameOf(const Context& context, PDFont* font) {
    char name[256] = "";
    // The callback doesn't write a zero byte, so one byte is kept for it. The number it returns is
    // clamped, because it becomes an index into the array.
    constexpr int32_t room = sizeof name - 1;
    if (context.fontInfoProc)
        name[std::clamp(context.fontInfoProc(font, nullptr, name, room), 0, room)] = 0;
    else if (font)
        PDFontGetName(font, name, sizeof name);
    return Escape(name, font && PDFontGetSubtype(font) == atom::Type0 ? Hexadecimal : InName);
}

std::string FontTable(const Context& context) {
    std::string text = "{\\fonttbl";
    int32_t count = 0;
    // The numbers after \f must be the positions in this list, because PlaceOf gave these to the
    // runs.
    for (const FontEntry& entry : EntriesOf<FontEntry>(context.fonts)) {
        PDFont* font =
            entry.fontIndex == kNoFont ? nullptr : PDDocFontsGet(PDDocGetFonts(context.doc), entry.fontIndex);
        text += Control("f", count++) + "\\f" + FamilyOf(font) + ' ' + NameOf(context, font) + ';';
    }
    if (count == 1) text += "\\f1 Bug Workaround;"; // some programs reject a table with one font
    return text + '}';
}

std::string Head(const Context& context) {
    std::string text = "{\\rtf1\\";
    text += context.charSetName ? context.charSetName : "ansi";
    text += ' ' + FontTable(context);
    const auto colors = EntriesOf<ColorEntry>(context.colors);
    // If black is the only color, every run has color 0, so no group contains \cf and the table
    // can be left out.
    const bool isColored = colors.size() > 1; // black is always in the table
    if (isColored) {
        text += "{\\colortbl";
        for (const ColorEntry& color : colors)
            text +=
                Control("red", color.red) + Control("green", color.green) + Control("blue", color.blue) + ';';
        text += '}';
    }
    // Sets the look from which the groups differ. The space at the end keeps a digit at the start
    // of the text from joining the last number.
    text += "\\pard" + Control("f", context.paraFont) + Control("fs", context.paraSize);
    if (isColored) text += Control("cf", context.paraColor);
    return text + ' ';
}

} // namespace

void PDTextSelectCopyRTFBegin(PDTextSelectRTFContext* context, PDTextSelect* selection) {
    if (!context) Raise(kErrorBadParameter);
    *context = {};
    // These owners free the blocks if a later allocation raises an error. The context takes them
    // over only when all have succeeded.
    RTBlock<char> text(static_cast<char*>(RTSureMalloc(kGrowth)));
    std::unique_ptr<RecLst> fonts(NewRecLst(sizeof(FontEntry))), colors(NewRecLst(sizeof(ColorEntry)));
    const ColorEntry black = {};
    RecLstAdd(colors.get(), &black);
    *context = {.text = text.release(),
                .capacity = kGrowth,
                .fonts = fonts.release(),
                .colors = colors.release(),
                .doc = PDTextSelectGetDoc(selection)};
}

RTBool PDTextSelectCopyRTFCollect(PDTextSelectRTFContext* context, PDFont* font, Fixed size,
                                  const PDStyleColor* color, const char* text, int32_t length) {
    if (!context || !context->text) Raise(kErrorBadParameter);
    if (!text || length <= 0) return true;
    const RTErrorCode error = RTTry([&] { AddRun(*context, font, size, color, {text, size_t(length)}); });
    if (error && error != kErrorOutOfMemory && error != kErrorListFull) Raise(error);
    return error == 0;
}

// Must be called once, after the last run: the head needs the complete tables, and a second call
// would put another head before the finished document.
PDTextSelectRTFContext* PDTextSelectCopyRTFCopy(PDTextSelectRTFContext* context) {
    if (!context) Raise(kErrorBadParameter);
    const std::string head = Head(*context);
    const int32_t room = RoomFor(head.size() + size_t(context->length) + 1);
    // Allocated before the old text is freed, which is still needed as the source. If this raises
    // an error, the context is unchanged.
    char* const document = static_cast<char*>(RTSureMalloc(room));
    char* end = std::copy_n(context->text, context->length, std::ranges::copy(head, document).out);
    *end++ = '}';
    RTfree(context->text);
    context->text = document;
    context->capacity = room;
    context->length = int32_t(end - document);
    return context;
}

void PDTextSelectCopyRTFEnd(PDTextSelectRTFContext* context) {
    if (!context) Raise(kErrorBadParameter);
    RTfree(context->text);
    RecLstDispose(context->fonts);
    RecLstDispose(context->colors);
    *context = {};
}

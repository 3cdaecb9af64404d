// Chooses the font of a presentation space, measures and draws text, and fits text into a rectangle.
#include "platform/windows/drawing/text.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/drawing/fonts.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/drawing/text_flags.h"
#include "platform/windows/window_internals.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace platform {

namespace {

// Returns the key of the font that the program has selected. If it has selected none, returns the key of the
// window's font.
FontKey KeyOf(const Space& space) {
    const Window* window = TheDesk().Find(space.window);
    const std::string* name = Parameter(window, PP_FONTNAMESIZE);
    FontKey key = ParseFontName(name ? name->c_str() : kDefaultFont);
    // A font found here replaces the face and the style but keeps the size. After
    // GpiDeleteSetId(-1), `charSet` may name a font that no longer exists; the window's font then
    // stays.
    auto chosen = space.fonts.find(space.charSet);
    if (space.charSet && chosen != space.fonts.end()) {
        key.face = chosen->second.face;
        key.selection = chosen->second.selection;
    }
    // A height of 0 means that no box was set, as GpiSetCharBox accepts nothing below 1.
    if (space.charHeight) key.width = space.charWidth, key.height = space.charHeight;
    return key;
}

std::string_view View(int32_t length, const char* text) {
    return {text, length < 0 ? std::strlen(text) : size_t(length)};
}

int32_t WidthOf(Font& font, std::u32string_view text) {
    int32_t width = 0;
    for (char32_t c : text) width += font.GlyphOf(c).advance;
    return width;
}

// Draws a word at the point `at` on the base line, and returns its width. `at` and the width are in units
// (logical pixels). At every scale of the screen, the word is as wide as WidthOf says.
//
// At a scale other than 1, this width is divided among the letters in proportion to their exact widths. With
// the rounded widths, the gaps between the letters would be uneven.
int32_t DrawWord(Drawing& on, Font& font, std::u32string_view word, Point at, const Ink& ink,
                 size_t underlined) {
    Font& sharp = font.At(on->grid.scale());
    const bool isMeasured = &sharp == &font;
    // Only the ratio of these advances counts. If the measured font itself is drawn, its rounded
    // advances put each letter where WidthOf expects it.
    const auto advance = [&](const Glyph& glyph) {
        return int64_t(isMeasured ? glyph.advance * kFractions : glyph.exactAdvance);
    };
    int32_t width = 0;
    int64_t all = 0, passed = 0;
    for (char32_t c : word) {
        const Glyph& glyph = font.GlyphOf(c);
        width += glyph.advance, all += advance(glyph);
    }
    const int64_t start = on->grid.QuartersX(at.x), room = on->grid.QuartersX(at.x + width) - start;
    // Rounds to the nearest quarter of a pixel: with passed = 2, all = 3 and room = 40, 160 / 3 is
    // 53, and (53 + 1) / 2 is 27. After the last letter, `passed` equals `all`, so the word ends
    // exactly at start + room. Testing `all` avoids a division by zero if no letter has a width.
    const auto quarters = [&] { return int32_t(start + (all ? (2 * passed * room / all + 1) / 2 : 0)); };
    const int32_t y = on->grid.Pixel(at).y;
    for (size_t i = 0; i < word.size(); i++) {
        const int32_t x = quarters();
        const Glyph& measured = font.GlyphOf(word[i]);
        // The lower two bits of x select the glyph for that quarter of a pixel, and x >> 2 is the
        // whole pixel: 27 is pixel 6, quarter 3.
        const Glyph& glyph = isMeasured ? measured : sharp.GlyphOf(word[i], x & 3);
        if (glyph.width)
            on.canvas.Mask((x >> 2) + glyph.left, y - glyph.top, glyph.width, glyph.height,
                           glyph.coverage.data(), glyph.width, ink);
        passed += advance(measured);
        if (i != underlined) continue;
        // `passed` now includes this letter, so quarters() gives its right edge.
        const int32_t top = on->grid.Pixel({at.x, at.y + 1}).y;
        on.canvas.Fill(Box{(x + 2) >> 2, top, (quarters() + 2) >> 2, top + on->PenWidth()}, ink);
    }
    return width;
}

// Draws a text word by word. Returns its width.
int32_t DrawRun(Drawing& on, Font& font, std::u32string_view text, Point at, const Ink& ink,
                size_t underlined = std::u32string_view::npos) {
    const int32_t start = at.x;
    // Each space is a word of its own, so "ab cd" is drawn as "ab", " " and "cd". Each word starts
    // at a whole unit, which keeps rounding errors within the word.
    for (size_t from = 0, to = 0; from < text.size(); from = to) {
        to = text[from] == ' ' ? from + 1 : std::min(text.find(U' ', from), text.size());
        // If the underlined character lies before `from`, or there is none, the unsigned
        // difference is huge and matches no letter.
        at.x += DrawWord(on, font, text.substr(from, to - from), at, ink, underlined - from);
    }
    return at.x - start;
}

void Describe(const FontKey& key, FONTMETRICS* metrics) {
    Font& font = FontOf(key);
    *metrics = {};
    CopyText(key.face, metrics->szFacename, sizeof metrics->szFacename);
    metrics->lEmHeight = font.size;
    metrics->lMaxAscender = font.ascender;
    metrics->lMaxDescender = font.descender;
    metrics->lExternalLeading = font.leading;
    metrics->lAveCharWidth = font.average;
    metrics->lMaxBaselineExt = font.ascender + font.descender;
    metrics->fsSelection = key.selection;
    metrics->fsDefn = FM_DEFN_OUTLINE;
    // Numbers face and style together from 1 on; 0 is left for a face that is not standard. Bold
    // (2) of the face at index 2 gives 2 * 4 + 2 + 1 = 11. GpiCreateLogFont reverses this: 10 / 4
    // is face 2, and 10 % 4 is style 2.
    auto standard = std::find(StandardFaces().begin(), StandardFaces().end(), key.face);
    if (standard != StandardFaces().end())
        metrics->lMatch = int32_t(standard - StandardFaces().begin()) * 4 + key.selection + 1;
}

// Removes the first line from `text` and returns it. It is at most `width` wide, so a word that is too long
// is cut between two characters.
std::u32string_view TakeLine(Font& font, std::u32string_view& text, int32_t width) {
    // `space` is the index of the last space, and 0 means none, so a space at the very start is no
    // place to break.
    size_t end = 0, space = 0;
    int32_t used = 0;
    bool full = false;
    while (end < text.size() && text[end] != '\r' && text[end] != '\n') {
        used += font.GlyphOf(text[end]).advance;
        // A space is not checked against the width, so one just past the edge can still end the
        // line. `end > 0` accepts at least one character; otherwise a very narrow rectangle would
        // get empty lines.
        if (text[end] == ' ')
            space = end;
        else if (used > width && end > 0) {
            full = true;
            break;
        }
        end++;
    }
    size_t next = end;
    // Breaks at the last space and drops it. With characters 10 wide and a width of 40, "ab cd"
    // overflows at "d": the line is "ab", and "cd" remains. Without a space, the character that
    // overflowed starts the next line.
    if (full && space)
        end = space, next = space + 1;
    else if (!full && end < text.size())
        next = text.substr(end, 2) == U"\r\n" ? end + 2 : end + 1;
    std::u32string_view line = text.substr(0, end);
    text.remove_prefix(next);
    return line;
}

// Keeps the longest beginning that fits together with the dots. With letters 10 wide, dots 5 wide
// and a width of 50, `room` starts at 35, so three letters stay and the result is 45 wide. If not
// even one letter fits, the text stays whole.
void Shorten(Font& font, std::u32string* text, int32_t width) {
    constexpr std::u32string_view kEnd = U"...";
    if (WidthOf(font, *text) <= width) return;
    size_t end = 0;
    for (int32_t room = width - WidthOf(font, kEnd); end < text->size(); end++)
        if ((room -= font.GlyphOf((*text)[end]).advance) < 0) break;
    if (end > 0) text->replace(end, text->npos, kEnd); // dots alone would say nothing
}

} // namespace
} // namespace platform

using namespace platform;

int GpiQueryFonts(HPS ps, const char* face, FONTMETRICS* fonts, int count) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return 0;
    std::vector<std::string> faces = StandardFaces();
    // The size 1 before the name has no effect, because only the face and the style of `asked` are
    // used.
    FontKey asked = ParseFontName(face ? std::string("1.") + face : "");
    if (face) {
        if (!HasFace(asked.face)) return 0;
        faces = {asked.face};
    }
    FontKey key = KeyOf(*on);
    int found = 0;
    for (const std::string& name : faces)
        for (uint16_t selection = 0; selection < 4; selection++) {
            // A name that includes a style limits the result to that style; a plain name yields
            // all four combinations of italic and bold.
            if (face && asked.selection && selection != asked.selection) continue;
            key.face = name;
            key.selection = selection;
            // Goes on counting after `fonts` is full, so a call with a count of 0 just returns the
            // number.
            if (found++ < count) Describe(key, &fonts[found - 1]);
        }
    return found;
}

bool GpiQueryFontMetrics(HPS ps, FONTMETRICS* metrics) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (on) Describe(KeyOf(*on), metrics);
    return bool(on);
}

FontMatch GpiCreateLogFont(HPS ps, const char*, int32_t id, const FATTRS* attributes) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return FONT_ERROR;
    if (id < 1 || id > 254) return Fail(PMERR_INVALID_PARAMETER), FONT_ERROR;
    LogFont font;
    // 0 becomes -1 and fails the range check, as does a number beyond the last face. The name then
    // decides.
    int32_t match = attributes->lMatch - 1;
    if (match >= 0 && match < int32_t(StandardFaces().size()) * 4) {
        font = {StandardFaces()[size_t(match / 4)], uint16_t(match % 4)};
    } else {
        // The name may fill the whole field without a zero byte.
        std::string name(attributes->szFacename,
                         strnlen(attributes->szFacename, sizeof attributes->szFacename));
        FontKey key = ParseFontName("1." + name);
        font = {key.face, uint16_t(key.selection | attributes->fsSelection)};
    }
    // Must come before the move, which takes the face out of `font`.
    bool exact = HasFace(font.face);
    on->fonts[id] = std::move(font);
    return exact ? FONT_MATCH : FONT_DEFAULT;
}

bool GpiDeleteSetId(HPS ps, int32_t id) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return false;
    if (id == -1) return on->fonts.clear(), true;
    if (id == on->charSet) return Fail(PMERR_INVALID_PARAMETER); // the font is in use
    return on->fonts.erase(id) || Fail(PMERR_INVALID_HANDLE);
}

bool GpiSetCharSet(HPS ps, int32_t id) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return false;
    if (id && !on->fonts.contains(id)) return Fail(PMERR_INVALID_HANDLE);
    on->charSet = id;
    return true;
}

bool GpiSetCharBox(HPS ps, int32_t width, int32_t height) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return false;
    if (width < 1 || height < 1 || width > 2000 || height > 2000) return Fail(PMERR_INVALID_PARAMETER);
    on->charWidth = width, on->charHeight = height;
    return true;
}

bool GpiQueryCharBox(HPS ps, int32_t* width, int32_t* height) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return false;
    // This is the size in effect: that of the window's font until GpiSetCharBox sets another.
    FontKey key = KeyOf(*on);
    *width = key.width, *height = key.height;
    return true;
}

bool GpiQueryTextBox(HPS ps, int32_t length, const char* text, int32_t count, POINTL* box) {
    Drawing on(ps, Drawing::kAttributesOnly);
    if (!on) return false;
    Font& font = FontOf(KeyOf(*on));
    int32_t width = WidthOf(font, ShownText(View(length, text)));
    // In the order of the TXTBOX_ constants. Here y grows upwards, so the descender counts as
    // negative.
    const POINTL all[TXTBOX_COUNT] = {{0, font.ascender},
                                      {0, -font.descender},
                                      {width, font.ascender},
                                      {width, -font.descender},
                                      {width, 0}};
    std::copy_n(all, std::clamp(count, 0, int32_t(TXTBOX_COUNT)), box);
    return true;
}

bool GpiCharString(HPS ps, int32_t length, const char* text) {
    Drawing on(ps);
    if (!on) return false;
    Font& font = FontOf(KeyOf(*on));
    const std::u32string run = ShownText(View(length, text));
    Point at = on->UnitAt(on->position);
    if (on->backMix == BM_OVERPAINT)
        on.canvas.Fill(on->grid.Pixels(
                           Box{at.x, at.y - font.ascender, at.x + WidthOf(font, run), at.y + font.descender}),
                       {on->Color(on->backColor)});
    on->position.x += DrawRun(on, font, run, at, on->LineInk());
    return true;
}

bool GpiCharStringAt(HPS ps, const POINTL* at, int32_t length, const char* text) {
    return GpiMove(ps, at) && GpiCharString(ps, length, text);
}

int32_t WinDrawText(HPS ps, int32_t length, const char* text, RECTL* rect, int32_t color, int32_t backColor,
                    uint32_t flags) {
    Drawing on(ps);
    if (!on) return 0;
    if (flags & DT_TEXTATTRS) color = on->color, backColor = on->backColor;
    Font& font = FontOf(KeyOf(*on));
    std::u32string all = ShownText(View(length, text));
    size_t underlined = all.npos;
    // Once the mark is erased, its index is that of the character after it: "a~bc" becomes "abc"
    // with index 1 underlined. This must happen before the text is measured.
    if (flags & DT_MNEMONIC)
        if (size_t mark = all.find(U'~'); mark != all.npos) all.erase(mark, 1), underlined = mark;

    Box room = on->UnitBox(*rect);
    int32_t width = room.right - room.left, line = font.ascender + font.descender;
    if (flags & DT_SHORTEN) Shorten(font, &all, width);
    // These views point into `all`, which must not change from here on.
    std::vector<std::u32string_view> lines;
    std::u32string_view rest = all;
    if (flags & DT_WORDBREAK) {
        // Takes at least one line, even if the rectangle is too low for it.
        int32_t fit = std::max(1, (room.bottom - room.top) / std::max(line, 1));
        while (!rest.empty() && int32_t(lines.size()) < fit) lines.push_back(TakeLine(font, rest, width));
    } else {
        lines.push_back(rest);
        rest = {};
    }
    int32_t drawn = int32_t(all.size() - rest.size()), height = line * int32_t(lines.size());

    int32_t top = room.top;
    if (flags & DT_VCENTER) top += (room.bottom - room.top - height) / 2;
    // Replaces the result of DT_VCENTER if both flags are set, as DT_RIGHT does with DT_CENTER
    // below.
    if (flags & DT_BOTTOM) top = room.bottom - height;
    Box used = {INT32_MAX, top, INT32_MIN, top + height};
    Ink ink = {on->Color(color)};
    const Box pixels = on->grid.Pixels(room);
    if (flags & DT_ERASERECT && !(flags & DT_QUERYEXTENT)) on.canvas.Fill(pixels, {on->Color(backColor)});
    Area clip = on->clip & Area(pixels); // text never leaves its rectangle
    on.canvas.clip = &clip;
    for (std::u32string_view run : lines) {
        int32_t x = room.left, runWidth = WidthOf(font, run);
        if (flags & DT_CENTER) x += (width - runWidth) / 2;
        if (flags & DT_RIGHT) x = room.right - runWidth;
        used.left = std::min(used.left, x), used.right = std::max(used.right, x + runWidth);
        // `underlined` counts from the start of `all`, but DrawRun counts from the start of the
        // line: 7 becomes 2 in a line that starts at 5.
        if (!(flags & DT_QUERYEXTENT))
            DrawRun(on, font, run, {x, top + font.ascender}, ink,
                    underlined - size_t(run.data() - all.data()));
        top += line;
    }
    // Without lines, `used` still holds its extreme initial values, so `rect` is left as it was.
    if (flags & DT_QUERYEXTENT && !lines.empty()) {
        *rect = ToRect(used, on->height);
        WinOffsetRect(rect, -on->viewport.xLeft, -on->viewport.yBottom);
    }
    return drawn;
}

const char* WinNextChar(const char* text) {
    // The text may end after the first byte of a pair. The limit keeps the result from passing the
    // zero byte.
    return *text ? text + std::min<size_t>(size_t(CharLength(text)), std::strlen(text)) : text;
}

void WinUpper(char* text) { UpperCase(text); }

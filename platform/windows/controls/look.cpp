/*
 * Gives controls a common look: it measures texts, finds colors and mnemonics, and draws boxes,
 * round shapes and texts. TextSize sums character widths, taking ASCII ones from a shared table
 * and the others from the font. A Painter either begins and ends a paint of its own or borrows a
 * space from the caller, and in both cases switches it to RGB colors. Discs and strokes go through
 * Cover, which needs only a distance function and a bounding box, and check marks and arrow heads
 * are built from strokes.
 */
#include "platform/windows/controls/look.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/drawing/fonts.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/drawing/text_flags.h"
#include "platform/windows/window_internals.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <vector>

namespace platform {

// --- Texts ----------------------------------------------------------------------------

TextSize::TextSize(HWND window) {
    using Widths = std::array<int16_t, 256>;
    // Holds one table for each font and code page, shared by the TextSize objects. A std::map does
    // not move its entries when others are added, so `bytes_` stays valid after the lock is
    // released.
    static auto* known = new std::map<std::pair<Font*, int>, Widths>; // guarded by the desk's lock
    Lock lock(TheDesk().mutex);
    const std::string* name = Parameter(TheDesk().Find(window), PP_FONTNAMESIZE);
    font_ = &FontOf(ParseFontName(name ? name->c_str() : kDefaultFont));
    height = font_->ascender + font_->descender;
    ascender = font_->ascender;
    // An average of at least 1 lets callers divide by it, even if the font reports 0.
    average = std::max(font_->average, 1);
    auto [place, fresh] = known->try_emplace({font_, CodePage()});
    bytes_ = place->second.data();
    // The table is filled under the same lock that adds it, so an entry found here is complete.
    if (!fresh) return;
    // Only the widths of ASCII characters are stored here. Other characters may need further fonts, which are
    // opened only when a text contains such characters.
    place->second.fill(-1);
    for (char32_t c = ' '; c <= '~'; c++) place->second[c] = int16_t(font_->GlyphOf(c).advance);
}

// The alias comes first, since the table would see only its first byte. It is as wide as all
// glyphs of the text it stands for. A stored ASCII width then needs no lock; only a -1 leads to
// the font.
int32_t TextSize::Character(std::string_view text) const {
    if (text.empty()) return 0;
    if (const size_t alias = AliasLength(text)) {
        Lock lock(TheDesk().mutex);
        int32_t width = 0;
        for (char32_t c : ShownText(text.substr(0, alias))) width += font_->GlyphOf(c).advance;
        return width;
    }
    // Without the cast, a signed char such as 0x80 would become the index -128.
    int32_t width = bytes_[uint8_t(text[0])];
    if (width >= 0) return width;
    Lock lock(TheDesk().mutex);
    return font_->GlyphOf(ToUnicode(text.substr(0, size_t(CharLength(text))))).advance;
}

int32_t TextSize::Width(std::string_view text) const {
    int32_t width = 0;
    while (!text.empty()) {
        width += Character(text);
        const size_t alias = AliasLength(text);
        // An alias is removed as a whole, just as Character measured it. The minimum matters if
        // the text ends in the middle of a character: CharLength may then report more bytes than
        // are left, and remove_prefix must not go past the end.
        text.remove_prefix(alias ? alias : std::min(text.size(), size_t(CharLength(text))));
    }
    return width;
}

int32_t RowHeight(const TextSize& size) { return size.height + kRowMargin; }
// Rounds up to an even height, after adding at least 2 to the row height with both margins. Text
// heights of 15 and 16 both give 26.
int32_t FieldHeight(const TextSize& size) { return (size.height + 2 * kRowMargin + 3) / 2 * 2; }

// Returns the position of the "~" that marks the mnemonic, or npos. A "~" in an alias does not count. (An
// alias stands for a text that the code page cannot express.)
static size_t FindMnemonic(std::string_view text) {
    // Ends as soon as no "~" is left from `at` on. For an alias, `alias - 1` and the `at++` of the
    // loop together step just behind it.
    for (size_t at = 0; text.find('~', at) != text.npos; at++)
        if (const size_t alias = AliasLength(text.substr(at)))
            at += alias - 1;
        else if (text[at] == '~')
            return at;
    return text.npos;
}

// Removes only the first mark: "~A~B" becomes "A~B".
std::string WithoutMnemonic(std::string text) {
    if (size_t mark = FindMnemonic(text); mark != text.npos) text.erase(mark, 1);
    return text;
}

// The string has room for the terminator behind its last character, hence `size() + 1`. The text
// can change between the two calls, so the result is cut to the length that was really copied.
std::string TextOf(HWND window) {
    std::string text(size_t(WinQueryWindowTextLength(window)), 0);
    int length = WinQueryWindowText(window, text.data(), int(text.size()) + 1);
    text.resize(std::min(text.size(), size_t(std::max(length, 0))));
    return text;
}

// Searches for the RGB value first, including the inherited ones, and only then for the index. So
// an RGB value from a window around this one wins over an index that the window has itself.
int32_t ColorOf(HWND handle, uint32_t parameter, bool inherit, int32_t standard) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    if (!window) return standard;
    for (uint32_t which : {parameter, parameter + 1}) { // first a value 0xRRGGBB, then the index of a color
        auto own = window->parameters.find(which);
        const std::string* found = own != window->parameters.end() ? &own->second
                                   : inherit                       ? Parameter(window, which)
                                                                   : nullptr;
        // A value with fewer than 4 bytes counts as missing, so the copy below cannot read past
        // its end.
        if (!found || found->size() < 4) continue;
        int32_t value;
        std::copy_n(found->data(), 4, reinterpret_cast<char*>(&value));
        return which == parameter ? value & 0xFFFFFF : int32_t(SystemColorOf(value));
    }
    return standard;
}

int32_t GroundOf(HWND window) { return ColorOf(window, PP_BACKGROUNDCOLOR, true, SYSCLR_DIALOGBACKGROUND); }

// `name` may have at most 7 characters, because the buffer must also hold the terminator.
bool IsOfClass(HWND window, const char* name) {
    char buffer[8];
    return WinQueryClassName(window, buffer, sizeof buffer) && std::string_view(buffer) == name;
}

// Checks the window and those around it, but stops below the topmost levels: a window without a
// grandparent is not checked. A control in a disabled frame directly on the desktop therefore
// still looks enabled. An unknown handle counts as enabled, too.
bool LooksEnabled(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    for (; window && window->parent && window->parent->parent; window = window->parent)
        if (window->style & WS_DISABLED) return false;
    return true;
}

// Copies the text stored in the window structure, where TextOf asks through WinQueryWindowText.
std::string CreationText(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    return window ? window->text : std::string();
}

namespace {
// Both typed characters and mnemonics pass through here, so they can be compared without regard to
// case. The null added for UpperCase is removed again, so that ToUnicode gets only the bytes of
// the character.
char32_t Capital(std::string character) {
    character += '\0';
    UpperCase(character.data());
    character.pop_back();
    return ToUnicode(character);
}
} // namespace

char32_t LetterOf(MPARAM characterAndKey) {
    uint16_t code = LowWord(characterAndKey);
    if (code <= ' ') return 0;
    std::string character(1, char(code));
    // The first byte of a two-byte character is in the low half: 0xA082 becomes the bytes 82 A0.
    if (code > 0xFF) character += char(code >> 8);
    return Capital(character);
}

// Returns 0 if there is no mark or nothing follows it, as in "Save~". LetterOf also returns 0 for
// no letter, so a caller must not take two zeros for a match.
char32_t MnemonicOf(std::string_view text) {
    size_t mark = FindMnemonic(text);
    if (mark == text.npos || mark + 1 >= text.size()) return 0;
    std::string_view rest = text.substr(mark + 1);
    return Capital(std::string(rest.substr(0, size_t(CharLength(rest)))));
}

// --- Painting --------------------------------------------------------------------------

Painter::Painter(HWND handle) : window(handle), own_(true) {
    ps = WinBeginPaint(handle, &stale);
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    WinQueryWindowRect(handle, &rect);
}

// The space still belongs to the caller, so the destructor does not end it. It stays in RGB mode
// afterwards. As no update area is known, the whole window counts as stale.
Painter::Painter(HWND handle, HPS space) : ps(space), window(handle), own_(false) {
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    WinQueryWindowRect(handle, &rect);
    stale = rect;
}

Painter::~Painter() {
    if (own_) WinEndPaint(ps);
}

void Painter::Line(const RECTL& area, int32_t color) {
    Drawing on(ps);
    if (on) on.canvas.Fill(on->LineBox(area), {on->Color(color)});
}

// Fills a shape. `distance` returns how far a point is outside of the shape, and `box` is a rectangle around
// it. Both use coordinates from the upper left corner of the window.
template <class Distance> void Painter::Cover(const platform::Box& box, int32_t color, Distance distance) {
    Drawing on(ps);
    if (on) on.Cover(box, {on->Color(color)}, distance);
}

// Turns y around, as Cover counts from the top: in a window 100 high, a yTop of 90 becomes 10. The
// radius comes from the width alone, so `area` should be a square.
void Painter::Disc(const RECTL& area, int32_t fill, int32_t border, int32_t thick) {
    platform::Box all = {area.xLeft, rect.yTop - area.yTop, area.xRight, rect.yTop - area.yBottom};
    double cx = (all.left + all.right) / 2.0, cy = (all.top + all.bottom) / 2.0;
    double radius = (all.right - all.left) / 2.0;
    Cover(all, border, [&](double x, double y) { return std::hypot(x - cx, y - cy) - radius; });
    // Adding `thick` to the distance shrinks the radius. A disc 16 wide with a border of 1 is
    // first covered with radius 8, then with radius 7 in the fill color.
    if (fill != border)
        Cover(all, fill, [&](double x, double y) { return std::hypot(x - cx, y - cy) - radius + thick; });
}

void Painter::Stroke(double x0, double y0, double x1, double y1, double width, int32_t color) {
    y0 = rect.yTop - y0, y1 = rect.yTop - y1;
    // `length` is the square of the length. Its lower limit avoids a division by zero if both ends
    // are the same point, which then gives a dot. `reach` leaves one unit around the stroke for
    // soft edges.
    double reach = width / 2 + 1, dx = x1 - x0, dy = y1 - y0, length = std::max(dx * dx + dy * dy, 1e-9);
    platform::Box box = {
        int32_t(std::floor(std::min(x0, x1) - reach)), int32_t(std::floor(std::min(y0, y1) - reach)),
        int32_t(std::ceil(std::max(x0, x1) + reach)), int32_t(std::ceil(std::max(y0, y1) + reach))};
    Cover(box, color, [&](double x, double y) {
        // Finds the nearest point of the line, from 0 at the start to 1 at the end. The limits
        // make the ends round: for a line from (0,0) to (10,0), the point (12,0) gives 1.2,
        // limited to 1, and so a distance of 2 before half the width is subtracted.
        double along = std::clamp(((x - x0) * dx + (y - y0) * dy) / length, 0.0, 1.0);
        return std::hypot(x - x0 - along * dx, y - y0 - along * dy) - width / 2;
    });
}

// The mark has a fixed size and is only centered in `r`. Both strokes share their lowest point,
// where the round ends form a smooth corner.
void Painter::CheckMark(const RECTL& r, int32_t color) {
    double x = (r.xLeft + r.xRight) / 2.0, y = (r.yBottom + r.yTop) / 2.0;
    Stroke(x - 3.5, y, x - 1, y - 2.8, 1.8, color);
    Stroke(x - 1, y - 2.8, x + 3.8, y + 3, 1.8, color);
}

// Draws two strokes that meet at the tip. `point` is positive for Up and Right, since y counts
// upward here: an arrow to the right runs from x - 1.75 to its tip at x + 1.75.
void Painter::ArrowHead(const RECTL& r, Arrow direction, int32_t color) {
    double x = (r.xLeft + r.xRight) / 2.0, y = (r.yBottom + r.yTop) / 2.0;
    constexpr double half = 3.5, depth = 1.75;
    bool across = direction == Arrow::Left || direction == Arrow::Right;
    double point = direction == Arrow::Up || direction == Arrow::Right ? depth : -depth;
    for (double side : {-half, half}) {
        if (across)
            Stroke(x - point, y + side, x + point, y, 1.5, color);
        else
            Stroke(x + side, y - point, x, y + point, 1.5, color);
    }
}

void Painter::Text(const RECTL& area, const std::string& text, int32_t color, uint32_t flags) {
    RECTL room = area;
    if (!(flags & (DT_VCENTER | DT_BOTTOM | DT_WORDBREAK))) flags |= DT_VCENTER;
    if (!(flags & DT_WORDBREAK)) flags |= DT_SHORTEN;
    WinDrawText(ps, int32_t(text.size()), text.c_str(), &room, color, 0, flags);
}

void Painter::Focus(const RECTL& area) { WinDrawBorder(ps, &area, 1, 1, SYSCLR_FOCUS, DB_STANDARD); }

void DrawField(Painter& painter, const RECTL& area, bool focused, bool enabled, int32_t ground) {
    RECTL corners = area; // the parent's color shows outside the round corners
    painter.Fill(corners, GroundOf(WinQueryWindow(painter.window, QW_PARENT)));
    painter.Box(area, enabled ? ground : int32_t(SYSCLR_DIALOGBACKGROUND),
                focused ? SYSCLR_FOCUS : SYSCLR_FIELDBORDER, focused ? 2 : 1);
}

} // namespace platform

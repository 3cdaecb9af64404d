#include "platform/desktop/pmwp/views/drawing.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace std::literals;

namespace platform::desktop {

namespace {

std::string_view FirstCharacter(std::string_view text) {
    const size_t alias = AliasLength(text);
    return text.substr(0, alias ? alias : size_t(CharLength(text)));
}

// Returns how many bytes of `text` fit into `width`, up to a line break. `text` must have been converted with
// the function Spelled. Otherwise, an alias that stands for a whole file name would count as a single
// character.
size_t Fitting(HPS ps, std::string_view text, int32_t width) {
    size_t length = 0;
    while (length < text.size() && text[length] != '\n') {
        const std::string_view character = FirstCharacter(text.substr(length));
        if ((width -= WidthOf(ps, character)) < 0) break;
        length += character.size();
    }
    return length;
}

// Returns `text`, or only its end after "..." if it is wider than `width`. `text` must have been converted
// with the function Spelled. Otherwise, an alias that stands for a whole file name would count as a single
// character.
std::string EndOf(HPS ps, std::string_view text, int32_t width) {
    int32_t excess = WidthOf(ps, text) - width;
    if (excess <= 0) return std::string(text);
    for (excess += WidthOf(ps, "..."); excess > 0 && !text.empty();) {
        const std::string_view character = FirstCharacter(text);
        excess -= WidthOf(ps, character);
        text.remove_prefix(character.size());
    }
    return "..." + std::string(text);
}

struct Word {
    size_t begin = 0, character = 0, end = 0; // in bytes
};

// Returns the word at the byte `at` of a text, and the beginning of the character there. `text` must have
// been converted with the function Spelled.
Word WordAt(std::string_view text, size_t at) {
    const auto endsWord = [&](size_t place) { return " .-_"sv.find(text[place]) != text.npos; };
    Word word;
    while (word.end < text.size() && (word.end <= at || !endsWord(word.end))) {
        const size_t character =
            std::exchange(word.end, word.end + FirstCharacter(text.substr(word.end)).size());
        if (character <= at) word.character = character;
        if (word.end <= at && endsWord(character)) word.begin = word.end;
    }
    return word;
}

// The result of comparing a title with several others. For each of the others, the index of the first
// different byte is determined. `first` is the lowest of these indexes, and `last` the highest.
struct Differences {
    size_t first = 0, last = 0;
};

// Compares `title` with the other titles that have the same first `begin` bytes. Returns the lowest and the
// highest index at which `title` begins to differ from one of them. These indexes count from `begin`. Returns
// nullopt if there are no such titles. `titles` must be sorted and contain `title`.
std::optional<Differences> Compare(const std::string& title, size_t begin,
                                   const std::vector<std::string>& titles) {
    const auto start = [&](const std::string& each) { return each.substr(0, begin); };
    const auto similar = std::ranges::equal_range(titles, start(title), {}, start);
    if (similar.size() < 2) return std::nullopt;
    const auto own = std::ranges::lower_bound(similar, title);
    const auto common = [&](const std::string& other) {
        return size_t(std::ranges::mismatch(title, other).in1 - title.begin()) - begin;
    };
    return Differences{
        std::min(common(similar.front()), common(similar.back())),
        std::max(own == similar.begin() ? 0 : common(own[-1]), similar.end() - own < 2 ? 0 : common(own[1]))};
}

// Returns the second line of a title. `rest` is the part of the title that is not on the first line.
//
// If `rest` is wider than `width`, its end is replaced by "...". But if another title would then look the
// same, the line must show the first word in which this title differs from the most similar other title. In
// this case, text before this word is replaced by "...".
std::string SecondLine(HPS ps, const std::string& rest, int32_t width,
                       const std::optional<Differences>& differences) {
    const int32_t dots = WidthOf(ps, "...");
    if (!differences || Fitting(ps, rest, width - dots) > differences->last ||
        Fitting(ps, rest, width) == rest.size())
        return Shortened(ps, rest, width);
    const Word needed = WordAt(rest, differences->last), other = WordAt(rest, differences->first);
    const std::string_view letters = rest;
    // `needed` is the first word in which this title differs from the most similar other title. The line must
    // show this word, because both titles would look the same otherwise. If the word is too long, it is cut
    // off somewhere after the first different letter.
    const size_t until = std::min(
        needed.end, needed.character + Fitting(ps, letters.substr(needed.character), width - 2 * dots));
    const std::string shown = rest.substr(0, until) + (until < rest.size() ? "..." : "");
    const std::string line = EndOf(ps, shown, width);
    if (line.size() + other.character >= shown.size() + "..."sv.size()) return line;
    // The beginning of `line` was cut off, and with it `other`, the word in which this title differs from the
    // least similar other title. If the two titles differ only in this word, they would look the same. So if
    // there is room, show both `other` and `needed`, with "..." between them.
    const std::string end = "..." + shown.substr(needed.begin);
    const size_t length = Fitting(ps, letters.substr(other.begin), width - WidthOf(ps, end));
    return other.begin + length > other.character ? rest.substr(other.begin, length) + end : line;
}

} // namespace

int32_t Blend(int32_t ground, int32_t color, int32_t percent) {
    int32_t mixed = 0;
    for (int shift : {0, 8, 16})
        mixed |= ((ground >> shift & 0xFF) * (100 - percent) + (color >> shift & 0xFF) * percent) / 100
                 << shift;
    return mixed;
}

bool IsDark(int32_t color) {
    return 3 * (color >> 16 & 0xFF) + 6 * (color >> 8 & 0xFF) + (color & 0xFF) < 1400;
}

int32_t TextColorOn(int32_t ground) { return IsDark(ground) ? kWhite : WinQuerySysColor(SYSCLR_WINDOWTEXT); }
int32_t AccentOn(int32_t ground) { return IsDark(ground) ? kWhite : WinQuerySysColor(SYSCLR_FOCUS); }

void FillRounded(HPS ps, const RECTL& rect, int32_t color) {
    WinDrawRoundBox(ps, &rect, kRadius, color, color, 0);
}

void DrawOutline(HPS ps, const RECTL& rect, int32_t color) {
    const auto [left, bottom, right, top] = rect;
    for (const RECTL& edge : {RECTL{left, bottom, right, bottom + 1}, RECTL{left, top - 1, right, top},
                              RECTL{left, bottom, left + 1, top}, RECTL{right - 1, bottom, right, top}})
        WinFillRect(ps, &edge, color);
}

void DrawPointerMark(HPS ps, POINTL middle, POINTL direction, int32_t color) {
    constexpr int32_t kHalf = 4;
    const POINTL tip = {middle.x + direction.x * kHalf / 2, middle.y + direction.y * kHalf / 2};
    const POINTL base = {tip.x - direction.x * kHalf, tip.y - direction.y * kHalf};
    const POINTL corners[] = {tip,
                              {base.x - direction.y * kHalf, base.y - direction.x * kHalf},
                              {base.x + direction.y * kHalf, base.y + direction.x * kHalf}};
    WinFillTriangle(ps, corners, color);
}

void DrawObjectIcon(HPS ps, WPObject* object, POINTL corner, int32_t size) {
    WinStretchPointer(ps, corner.x, corner.y, size, size, object->wpQueryIcon());
    const int32_t mark = size < kLargeIcon ? 9 : 13;
    if (object->somIsA("WPShadow"))
        WinStretchPointer(ps, corner.x - size / 8, corner.y - 2, mark, mark, ShellIcon(kIconShadowMark));
    // A green lamp shows that the object is open. An open folder has a different icon instead.
    constexpr int32_t kLampColor = 0x3FB56B;
    if (!object->Views().empty() && !object->somIsA("WPFolder"))
        FillRounded(ps, {corner.x + size - size / 4, corner.y, corner.x + size, corner.y + size / 4},
                    kLampColor);
}

int32_t WidthOf(HPS ps, std::string_view text) {
    POINTL box[TXTBOX_COUNT] = {};
    GpiQueryTextBox(ps, int32_t(text.size()), text.data(), TXTBOX_COUNT, box);
    return box[TXTBOX_CONCAT].x;
}

int32_t LineHeight(HPS ps) {
    FONTMETRICS font;
    GpiQueryFontMetrics(ps, &font);
    return font.lMaxBaselineExt;
}

std::string Shortened(HPS ps, const std::string& text, int32_t width) {
    const std::string spelled = Spelled(text);
    if (Fitting(ps, spelled, width) == spelled.size()) return text;
    return spelled.substr(0, Fitting(ps, spelled, width - WidthOf(ps, "..."))) + "...";
}

std::pair<std::string, std::string> TwoLines(HPS ps, const std::string& text, int32_t width,
                                             const std::vector<std::string>& titles) {
    const std::string title = Spelled(text);
    const size_t most = Fitting(ps, title, width);
    if (most == title.size()) return {text, ""};
    const auto isOneOf = [](std::string_view set, char c) { return set.find(c) != set.npos; };
    const auto from = [&](size_t end) { return title.substr(end + isOneOf(" \n", title[end])); };
    // The first line ends between two words if the second line can hold the rest. Otherwise it can also end
    // inside a long name.
    size_t end = title.find_last_of(" \n", most);
    if (end == title.npos || end <= most / 3 || Fitting(ps, from(end), width) < from(end).size()) {
        end = most;
        while (end > most / 3 && !isOneOf(" .\n", title[end]) && !isOneOf("-_", title[end - 1])) end--;
        if (end == most / 3) end = most;
    }
    const std::string rest = OneLine(from(end));
    const size_t begin = title.size() - rest.size();
    return {title.substr(0, end), SecondLine(ps, rest, width, Compare(title, begin, titles))};
}

void DrawLine(HPS ps, const std::string& text, RECTL rect, int32_t color, uint32_t alignment) {
    const std::string shown = Shortened(ps, OneLine(text), rect.xRight - rect.xLeft);
    WinDrawText(ps, -1, shown.c_str(), &rect, color, color, alignment | DT_VCENTER);
}

void UseFontOf(HPS ps, HWND window) {
    const HPS other = WinGetPS(window);
    FONTMETRICS font = {};
    GpiQueryFontMetrics(other, &font);
    WinReleasePS(other);
    FATTRS attributes = {.fsSelection = font.fsSelection};
    std::ranges::copy(font.szFacename, attributes.szFacename);
    GpiCreateLogFont(ps, "Another", 1, &attributes);
    GpiSetCharSet(ps, 1);
    GpiSetCharBox(ps, font.lEmHeight, font.lEmHeight);
}

void SetFont(HWND window, const std::string& font) {
    char old[256] = "";
    WinQueryPresParam(window, PP_FONTNAMESIZE, old, sizeof old - 1);
    if (font != old)
        WinSetPresParam(window, PP_FONTNAMESIZE, font.c_str(), font.empty() ? 0 : int(font.size() + 1));
}

} // namespace platform::desktop

// Computes the positions of the characters in a text field, and draws them.
#include "platform/windows/controls/fields/text_view.h"

#include <algorithm>

namespace platform {

namespace {
constexpr int32_t kTab = 8; // width of a tab, in average characters
}

// The room for text within the window, without border and scroll bar. The result depends on
// whether the text needs the bar, so it can change whenever LayOut() sets a new vertical extent.
// In a window that is too small, the rectangle becomes empty instead of inverted.
RECTL TextView::TextArea() const {
    RECTL area = Rect();
    if (HasBorder()) WinInflateRect(&area, -kTextMargin + 2, many_ ? -kRowMargin : -2);
    if (bars_ && down_.Last() > 0) area.xRight -= WinQuerySysValue(SV_CXVSCROLL) - (HasBorder() ? 4 : 0);
    area.xRight = std::max(area.xRight, area.xLeft), area.yTop = std::max(area.yTop, area.yBottom);
    return area;
}

// The width of the first character of `rest`, which must not be empty. `x` is the distance from
// the start of the line and matters for tabs, which reach to the next multiple of their width: if
// a tab is 48 wide, it takes 46 at x = 2 and 48 at x = 48. Masked characters are equally wide, so
// that the dots do not depend on the text.
int32_t TextView::Step(const TextSize& size, std::string_view rest, int32_t x) const {
    if (masked_) return size.average + 3;
    if (rest[0] != '\t') return size.Character(rest);
    int32_t tab = kTab * size.average;
    return tab - x % tab;
}

// The distance from the start of the line to a position. Positions after the end of the line give
// the width of the whole line, without its line end.
int32_t TextView::WidthTo(const TextSize& size, const Line& line, size_t at) const {
    int32_t x = 0;
    std::string_view text = text_.Text();
    for (size_t i = line.start; i < std::min(at, line.end); i = text_.Next(i))
        x += Step(size, text.substr(i), x);
    return x;
}

int32_t TextView::Indent(const TextSize& size, const Line& line, int32_t room) const {
    if (align_ == Left) return 0;
    // One unit stays free for the cursor after the last character. With a room of 100 and a text
    // of 59, 40 are free: a centered line starts at 20, a right-aligned one at 40. A line that is
    // too wide starts at 0.
    int32_t free = std::max(0, room - WidthTo(size, line, line.end) - 1);
    return align_ == Center ? free / 2 : free;
}

// Finds the last line that starts at or before the position. A position where a line was wrapped
// therefore belongs to the following line. Needs at least one line, and the first must start at 0,
// or the subtraction would wrap around.
size_t TextView::LineOf(size_t at) const {
    auto after = std::upper_bound(lines_.begin(), lines_.end(), at,
                                  [](size_t position, const Line& line) { return position < line.start; });
    return size_t(after - lines_.begin()) - 1;
}

size_t TextView::PositionAt(POINTL at) const {
    TextSize size(window);
    RECTL area = TextArea();
    int32_t y = area.yTop - 1 - at.y + down_.Position();
    // Window coordinates grow upwards, so `y` is the distance down from the start of the text.
    // Points above the first or below the last line are taken as in that line.
    size_t number = many_ ? size_t(std::clamp(y / size.height - (y < 0), 0, int32_t(lines_.size()) - 1)) : 0;
    const Line& line = lines_[number];
    int32_t x = at.x - area.xLeft + across_.Position() - Indent(size, line, area.xRight - area.xLeft),
            passed = 0;
    std::string_view text = text_.Text();
    size_t position = line.start;
    while (position < line.end) {
        int32_t step = Step(size, text.substr(position), passed);
        // The middle of a character decides. If one is 10 wide and starts at 20, an x of 24 gives
        // the position before it and 25 the position after it.
        if (x < passed + step / 2) break;
        passed += step;
        position = text_.Next(position);
    }
    // The end of a wrapped line is the same position in the text as the start of the next line, and the
    // cursor would appear in the next line. To keep the cursor in this line, returns the position before the
    // last character.
    if (position == line.end && position == line.next && number + 1 < lines_.size() && position > line.start)
        position = text_.Previous(position);
    return position;
}

RECTL TextView::CursorBox() const {
    TextSize size(window);
    RECTL area = TextArea();
    size_t number = LineOf(text_.Cursor());
    const Line& line = lines_[number];
    int32_t x = area.xLeft - across_.Position() + Indent(size, line, area.xRight - area.xLeft) +
                WidthTo(size, line, text_.Cursor());
    int32_t top = area.yTop + down_.Position() - int32_t(number) * size.height;
    // The single line is centered vertically. Paint() takes the bottom of this box for the text as
    // well, so that both stay aligned.
    if (!many_) top = (area.yTop + area.yBottom + size.height) / 2;
    return {x, top - size.height, x + 1, top};
}

// Divides the text into lines. `end` is where the visible text of a line stops, and `next` is
// where the following line starts; they differ only if there is a line end. `space` is the
// position after the last space in the line, or 0.
void TextView::BreakLines(int32_t room) {
    TextSize size(window);
    lines_.clear();
    std::string_view text = text_.Text();
    size_t start = 0, space = 0;
    int32_t x = 0;
    size_t at = 0;
    while (at < text.size()) {
        if (text[at] == '\n' || text[at] == '\r') {
            size_t next = text_.Next(at);
            lines_.push_back({start, at, next});
            start = at = next, space = 0, x = 0;
            continue;
        }
        int32_t step = Step(size, text.substr(at), x);
        // A space may extend beyond the room, so that it does not start a line. A line takes at
        // least one character, however narrow the field is; otherwise this loop would not end.
        if (wrap_ && x + step > room && text[at] != ' ' && at > start) {
            // Breaks after the last space, or within a word that fills the line. If 8 characters
            // fit, "one two three" breaks at 8. The characters after the break are measured again,
            // because a tab depends on its distance from the start of the line.
            size_t end = space > start ? space : at;
            lines_.push_back({start, end, end});
            start = at = end, space = 0, x = 0;
            continue;
        }
        x += step;
        at = text_.Next(at);
        if (text[at - 1] == ' ') space = at;
    }
    // Adds the last line even if it is empty, so that there is at least one line and the cursor
    // has a place after a final line end.
    lines_.push_back({start, text.size(), text.size()});
}

// Must run after each change of the text, the font or the size, before anything uses lines_ or the
// scroll positions.
void TextView::LayOut() {
    TextSize size(window);
    if (!many_) {
        lines_.assign(1, {0, text_.Size(), text_.Size()});
        RECTL area = TextArea();
        across_.SetExtent(WidthTo(size, lines_[0], text_.Size()) + 2, area.xRight - area.xLeft, size.average);
        return;
    }
    // A scroll bar takes room, so the text may have to be wrapped again.
    RECTL whole = Rect();
    // The first attempt uses the width that results from the earlier state of the bar. If the bar
    // appears or disappears, the second uses the new width. There is no third, because a text that
    // needs the bar only when it is narrower would go back and forth.
    for (int attempt = 0; attempt < 2; attempt++) {
        RECTL area = TextArea();
        BreakLines(area.xRight - area.xLeft - 1);
        bool had = down_.Last() > 0;
        down_.SetExtent(int32_t(lines_.size()) * size.height, area.yTop - area.yBottom, size.height);
        if (!bars_ || had == (down_.Last() > 0)) break;
    }
    if (bars_) {
        int32_t edge = HasBorder() ? 2 : 0, bar = WinQuerySysValue(SV_CXVSCROLL);
        RECTL place = {whole.xRight - edge - bar, edge, whole.xRight - edge, whole.yTop - edge};
        down_.PlaceBar(down_.Last() > 0 ? place : RECTL{});
    }
    if (!wrap_) {
        int32_t widest = 0;
        for (const Line& line : lines_) widest = std::max(widest, WidthTo(size, line, line.end));
        RECTL area = TextArea();
        across_.SetExtent(widest + 2, area.xRight - area.xLeft, size.average);
    }
}

void TextView::DrawLine(Painter& on, const TextSize& size, const Line& line, int32_t x, int32_t bottom,
                        int32_t ink) {
    std::string_view text = text_.Text();
    bool focused = Focused();
    int32_t start = x;
    // Draws the line in parts. In each part, either all characters are selected or none. Each tab is a part
    // of its own.
    for (size_t at = line.start; at < line.end && x < on.rect.xRight;) {
        // A field with one line shows its selection only while it has the focus.
        bool selected = (focused || many_) && at >= text_.From() && at < text_.To();
        size_t stop = line.end;
        // Ends the part where the selection starts or ends. With a line from 0 to 10 and a
        // selection from 3 to 6, the parts are 0 to 3, 3 to 6 and 6 to 10.
        if (at < text_.To()) stop = std::min(stop, at < text_.From() ? text_.From() : text_.To());
        size_t end = at;
        int32_t width = 0;
        bool tab = text[at] == '\t' && !masked_;
        while (end < stop && (end == at || (!tab && (text[end] != '\t' || masked_)))) {
            width += Step(size, text.substr(end), x + width - start);
            end = text_.Next(end);
        }
        RECTL run = {x, bottom, x + width, bottom + size.height};
        if (selected) on.Fill(run, focused ? SYSCLR_HILITEBACKGROUND : SYSCLR_RESTINGSELECTION);
        int32_t color = selected && focused ? int32_t(SYSCLR_HILITEFOREGROUND) : ink;
        if (masked_)
            for (int32_t dot = x, unit = size.average + 3, middle = bottom + size.height / 2; dot < x + width;
                 dot += unit)
                on.Disc({dot + unit / 2 - 3, middle - 3, dot + unit / 2 + 3, middle + 3}, color, color);
        else if (!tab && run.xRight > on.rect.xLeft)
            WinDrawText(on.ps, int32_t(end - at), text.data() + at, &run, color, 0, DT_LEFT);
        x += width;
        at = end;
    }
    // A selected line end is shown as a narrow strip after the text.
    if (many_ && line.next > line.end && text_.From() <= line.end && text_.To() >= line.next)
        on.Fill({x, bottom, x + size.average / 2, bottom + size.height},
                focused ? SYSCLR_HILITEBACKGROUND : SYSCLR_RESTINGSELECTION);
}

void TextView::Paint() {
    Painter on(window);
    bool enabled = Enabled();
    int32_t ground = ColorOf(window, PP_BACKGROUNDCOLOR, false, background_);
    int32_t ink = ColorOf(window, PP_FOREGROUNDCOLOR, false, SYSCLR_WINDOWTEXT);
    if (!enabled) ink = SYSCLR_DISABLEDTEXT;
    if (HasBorder())
        DrawField(on, on.rect, Focused(), enabled,
                  ReadOnly() && enabled && ground == SYSCLR_WINDOW ? int32_t(SYSCLR_DIALOGBACKGROUND)
                                                                   : ground);
    else // no box, or another control draws it, such as a spin button
        on.Fill(on.rect, enabled ? ground : int32_t(SYSCLR_DIALOGBACKGROUND));

    RECTL area = TextArea(), clip = area;
    clip.xRight += 1;
    HRGN region = GpiCreateRegion(1, &clip), old = 0;
    GpiSetClipRegion(on.ps, region, &old);
    TextSize size(window);
    RECTL cursor = CursorBox();
    if (many_) {
        int32_t top = area.yTop + down_.Position();
        // Skips the lines above the part to be painted. With a line height of 16 and a text
        // scrolled by 40, the first line is number 2, which is partly visible.
        int32_t first = std::max(0, (top - std::min(area.yTop, on.stale.yTop)) / size.height);
        for (size_t i = size_t(first); i < lines_.size(); i++) {
            int32_t bottom = top - int32_t(i + 1) * size.height;
            if (bottom + size.height <= std::max(area.yBottom, on.stale.yBottom)) break;
            int32_t x = area.xLeft - across_.Position() + Indent(size, lines_[i], area.xRight - area.xLeft);
            DrawLine(on, size, lines_[i], x, bottom, ink);
        }
    } else {
        int32_t x = area.xLeft - across_.Position() + Indent(size, lines_[0], area.xRight - area.xLeft);
        DrawLine(on, size, lines_[0], x, cursor.yBottom, ink);
    }
    // The cursor comes last, so that neither text nor selection covers it.
    if (cursorShown_) on.Line(cursor, ink);
    // The region must no longer be in use for clipping when it is destroyed.
    GpiSetClipRegion(on.ps, 0, &old);
    GpiDestroyRegion(region);
}

} // namespace platform

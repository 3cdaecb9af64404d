/*
 * Shows and edits a text of one or many lines. Handle receives the messages; edits go through
 * Replace or Do, which change text_, lay it out again and then show the cursor, while Select
 * changes only the selection. LayOut fills lines_, which the painting, the cursor and the pointer
 * all rely on, so it must run after each change of text_ and before anything looks up a line.
 * Positions are byte offsets into text_. The scrollers across_ and down_ hold the view's offset,
 * and Moved brings the picture in line with them.
 */
#include "platform/windows/controls/text_view.h"

#include "platform/control/codepage.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/menu.h"
#include "platform/windows/controls/scroll_bar.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

// Must differ from the timer ids of the scrollers, 0x7F00 and 0x7F01, because WM_TIMER tells the
// timers apart by id.
constexpr uint32_t kBlink = 0x7E00;
constexpr uint32_t kBlinkTime = 530; // milliseconds
constexpr int32_t kTab = 8;          // average characters

struct Shortcut {
    uint16_t key; // VK_, or a lower case letter
    uint16_t modifiers;
    EditCommand command;
};
constexpr Shortcut kShortcuts[] = {
    {'z', KC_CTRL, EditCommand::Undo},
    {'y', KC_CTRL, EditCommand::Redo},
    {'z', KC_CTRL | KC_SHIFT, EditCommand::Redo},
    {'x', KC_CTRL, EditCommand::Cut},
    {'c', KC_CTRL, EditCommand::Copy},
    {'v', KC_CTRL, EditCommand::Paste},
    {'a', KC_CTRL, EditCommand::SelectAll},
    {VK_DELETE, KC_SHIFT, EditCommand::Cut},
    {VK_INSERT, KC_CTRL, EditCommand::Copy},
    {VK_INSERT, KC_SHIFT, EditCommand::Paste},
    {VK_BACKSPACE, KC_ALT, EditCommand::Undo},
};

// The modifiers must match exactly, so Ctrl+Shift+Z is Redo and not Undo. Table keys from 'a' up
// are compared as letters and the others as virtual keys, and a key press counts as only one of
// the two.
EditCommand CommandOf(uint16_t flags, MPARAM mp2) {
    uint16_t modifiers = flags & (KC_SHIFT | KC_CTRL | KC_ALT);
    char32_t letter = flags & KC_VIRTUALKEY ? 0 : LetterOf(mp2);
    // The shortcuts' letters, as LetterOf sees them.
    for (const Shortcut& shortcut : kShortcuts) {
        bool isLetter = shortcut.key >= 'a';
        bool same =
            isLetter ? letter && letter == LetterOf(shortcut.key) : !letter && HighWord(mp2) == shortcut.key;
        if (same && shortcut.modifiers == modifiers) return shortcut.command;
    }
    return EditCommand::None;
}

} // namespace

// --- Where things are ------------------------------------------------------------------

RECTL TextView::TextArea() const {
    // Room for the bar is taken off only while down_ has something to scroll, so the result
    // depends on the last SetExtent. LayOut has to allow for that.
    RECTL area = Rect();
    if (HasBorder()) WinInflateRect(&area, -kTextMargin + 2, many_ ? -kRowMargin : -2);
    if (bars_ && down_.Last() > 0) area.xRight -= WinQuerySysValue(SV_CXVSCROLL) - (HasBorder() ? 4 : 0);
    // A window smaller than its margins gives an empty area, not one of negative size.
    area.xRight = std::max(area.xRight, area.xLeft), area.yTop = std::max(area.yTop, area.yBottom);
    return area;
}

// The distance x from the start of the line matters for tabs: with an average of 6, they stop
// every 48 units, so a tab at 50 is 46 wide. Masked characters all have the same width, which
// tells nothing about them. The text in rest must not be empty.
int32_t TextView::Step(const TextSize& size, std::string_view rest, int32_t x) const {
    if (masked_) return size.average + 3;
    if (rest[0] != '\t') return size.Character(rest);
    int32_t tab = kTab * size.average;
    return tab - x % tab;
}

// Adds up the steps from the start of the line, since the width of a tab depends on what precedes
// it. A position after the line's end counts as the end.
int32_t TextView::WidthTo(const TextSize& size, const Line& line, size_t at) const {
    int32_t x = 0;
    std::string_view text = text_.Text();
    for (size_t i = line.start; i < std::min(at, line.end); i = text_.Next(i))
        x += Step(size, text.substr(i), x);
    return x;
}

// One unit stays free for the cursor after the text. With a room of 100 and a text of 39, 60 are
// free: centred text starts at 30, right-aligned text at 60. Text that is too wide starts at 0.
int32_t TextView::Indent(const TextSize& size, const Line& line, int32_t room) const {
    if (align_ == Left) return 0;
    int32_t free = std::max(0, room - WidthTo(size, line, line.end) - 1);
    return align_ == Center ? free / 2 : free;
}

// Finds the last line that starts at or before the position. This needs at least one line, and the
// first must start at 0. The position where a wrapped line ends belongs to the next line, which
// starts there.
size_t TextView::LineOf(size_t at) const {
    auto after = std::upper_bound(lines_.begin(), lines_.end(), at,
                                  [](size_t position, const Line& line) { return position < line.start; });
    return size_t(after - lines_.begin()) - 1;
}

size_t TextView::PositionAt(POINTL at) const {
    TextSize size(window);
    RECTL area = TextArea();
    // Window coordinates grow upward but lines are counted downward, so this is the distance from
    // the top of the whole text.
    int32_t y = area.yTop - 1 - at.y + down_.Position();
    size_t number = many_ ? size_t(std::clamp(y / size.height - (y < 0), 0, int32_t(lines_.size()) - 1)) : 0;
    const Line& line = lines_[number];
    int32_t x = at.x - area.xLeft + across_.Position() - Indent(size, line, area.xRight - area.xLeft),
            passed = 0;
    std::string_view text = text_.Text();
    size_t position = line.start;
    while (position < line.end) {
        int32_t step = Step(size, text.substr(position), passed);
        // The left half of a character gives the position before it, the right half the one after
        // it. With a step of 8, the right half begins at 4.
        if (x < passed + step / 2) break;
        passed += step;
        position = text_.Next(position);
    }
    // At the end of a wrapped line the cursor would show on the next one.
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
    // A single line is centred: with an area from 2 to 22 and a height of 16, the box goes from 4
    // to 20. Paint draws the text at the same bottom.
    if (!many_) top = (area.yTop + area.yBottom + size.height) / 2;
    return {x, top - size.height, x + 1, top};
}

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
        // Spaces may run past the edge, so a wrapped line does not start with one. The check of at
        // > start puts at least one character on each line; without it, a room narrower than a
        // character would cause an endless loop.
        if (wrap_ && x + step > room && text[at] != ' ' && at > start) {
            // Breaks after the last space, or within the word if the line has none. What follows
            // the space is measured again from 0.
            size_t end = space > start ? space : at;
            lines_.push_back({start, end, end});
            start = at = end, space = 0, x = 0;
            continue;
        }
        x += step;
        at = text_.Next(at);
        if (text[at - 1] == ' ') space = at;
    }
    // Added even if it is empty, so an empty text has one line, and a text that ends in a line
    // break has an empty last line.
    lines_.push_back({start, text.size(), text.size()});
}

void TextView::LayOut() {
    TextSize size(window);
    if (!many_) {
        lines_.assign(1, {0, text_.Size(), text_.Size()});
        RECTL area = TextArea();
        // The 2 extra units leave room to show the cursor after the last character.
        across_.SetExtent(WidthTo(size, lines_[0], text_.Size()) + 2, area.xRight - area.xLeft, size.average);
        return;
    }
    // A bar takes room, which may make more lines.
    RECTL whole = Rect();
    // TextArea still goes by the former state of the bar. If the new number of lines makes the bar
    // appear or vanish, the lines are broken once more for the new width. Two rounds are the
    // limit, because the room that the bar takes can itself decide whether a bar is needed.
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

// --- Moving and changing ---------------------------------------------------------------

void TextView::Moved(int32_t dx, int32_t dy) {
    // The scrollers have already moved; this only updates the window. A vertical move shifts the
    // pixels and repaints the strip that comes free. A positive dy is a move toward the end of the
    // text, so the picture goes up.
    if (!dx && !dy) return;
    RECTL area = TextArea();
    if (dx)
        Redraw();
    else
        WinScrollWindow(window, 0, dy, &area, 0, SW_INVALIDATERGN);
    if (dy) Scrolled();
}

void TextView::ScrollTo(int32_t x, int32_t y) { Moved(across_.GoTo(x), down_.GoTo(y)); }

void TextView::ShowCursor() {
    RECTL box = CursorBox(), area = TextArea();
    // CursorBox is relative to the window, so the scroll position is added back to get a place in
    // the contents.
    int32_t x = box.xLeft - area.xLeft + across_.Position();
    int32_t line = int32_t(LineOf(text_.Cursor())) * LineHeight();
    // Some of what lies beside the cursor is seen, too.
    int32_t beside = std::min(24, (area.xRight - area.xLeft) / 4);
    bool left = x<across_.Position(), right = x + 2> across_.Position() + area.xRight - area.xLeft;
    // Scrolling sideways goes up to 24 units further than the cursor needs, or a quarter of the
    // area if that is less: 10 units in an area of 40.
    int32_t dx = left ? across_.GoTo(x - beside) : right ? across_.Show(x, x + 2 + beside) : 0;
    Moved(dx, many_ ? down_.Show(line, line + LineHeight()) : 0);
}

void TextView::Select(size_t anchor, size_t cursor, bool show) {
    size_t before = text_.Cursor(), old = text_.Anchor();
    text_.Select(anchor, cursor);
    column_ = -1;
    if (before != text_.Cursor() || old != text_.Anchor()) {
        // Only the lines between the old and the new ends look different.
        RECTL area = TextArea();
        if (many_) {
            size_t first = LineOf(std::min({before, old, text_.From()}));
            size_t last = LineOf(std::max({before, old, text_.To()}));
            int32_t top = area.yTop + down_.Position();
            area.yTop = std::min(area.yTop, top - int32_t(first) * LineHeight());
            area.yBottom = std::max(area.yBottom, top - int32_t(last + 1) * LineHeight());
        }
        // Covers the extra unit at the right edge that Paint leaves to the cursor.
        WinInflateRect(&area, 1, 0);
        WinInvalidateRect(window, &area, false);
    }
    Blink(true);
    if (show) ShowCursor();
}

void TextView::SetText(std::string_view text) {
    // An equal text keeps the selection and the scroll position, and TextChanged is not called.
    if (text == text_.Text()) return;
    text_.Set(text);
    LayOut();
    ScrollTo(0, 0);
    Redraw();
    TextChanged();
}

// Puts a text in place of the selection. If Insert refuses it, only the alarm sounds. The layout
// must come before ShowCursor, which looks up the cursor in lines_.
void TextView::Replace(std::string_view with, bool typed) {
    if (with.empty() && !text_.Selected()) return;
    if (!text_.Insert(with, typed)) {
        WinAlarm(WA_WARNING);
        return;
    }
    column_ = -1;
    LayOut();
    Redraw();
    ShowCursor();
    Blink(true);
    TextChanged();
}

// Returns whether the command had an effect. In a read-only view, all commands except Copy and
// SelectAll are refused at the start.
bool TextView::Do(EditCommand command) {
    bool writes = command != EditCommand::Copy && command != EditCommand::SelectAll;
    if (writes && ReadOnly()) return false;
    switch (command) {
    case EditCommand::None: return false;
    case EditCommand::Undo:
    case EditCommand::Redo:
        if (!(command == EditCommand::Undo ? text_.Undo() : text_.Redo())) return false;
        LayOut();
        Redraw();
        ShowCursor();
        TextChanged();
        return true;
    case EditCommand::Cut:
    case EditCommand::Copy:
        // A password is not to be read anywhere.
        if (!text_.Selected() || masked_ || !PutClipboardText(text_.Selection())) return false;
        // The text is deleted only after the clipboard has taken it.
        if (command == EditCommand::Cut) Replace("");
        return true;
    case EditCommand::Paste: {
        std::string text = ClipboardText();
        // A single line cannot hold line breaks. Those at the end are dropped, and each remaining
        // "\n" becomes a space, so "a\r\nb\r\n" is pasted as "a b".
        if (!many_) {
            text.erase(std::find_if(text.rbegin(), text.rend(), [](char c) { return c != '\r' && c != '\n'; })
                           .base(),
                       text.end());
            std::erase(text, '\r');
            std::replace(text.begin(), text.end(), '\n', ' ');
        }
        if (text.empty()) return false;
        Replace(text);
        return true;
    }
    case EditCommand::Delete:
        if (!text_.Selected()) return false;
        Replace("");
        return true;
    case EditCommand::SelectAll: Select(0, text_.Size(), false); return true;
    }
    return false;
}

void TextView::MoveLines(int32_t lines, bool select) {
    TextSize size(window);
    size_t from = LineOf(text_.Cursor());
    // A column_ of 0 or more is the distance kept from earlier vertical moves, so passing through
    // a short line does not lose the place in the longer ones.
    int32_t column = column_ >= 0 ? column_ : WidthTo(size, lines_[from], text_.Cursor());
    int64_t to = int64_t(from) + lines;
    // Above the first line the cursor goes to the start of the text, and below the last line to
    // its end.
    if (to < 0 || to >= int64_t(lines_.size())) {
        Move(to < 0 ? 0 : text_.Size(), select);
        return;
    }
    RECTL area = TextArea();
    const Line& line = lines_[size_t(to)];
    // Aims at the top row of the target line, from which PositionAt gets the number of that line
    // again.
    POINTL at = {area.xLeft - across_.Position() + Indent(size, line, area.xRight - area.xLeft) + column,
                 area.yTop + down_.Position() - int32_t(to) * size.height - 1};
    Move(PositionAt(at), select);
    // Select sets column_ to -1, so the column is stored after the move.
    column_ = column;
}

// Returns false for keys that are left to Default. A shortcut counts as handled even if its
// command had no effect.
bool TextView::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & KC_KEYUP) return false;
    if (EditCommand command = CommandOf(flags, mp2); command != EditCommand::None) return Do(command), true;
    bool select = flags & KC_SHIFT, ctrl = flags & KC_CTRL;
    // Comes after the shortcuts, because Alt+Backspace is one of them.
    if (flags & KC_ALT) return false;
    if (flags & KC_VIRTUALKEY && key == VK_F10 && select) {
        RECTL cursor = CursorBox();
        POINTL at = {cursor.xLeft, cursor.yBottom};
        WinMapWindowPoints(window, HWND_DESKTOP, &at, 1);
        return ContextMenu(at), true;
    }
    if (flags & KC_VIRTUALKEY && key != VK_SPACE) {
        size_t cursor = text_.Cursor();
        size_t line = LineOf(cursor);
        // One line of the former page stays in view: 10 visible lines give a page of 9.
        int32_t page = std::max(1, (TextArea().yTop - TextArea().yBottom) / LineHeight() - 1);
        switch (key) {
        case VK_LEFT:
        case VK_RIGHT: {
            bool left = key == VK_LEFT;
            // With a selection and neither Shift nor Ctrl, the arrow goes to the edge of the
            // selection on its side instead of one character on.
            if (text_.Selected() && !select && !ctrl)
                Move(left ? text_.From() : text_.To(), false);
            else if (ctrl)
                Move(left ? text_.PreviousWord(cursor) : text_.NextWord(cursor), select);
            else
                Move(left ? text_.Previous(cursor) : text_.Next(cursor), select);
            return true;
        }
        case VK_HOME: Move(ctrl ? 0 : lines_[line].start, select); return true;
        case VK_END: {
            size_t end = lines_[line].end;
            // The end of a wrapped line already belongs to the next line (see LineOf), so the
            // cursor stops one character earlier.
            if (end == lines_[line].next && line + 1 < lines_.size() && end > lines_[line].start)
                end = text_.Previous(end);
            Move(ctrl ? text_.Size() : end, select);
            return true;
        }
        case VK_BACKSPACE:
        case VK_DELETE:
            if (ReadOnly()) return true;
            if (!text_.Selected()) {
                size_t to = key == VK_BACKSPACE ? ctrl ? text_.PreviousWord(cursor) : text_.Previous(cursor)
                            : ctrl ? text_.NextWord(cursor)
                                                : text_.Next(cursor);
                // Selects what is to be deleted, so that Replace removes it like any other
                // selection. If this selects nothing, Replace returns at once.
                text_.Select(to, cursor);
            }
            Replace("");
            return true;
        }
        // In a single line, the vertical keys and Enter are left to Default.
        if (!many_) return false;
        switch (key) {
        case VK_UP: MoveLines(-1, select); return true;
        case VK_DOWN: MoveLines(1, select); return true;
        case VK_PAGEUP: MoveLines(-page, select); return true;
        case VK_PAGEDOWN: MoveLines(page, select); return true;
        case VK_NEWLINE:
        case VK_ENTER:
            if (ReadOnly() || ctrl) return false;
            Replace("\r\n", true);
            return true;
        }
        return false;
    }
    uint16_t character = LowWord(mp2);
    if (!(flags & KC_CHAR) || character < ' ') return false;
    if (ReadOnly()) return false;
    std::string text(1, char(character));
    // A character of two bytes has its first byte in the low half: 0xA182 becomes 0x82 and then
    // 0xA1.
    if (character > 0xFF) text += char(character >> 8);
    Replace(text, true);
    return true;
}

// --- Pointer ---------------------------------------------------------------------------

void TextView::Press(POINTL at, bool twice, bool extend) {
    uint32_t now = WinGetCurrentTime();
    // A press soon after a double click is a triple click, such as one at 1300 after a double
    // click at 1000 if the limit is 500. The unsigned difference stays right when the clock wraps
    // around. A press that is not a double click clears twiceAt_, so the one after a triple click
    // counts as a single one.
    bool thrice = !twice && twiceAt_ && now - twiceAt_ < uint32_t(WinQuerySysValue(SV_DBLCLKTIME));
    twiceAt_ = twice ? now : 0;
    if (!Focused()) WinSetFocus(window);
    size_t position = PositionAt(at);
    // In a masked text, selecting by words would give away where the words end.
    byWord_ = twice && !masked_;
    if (thrice) {
        const Line& line = lines_[LineOf(position)];
        // The selection includes the line break. No drag follows a triple click, because
        // selecting_ is not set.
        many_ ? Select(line.start, line.next, false) : Select(0, text_.Size(), false);
        return;
    }
    if (byWord_) {
        text_.SelectWord(position);
        wordFrom_ = text_.From(), wordTo_ = text_.To();
        // SelectWord changes text_ directly, without the repainting that Select does.
        Redraw();
    } else {
        Select(extend ? text_.Anchor() : position, position);
    }
    selecting_ = true;
    // Keeps the pointer's messages coming while it is outside the window, until the button is
    // released.
    WinSetCapture(window);
}

void TextView::Drag(POINTL at) {
    size_t position = PositionAt(at);
    if (!byWord_) {
        if (position != text_.Cursor()) Select(text_.Anchor(), position);
        return;
    }
    // A copy finds the word under the pointer without touching the selection in text_. The word
    // that was double-clicked stays selected in both directions: if it goes from 4 to 7, a drag to
    // a word from 0 to 3 sets the anchor to 7 and the cursor to 0.
    TextModel word;
    word.Set(text_.Text());
    word.SelectWord(position);
    if (position < wordFrom_)
        Select(wordTo_, word.From());
    else
        Select(wordFrom_, std::max(wordTo_, word.To()));
}

void TextView::ContextMenu(POINTL at) {
    if (!Focused()) WinSetFocus(window);
    bool writes = !ReadOnly(), selected = text_.Selected();
    struct {
        EditCommand command;
        const char* text;
        bool enabled;
    } const items[] = {
        {EditCommand::Undo, "~Undo\tCtrl+Z", writes && text_.CanUndo()},
        {EditCommand::None, nullptr, false},
        {EditCommand::Cut, "Cu~t\tCtrl+X", writes && selected && !masked_},
        {EditCommand::Copy, "~Copy\tCtrl+C", selected && !masked_},
        {EditCommand::Paste, "~Paste\tCtrl+V", writes && HasClipboardText()},
        {EditCommand::Delete, "~Delete\tDel", writes && selected},
        {EditCommand::None, nullptr, false},
        {EditCommand::SelectAll, "Select ~all\tCtrl+A", text_.Size() > 0},
    };
    if (menu_) WinDestroyWindow(menu_);
    // The menu is not a child of this window, so WM_DESTROY destroys the last one. The items' ids
    // are EditCommand values, which come back with WM_COMMAND and go to Do.
    menu_ = WinCreateWindow(HWND_OBJECT, WC_MENU, "", 0, 0, 0, 0, 0, window, HWND_TOP, 0);
    for (const auto& item : items)
        AddMenuItem(menu_, uint32_t(item.command), item.text ? item.text : "",
                    item.text ? MIS_TEXT : MIS_SEPARATOR, item.enabled ? 0 : MIA_DISABLED);
    WinPopupMenu(HWND_DESKTOP, window, menu_, at.x, at.y, 0, PU_HCONSTRAIN | PU_VCONSTRAIN | PU_KEYBOARD);
}

// --- Painting --------------------------------------------------------------------------

void TextView::Blink(bool anew) {
    bool focused = Focused();
    // With anew, the cursor is shown at once, so it stays visible while the user types or moves
    // it. Otherwise its state flips. Without the focus it is hidden.
    cursorShown_ = focused && (anew || !cursorShown_);
    if (focused)
        WinStartTimer(window, kBlink, kBlinkTime);
    else
        WinStopTimer(window, kBlink);
    RECTL box = CursorBox();
    WinInvalidateRect(window, &box, false);
}

void TextView::DrawLine(Painter& on, const TextSize& size, const Line& line, int32_t x, int32_t bottom,
                        int32_t ink) {
    std::string_view text = text_.Text();
    bool focused = Focused();
    int32_t start = x;
    // Runs of characters that look alike; a tab is a run of its own.
    for (size_t at = line.start; at < line.end && x < on.rect.xRight;) {
        // A field of one line that rests shows its text only.
        bool selected = (focused || many_) && at >= text_.From() && at < text_.To();
        size_t stop = line.end;
        // Ends the run where the selection starts or ends, so that the whole run has the same
        // colours.
        if (at < text_.To()) stop = std::min(stop, at < text_.From() ? text_.From() : text_.To());
        size_t end = at;
        int32_t width = 0;
        bool tab = text[at] == '\t' && !masked_;
        // The check of end == at takes at least one character, so the outer loop gets on even at a
        // tab.
        while (end < stop && (end == at || (!tab && (text[end] != '\t' || masked_)))) {
            // Step gets the distance from the start of the line, so tabs are as wide here as in
            // WidthTo.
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
        // Runs to the left of the window are not drawn, but their width still counts.
        x += width;
        at = end;
    }
    // A selected line end shows as a little more.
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
    else
        on.Fill(on.rect, ground);

    // Nothing outside the text's area.
    RECTL area = TextArea(), clip = area;
    // Leaves room for a cursor that stands at the right edge.
    clip.xRight += 1;
    HRGN region = GpiCreateRegion(1, &clip), old = 0;
    GpiSetClipRegion(on.ps, region, &old);
    TextSize size(window);
    RECTL cursor = CursorBox();
    if (many_) {
        int32_t top = area.yTop + down_.Position();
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
    if (cursorShown_) on.Fill(cursor, ink);
    // The region must no longer be selected when it is destroyed.
    GpiSetClipRegion(on.ps, 0, &old);
    GpiDestroyRegion(region);
}

MRESULT TextView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: Redraw(); return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SIZE:
        // The font decides the widths and the window the room, so either change can move the line
        // breaks.
        LayOut();
        if (message == WM_SIZE) Moved(across_.GoTo(across_.Position()), 0);
        Redraw();
        return 0;
    case WM_SETFOCUS:
        // The border and the colour of the selection depend on the focus.
        Redraw();
        Blink(true);
        FocusChanged(mp2 != 0);
        return 0;
    case WM_SETWINDOWPARAMS: SetText(AddressOf<const char>(mp1)); return 1;
    case WM_QUERYWINDOWPARAMS: return CopyText(text_.Text(), AddressOf<char>(mp1), int(mp2));
    case WM_CHAR:
        if (Key(mp1, mp2)) return 1;
        break;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        Press(PointOf(mp1), message == WM_BUTTON1DBLCLK, HighWord(mp2) & KC_SHIFT);
        return 1;
    case WM_MOUSEMOVE:
        WinSetPointer(WinQuerySysPointer(SPTR_TEXT));
        if (selecting_) Drag(PointOf(mp1));
        return 1;
    case WM_BUTTON1UP:
        // Releases the capture only if Press took it, which it does not do for a triple click.
        if (std::exchange(selecting_, false)) WinSetCapture(0);
        return 1;
    case WM_CONTEXTMENU: {
        POINTL at;
        WinQueryPointerPos(&at);
        ContextMenu(at);
        return 1;
    }
    case WM_COMMAND: return Do(EditCommand(LowWord(mp1)));
    case WM_VSCROLL:
        if (many_ && down_.Last() > 0) {
            // The slider of an outside bar counts lines: 12 with a height of 16 means the position
            // 192. Command would ask the scroller's own bar instead.
            uint16_t command = HighWord(mp2);
            // An outside bar tells the first line.
            if (mp1 != FID_VERTSCROLL && (command == SB_SLIDERTRACK || command == SB_SLIDERPOSITION))
                Moved(0, down_.GoTo(int32_t(LowWord(mp2)) * LineHeight()));
            else
                Moved(0, down_.Command(command));
            return 1;
        }
        break;
    case WM_TIMER:
        if (mp1 == kBlink) return Blink(false), 0;
        // Only down_ scrolls smoothly here. The moves of across_ use GoTo and Show, which arrive
        // at once and need no timer.
        if (mp1 == MPARAM(down_.Timer())) return Moved(0, down_.Tick()), 0;
        break;
    case WM_DESTROY:
        if (menu_) WinDestroyWindow(menu_);
        break;
    }
    return Default(message, mp1, mp2);
}

} // namespace platform

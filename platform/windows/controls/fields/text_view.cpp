/*
 * Turns messages into edits of a text model and keeps the view in step with it. Handle() passes
 * keys to Key(), the pointer to Press() and Drag(), and menu choices to Command(); these end in
 * Select(), which changes the selection, or in Replace() and Do(), which can change the text.
 * After a change of the text, LayOut() must run before the cursor is shown or the view scrolled,
 * because both use the lines it computes. Timers drive the blinking cursor and the scrolling
 * during a drag. Messages that are not handled go to Default().
 */
#include "platform/windows/controls/fields/text_view.h"

#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/scroll_bar.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

// WM_TIMER tells the timers of the window apart by these numbers, so they must differ from each
// other and from the timer of the scroll bar.
constexpr uint32_t kBlink = 0x7E00, kDragTimer = 0x7E01;
constexpr uint32_t kBlinkTime = 530, kDragTime = 60; // milliseconds

struct Shortcut {
    uint16_t key; // VK_, or a lower case letter
    uint16_t modifiers;
    EditCommand command;
};
// The modifiers must match exactly, so the order of the rows does not matter: Ctrl+Shift+Z finds
// the row for redo, not the one for undo.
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

EditCommand CommandOf(uint16_t flags, MPARAM mp2) {
    uint16_t modifiers = flags & (KC_SHIFT | KC_CTRL | KC_ALT);
    char32_t letter = flags & KC_VIRTUALKEY ? 0 : LetterOf(mp2);
    // Letters are compared without regard to case, because LetterOf converts them to capitals.
    for (const Shortcut& shortcut : kShortcuts) {
        // Letters and virtual keys share one field. This works as long as the virtual keys in the
        // table have numbers below that of 'a'.
        bool isLetter = shortcut.key >= 'a';
        bool same =
            isLetter ? letter && letter == LetterOf(shortcut.key) : !letter && HighWord(mp2) == shortcut.key;
        if (same && shortcut.modifiers == modifiers) return shortcut.command;
    }
    return EditCommand::None;
}

} // namespace

// --- Moving and changing ---------------------------------------------------------------

void TextView::Moved(int32_t dx, int32_t dy) {
    // Takes the distances by which the view has moved. A vertical move shifts the picture and
    // paints only the uncovered strip. Any horizontal move repaints the field, which covers a
    // vertical move at the same time.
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
    // The position within the text, not within the window, because the scroll positions are
    // counted from the start of the text.
    int32_t x = box.xLeft - area.xLeft + across_.Position();
    int32_t line = int32_t(LineOf(text_.Cursor())) * LineHeight();
    // If the cursor is to the left or right of the visible part, scrolls by up to `beside` units (logical
    // pixels) more than necessary, so that the characters beside the cursor are visible, too.
    int32_t beside = std::min(24, (area.xRight - area.xLeft) / 4);
    // The cursor needs 2 units. With a width of 160 and an unscrolled text, a cursor at 300 is to
    // the right, and the range from 300 to 326 is brought into view. If the view starts at 120 and
    // the cursor is at 100, it goes to 76.
    bool left = x<across_.Position(), right = x + 2> across_.Position() + area.xRight - area.xLeft;
    int32_t dx = left ? across_.GoTo(x - beside) : right ? across_.Show(x, x + 2 + beside) : 0;
    Moved(dx, many_ ? down_.Show(line, line + LineHeight()) : 0);
}

void TextView::Select(size_t anchor, size_t cursor, bool show) {
    size_t before = text_.Cursor(), old = text_.Anchor();
    text_.Select(anchor, cursor);
    // Forgets the column that MoveLines() keeps for moves up and down.
    column_ = -1;
    if (before != text_.Cursor() || old != text_.Anchor()) {
        // Only the lines between the ends of the old and the new selection must be painted again.
        RECTL area = TextArea();
        if (many_) {
            size_t first = LineOf(std::min({before, old, text_.From()}));
            size_t last = LineOf(std::max({before, old, text_.To()}));
            int32_t top = area.yTop + down_.Position();
            area.yTop = std::min(area.yTop, top - int32_t(first) * LineHeight());
            area.yBottom = std::max(area.yBottom, top - int32_t(last + 1) * LineHeight());
        }
        // One unit more on each side includes a cursor at the edge of the text area.
        WinInflateRect(&area, 1, 0);
        WinInvalidateRect(window, &area, false);
    }
    Blink(true);
    if (show) ShowCursor();
}

void TextView::SetText(std::string_view text) {
    // Setting the same text again keeps the cursor and the undo history, and reports no change.
    if (text == text_.Text()) return;
    text_.Set(text);
    LayOut();
    ScrollTo(0, 0);
    Redraw();
    TextChanged();
}

void TextView::Replace(std::string_view with, bool typed) {
    if (with.empty() && !text_.Selected()) return;
    // Nothing of the text fits. The model has not changed, so the selection is still there.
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

// Returns whether the command had an effect. A read-only field still allows copying and selecting.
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
        // A password is not copied, because other programs could read it on the clipboard.
        if (!text_.Selected() || masked_ || !PutClipboardText(text_.Selection())) return false;
        // Deletes only after the clipboard has taken the text, so that a failed cut loses nothing.
        if (command == EditCommand::Cut) Replace("");
        return true;
    case EditCommand::Paste: {
        std::string text = ClipboardText();
        // A field with one line cannot hold line ends. Those at the end are dropped and the others
        // become spaces: "a\r\nb\r\n" is pasted as "a b".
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
    // Does not scroll to the cursor, so that the view stays where the user is reading.
    case EditCommand::SelectAll: Select(0, text_.Size(), false); return true;
    }
    return false;
}

// Runs a command of the user. To paste, sends a message to this window, so that a program that has subclassed
// the window can check the text.
bool TextView::Command(EditCommand command) {
    return command == EditCommand::Paste ? WinSendMsg(window, PasteMessage(), 0, 0) : Do(command);
}

void TextView::MoveLines(int32_t lines, bool select) {
    TextSize size(window);
    size_t from = LineOf(text_.Cursor());
    // Keeps the column from the first of several moves, so that the cursor returns to it after
    // passing a shorter line.
    int32_t column = column_ >= 0 ? column_ : WidthTo(size, lines_[from], text_.Cursor());
    int64_t to = int64_t(from) + lines;
    if (to < 0 || to >= int64_t(lines_.size())) {
        Move(to < 0 ? 0 : text_.Size(), select);
        return;
    }
    RECTL area = TextArea();
    const Line& line = lines_[size_t(to)];
    // The point lies just below the upper edge of the target line, where PositionAt() finds
    // exactly that line.
    POINTL at = {area.xLeft - across_.Position() + Indent(size, line, area.xRight - area.xLeft) + column,
                 area.yTop + down_.Position() - int32_t(to) * size.height - 1};
    Move(PositionAt(at), select);
    // Must follow the move, because Select() resets the column.
    column_ = column;
}

// Returns whether the field has used the key. Other keys go to Default().
bool TextView::Key(MPARAM mp1, MPARAM mp2) {
    uint16_t flags = LowWord(mp1), key = HighWord(mp2);
    if (flags & KC_KEYUP) return false;
    // Shortcuts come first. Otherwise Shift+Delete would only delete, and Alt+Backspace would be
    // lost at the check for Alt below.
    if (EditCommand command = CommandOf(flags, mp2); command != EditCommand::None)
        return Command(command), true;
    bool select = flags & KC_SHIFT, ctrl = flags & KC_CTRL;
    if (flags & KC_ALT) return false;
    if (flags & KC_VIRTUALKEY && key == VK_F10 && select) {
        RECTL cursor = CursorBox();
        POINTL at = {cursor.xLeft, cursor.yBottom};
        WinMapWindowPoints(window, HWND_DESKTOP, &at, 1);
        return ContextMenu(at), true;
    }
    // The space bar is a virtual key too, but it types a character, so it is handled at the end.
    if (flags & KC_VIRTUALKEY && key != VK_SPACE) {
        size_t cursor = text_.Cursor();
        size_t line = LineOf(cursor);
        // A page is one line less than fits, so that a line of the old page stays visible. With a
        // height of 80 and lines of 16, it is 4 lines.
        int32_t page = std::max(1, (TextArea().yTop - TextArea().yBottom) / LineHeight() - 1);
        switch (key) {
        case VK_LEFT:
        case VK_RIGHT: {
            bool left = key == VK_LEFT;
            // Without Shift or Ctrl, an arrow key first reduces a selection to the end it points
            // to.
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
            // The end of a wrapped line is also the start of the next one, where the cursor would
            // appear. As in PositionAt(), the cursor stops one character earlier.
            size_t end = lines_[line].end;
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
                // Selects in the model only, without painting, because Replace() lays out and
                // repaints anyway. At the start or end of the text nothing gets selected, and
                // Replace() returns at once. Undo brings the deleted characters back selected,
                // since this selection is recorded with the change.
                text_.Select(to, cursor);
            }
            Replace("");
            return true;
        }
        // A field with one line leaves keys such as Up, Down and Enter to the default handling.
        if (!many_) return false;
        switch (key) {
        case VK_UP: MoveLines(-1, select); return true;
        case VK_DOWN: MoveLines(1, select); return true;
        case VK_PAGEUP: MoveLines(-page, select); return true;
        case VK_PAGEDOWN: MoveLines(page, select); return true;
        case VK_NEWLINE:
        case VK_ENTER:
            if (ReadOnly() || ctrl) return false;
            // Counts as typed. The line end starts a new change, and the letters typed after it
            // join that change.
            Replace("\r\n", true);
            return true;
        }
        return false;
    }
    uint16_t character = LowWord(mp2);
    if (!(flags & KC_CHAR) || character < ' ') return false;
    if (ReadOnly()) return false;
    std::string text(1, char(character));
    // A character of two bytes arrives with its first byte in the low half: 0xFA93 stands for the
    // bytes 93 FA.
    if (character > 0xFF) text += char(character >> 8);
    Replace(text, true);
    return true;
}

// --- Pointer ---------------------------------------------------------------------------

void TextView::Press(POINTL at, bool twice, bool extend) {
    uint32_t now = WinGetCurrentTime();
    // A third press counts only if it comes soon enough after a double click. It sets twiceAt_
    // back to 0, so a fourth press starts anew.
    bool thrice = !twice && twiceAt_ && now - twiceAt_ < uint32_t(WinQuerySysValue(SV_DBLCLKTIME));
    twiceAt_ = twice ? now : 0;
    if (!Focused()) WinSetFocus(window);
    size_t position = PositionAt(at);
    // In a password, a double click acts like a single one, because selecting a word would show
    // where words end.
    byWord_ = twice && !masked_;
    if (thrice) {
        const Line& line = lines_[LineOf(position)];
        // Includes the line end in a field with several lines. Returns before the pointer is
        // captured, so no drag follows.
        many_ ? Select(line.start, line.next, false) : Select(0, text_.Size(), false);
        return;
    }
    if (byWord_) {
        text_.SelectWord(position);
        // Drag() keeps this first word selected, whichever way the pointer goes.
        wordFrom_ = text_.From(), wordTo_ = text_.To();
        Redraw();
    } else {
        Select(extend ? text_.Anchor() : position, position);
    }
    selecting_ = true;
    WinSetCapture(window);
    // The timer runs from the start of the drag. Its ticks have an effect only once the pointer
    // has left the field.
    WinStartTimer(window, kDragTimer, kDragTime);
}

// Extends the selection to the pointer. While the pointer is outside the field, each tick of a timer
// (`isTick`) scrolls the text.
void TextView::Drag(POINTL at, bool isTick) {
    const RECTL area = TextArea();
    // Pointer moves are limited to the visible text, so they do not scroll. A tick may reach one
    // line height beyond it, and showing the cursor there scrolls. The speed thus depends on the
    // timer and not on how often the pointer moves.
    const int32_t beyond = isTick ? LineHeight() : 0;
    at.x = std::max(area.xLeft - beyond, std::min(at.x, area.xRight + beyond));
    at.y = std::max(area.yBottom - beyond, std::min(at.y, area.yTop - 1 + beyond));
    size_t position = PositionAt(at);
    if (!byWord_) {
        if (position != text_.Cursor() || isTick) Select(text_.Anchor(), position, isTick);
        return;
    }
    // A second model finds the word at the pointer, so that the selection in text_ stays as it is
    // until Select() compares old and new.
    TextModel word;
    word.Set(text_.Text());
    word.SelectWord(position);
    // Before the first word, the anchor moves to its end. In "alpha beta gamma" with "beta"
    // clicked twice, a drag into "alpha" selects from 10 back to 0, and one into "gamma" from 6 to
    // 16.
    if (position < wordFrom_)
        Select(wordTo_, word.From(), isTick);
    else
        Select(wordFrom_, std::max(wordTo_, word.To()), isTick);
}

void TextView::ContextMenu(POINTL at) {
    if (!Focused()) WinSetFocus(window);
    bool writes = !ReadOnly(), selected = text_.Selected();
    struct {
        EditCommand command;
        SystemTextId text;
        bool enabled;
    } const items[] = {
        {EditCommand::Undo, kTextUndo, writes && text_.CanUndo()},
        {},
        {EditCommand::Cut, kTextCut, writes && selected && !masked_},
        {EditCommand::Copy, kTextCopy, selected && !masked_},
        {EditCommand::Paste, kTextPaste, writes && HasClipboardText()},
        {EditCommand::Delete, kTextDelete, writes && selected},
        {},
        {EditCommand::SelectAll, kTextSelectAll, text_.Size() > 0},
    };
    // The menu must outlive this function, because the user chooses from it later. It is therefore
    // destroyed when the next one is made or when the window is destroyed.
    if (menu_) WinDestroyWindow(menu_);
    menu_ = WinCreateWindow(HWND_OBJECT, WC_MENU, "", 0, 0, 0, 0, 0, window, HWND_TOP, 0);
    // The number of each item is its command, which WM_COMMAND turns back into an EditCommand.
    // Entries without a text become separators.
    for (const auto& [command, text, enabled] : items)
        AddMenuItem(menu_, uint32_t(command), text ? SystemText(text).c_str() : "",
                    text ? MIS_TEXT : MIS_SEPARATOR, enabled ? 0 : MIA_DISABLED);
    WinPopupMenu(HWND_DESKTOP, window, menu_, at.x, at.y, 0, PU_HCONSTRAIN | PU_VCONSTRAIN | PU_KEYBOARD);
}

void TextView::Blink(bool anew) {
    bool focused = Focused();
    // With `anew`, the cursor is shown at once and the interval starts again, so it stays visible
    // while the user types or moves. Otherwise it changes between shown and hidden. Without the
    // focus it is hidden and the timer stops.
    cursorShown_ = focused && (anew || !cursorShown_);
    if (focused)
        WinStartTimer(window, kBlink, kBlinkTime);
    else
        WinStopTimer(window, kBlink);
    RECTL box = CursorBox();
    WinInvalidateRect(window, &box, false);
}

MRESULT TextView::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_PAINT: return Paint(), 0;
    case WM_ENABLE: Redraw(); return 0;
    case WM_PRESPARAMCHANGED:
    case WM_SIZE:
        LayOut();
        // LayOut() has just set new extents, so going to the present position again lets it adapt
        // to the new width.
        if (message == WM_SIZE) Moved(across_.GoTo(across_.Position()), 0);
        Redraw();
        return 0;
    case WM_SETFOCUS:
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
        if (selecting_) Drag(PointOf(mp1), false);
        return 1;
    case WM_BUTTON1UP:
        // Releases the pointer only if a press has started a selection. After a third press, which
        // selects at once, there is nothing to release.
        if (std::exchange(selecting_, false)) {
            WinStopTimer(window, kDragTimer);
            WinSetCapture(0);
        }
        return 1;
    case WM_CONTEXTMENU: {
        POINTL at;
        WinQueryPointerPos(&at);
        ContextMenu(at);
        return 1;
    }
    case WM_COMMAND: return Command(EditCommand(LowWord(mp1)));
    case WM_VSCROLL:
        if (many_ && down_.Last() > 0) {
            uint16_t command = HighWord(mp2);
            // A scroll bar that is not a part of the field sends the number of the first visible line.
            if (mp1 != FID_VERTSCROLL && (command == SB_SLIDERTRACK || command == SB_SLIDERPOSITION))
                Moved(0, down_.GoTo(int32_t(LowWord(mp2)) * LineHeight()));
            else
                Moved(0, down_.Command(command));
            return 1;
        }
        break;
    case WM_TIMER:
        if (mp1 == kBlink) return Blink(false), 0;
        if (mp1 == kDragTimer) {
            // Another window may have taken the capture, and then no WM_BUTTON1UP arrives here.
            // Without this check the text would go on scrolling.
            if (WinQueryCapture() != window) return WinStopTimer(window, kDragTimer), 0;
            POINTL at;
            WinQueryPointerPos(&at);
            WinMapWindowPoints(HWND_DESKTOP, window, &at, 1);
            // A tick of the timer extends the selection only while the pointer is outside the field. Inside
            // the field, a click may have scrolled the text, and a tick would then select the characters that
            // are now under the pointer.
            const RECTL rect = Rect();
            if (!WinPtInRect(&rect, &at)) Drag(at, true);
            return 0;
        }
        if (mp1 == MPARAM(down_.Timer())) return Moved(0, down_.Tick()), 0;
        break;
    case WM_DESTROY:
        // The parent of the menu is HWND_OBJECT and not this window, so it is destroyed
        // explicitly. The message still goes on to Default().
        if (menu_) WinDestroyWindow(menu_);
        break;
    }
    return Default(message, mp1, mp2);
}

} // namespace platform

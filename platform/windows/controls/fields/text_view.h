// The base class of text fields with one and with several lines. Shows and edits the text.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/fields/text_model.h"
#include "platform/windows/controls/scroller.h"

#include <vector>

namespace platform {

enum class EditCommand : uint16_t { None, Undo = 1, Redo, Cut, Copy, Paste, Delete, SelectAll };

class TextView : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

protected:
    struct Line {
        // `end` is before the line break, and `next` is the start of the next line.
        size_t start, end, next;
    };
    enum Align { Left, Center, Right };

    virtual bool ReadOnly() const = 0;
    virtual bool HasBorder() const = 0;
    virtual void TextChanged() = 0;
    virtual void FocusChanged(bool got) = 0;
    virtual uint32_t PasteMessage() const = 0;
    virtual void Scrolled() {}

    bool Do(EditCommand command);
    void SetText(std::string_view text);
    void Replace(std::string_view with, bool typed = false); // replaces the selection
    void Select(size_t anchor, size_t cursor, bool show = true);
    void ShowCursor();
    void LayOut(); // call this after the text, the size or the font has changed
    size_t LineOf(size_t at) const;
    void ScrollTo(int32_t x, int32_t y);
    RECTL TextArea() const;
    int32_t LineHeight() const { return TextSize(window).height; }

    TextModel text_;
    std::vector<Line> lines_ = {{0, 0, 0}};
    bool many_ = false, wrap_ = false, masked_ = false, bars_ = false;
    Align align_ = Left;
    int32_t background_ = SYSCLR_WINDOW;
    Scroller down_{window, true}, across_{window, false};

private:
    int32_t Step(const TextSize& size, std::string_view rest, int32_t x) const;
    int32_t WidthTo(const TextSize& size, const Line& line, size_t at) const;
    int32_t Indent(const TextSize& size, const Line& line, int32_t room) const;
    size_t PositionAt(POINTL at) const;
    RECTL CursorBox() const;
    void BreakLines(int32_t room);

    bool Command(EditCommand command); // a command of the user
    bool Key(MPARAM mp1, MPARAM mp2);
    void Move(size_t to, bool select) { Select(select ? text_.Anchor() : to, to); }
    void MoveLines(int32_t lines, bool select);
    void Press(POINTL at, bool twice, bool extend);
    void Drag(POINTL at, bool isTick);
    void ContextMenu(POINTL at); // a position on the screen
    void Blink(bool anew);

    void Paint();
    void DrawLine(Painter& on, const TextSize& size, const Line& line, int32_t x, int32_t bottom,
                  int32_t ink);
    void Moved(int32_t dx, int32_t dy);

    bool cursorShown_ = false, selecting_ = false, byWord_ = false;
    size_t wordFrom_ = 0, wordTo_ = 0;
    // The horizontal position to which the cursor moves in another line when the user presses Up or Down, in
    // units (logical pixels). -1 stands for the cursor's current position.
    int32_t column_ = -1;
    uint32_t twiceAt_ = 0; // time of the last double click
    HWND menu_ = 0;
};

} // namespace platform

// Push buttons: drawing them, and following the mouse.
#include "viewer/view/button.h"

#include "support/atom.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view_internal.h"

#include <algorithm>
#include <cstring>
#include <optional>

using namespace viewer;

namespace {

// Implements the push button class, plus functions that draw or track a button that is only a
// rectangle of a view. Both kinds share DrawFrame and DrawContent, which take a Content value and
// need no Button record. Store keeps a new value and tells SetValue whether to draw or lay out
// again. During a click, DoClick runs FollowMouse, which polls the mouse and draws at once through
// ShowPressed. The button's procedures may destroy the view meanwhile, so both look up the Button
// record again.
constexpr int32_t kGap = 4;    // between icon and text
constexpr int32_t kMargin = 8; // what the frame adds to width and height

enum class Look { Raised, Pressed, Flat };

// What DrawContent needs to know. The strings are borrowed, so a Content must not outlive the
// Button or the arguments it was made from.
struct Content {
    UIIcon icon;
    const char* text;
    const char* fontName;
    int32_t fontSize, fontStyle;
    bool enabled;
};

struct Size {
    int32_t width = 0, height = 0;
};

// Draws the frame and the background of a button, and returns the rectangle that is left inside.
UIRect32 DrawFrame(UICanvas* canvas, const UIRect32& outer, Look look) {
    UICanvasSetMode(canvas, kCanvasPaint);
    FrameRect(canvas, outer, kColorFrame);
    const UIRect32 inner = Inset(outer, 1);
    switch (look) {
    case Look::Raised:
        // The order of the calls makes the bevel. The highlight covers the shadow at the left and
        // top, then the face covers the highlight's right and bottom sides.
        FrameRect(canvas, inner, kColorShadow);
        FrameRect(canvas, Inset(inner, 0, 0, 1, 1), kColorHighlight);
        FillRect(canvas, Inset(inner, 1), kColorFace);
        return Inset(inner, 1, 1, 2, 2);
    case Look::Pressed:
        FrameRect(canvas, inner, kColorShadow);
        FillRect(canvas, Inset(inner, 1, 1, 0, 0), kColorTrack);
        // This room lies further right and down than that of a raised button, so the content moves
        // when the button is pressed. For an outer rectangle from 0 to 20 and content 10 wide,
        // DrawContent starts at 4 when raised and at 6 when pressed.
        return Inset(inner, 2, 2, 0, 0);
    default: FillRect(canvas, inner, kColorFace); return Inset(inner, 2);
    }
}

// Returns the size of the button's text. The text's font remains set in the canvas.
Size TextSize(UICanvas* canvas, const Content& content) {
    Size size;
    if (!content.text) return size;
    UICanvasSetFont(canvas, content.fontName, content.fontSize, content.fontStyle);
    UICanvasGetTextExtent(canvas, content.text, int32_t(strlen(content.text)), &size.width, &size.height);
    return size;
}

Size IconSize(UICanvas* canvas, const Content& content) {
    Size size;
    if (content.icon) UICanvasGetIconSize(canvas, content.icon, &size.width, &size.height);
    return size;
}

int32_t Gap(const Content& content) { return content.icon && content.text ? kGap : 0; }

// Centers icon, gap and text as one block. In a room from 0 to 60, an icon 16 wide and a text 24
// wide make a block of 44, so the icon starts at 8 and the text at 28.
void DrawContent(UICanvas* canvas, const UIRect32& room, const Content& content) {
    // TextSize must run before the text is drawn, because it sets the font that UICanvasDrawText
    // uses.
    const Size icon = IconSize(canvas, content), text = TextSize(canvas, content);
    const int32_t left = room.left + (Width(room) - (icon.width + Gap(content) + text.width)) / 2;
    auto top = [&](Size size) { return room.top + (Height(room) - size.height) / 2; };
    UICanvasSetColor(canvas, UISysGetColor(kColorText));
    if (content.text) {
        UICanvasDrawText(canvas, content.text, int32_t(strlen(content.text)),
                         left + icon.width + Gap(content), top(text) - 1);
    }
    if (content.icon) UICanvasDrawIcon(canvas, content.icon, left, top(icon), content.enabled);
}

// Whether the mouse is inside `rect`, including its right and bottom edges.
bool MouseIsOver(UIView* view, const UIRect32& rect) {
    int32_t x, y;
    UIViewGetMousePosition(view, &x, &y);
    return rect.left <= x && x <= rect.right && rect.top <= y && y <= rect.bottom;
}

// --- The class --------------------------------------------------------------------

struct Button {
    UIButtonProc click = nullptr, repeat = nullptr;
    UIButtonDrawProc draw = nullptr;
    RTWord clickData = 0, repeatData = 0, drawData = 0;
    bool enabled = true, pressed = false, autoSize = false, fontFollowsHeight = true;
    Size initialSize;
    int32_t hInset = 0, vInset = 0;
    UIIcon icon = 0;
    std::optional<std::string> text;
    std::string fontName;
    int32_t fontSize = 0, fontStyle = 0;

    bool IsLabel() const { return !click && !repeat; }
    Content GetContent() const {
        return {icon, text ? text->c_str() : nullptr, fontName.c_str(), fontSize, fontStyle, enabled};
    }
};

RTWord Create(UIView* view, RTWord) {
    auto button = std::make_unique<Button>();
    UIViewGetSize(view, &button->initialSize.width, &button->initialSize.height);
    const char* fontName;
    UISysGetFont(atom::ButtonFace, kAnyEncoding, &fontName, &button->fontSize, &button->fontStyle);
    button->fontName = fontName;
    return ToWord(button.release());
}

enum class Needs { Nothing, Redraw, Layout };

template <class T> bool Change(T& field, T value) { return std::exchange(field, value) != value; }

std::optional<std::string> OptionalText(RTWord text) {
    return text ? std::optional<std::string>(FromWord<const char*>(text)) : std::nullopt;
}

Needs Store(Button& button, int32_t tag, RTWord value) {
    const bool flag = RTBool(value) != 0;
    switch (tag) {
    // A click or repeat procedure decides whether the button is a label, so setting one can change
    // its look.
    case kButtonClickProc: button.click = FromWord<UIButtonProc>(value); return Needs::Layout;
    case kButtonClickData: button.clickData = value; return Needs::Nothing;
    case kButtonEnabled: return Change(button.enabled, flag) ? Needs::Redraw : Needs::Nothing;
    case kButtonDrawProc: button.draw = FromWord<UIButtonDrawProc>(value); return Needs::Nothing;
    case kButtonDrawData: button.drawData = value; return Needs::Nothing;
    case kButtonRepeatProc: button.repeat = FromWord<UIButtonProc>(value); return Needs::Layout;
    case kButtonRepeatData: button.repeatData = value; return Needs::Nothing;
    case kButtonText: return Change(button.text, OptionalText(value)) ? Needs::Layout : Needs::Nothing;
    case kButtonFontName: button.fontName = OptionalText(value).value_or(""); return Needs::Layout;
    case kButtonFontSize: button.fontSize = int32_t(value); return Needs::Layout;
    case kButtonFontStyle: button.fontStyle = int32_t(value); return Needs::Layout;
    case kButtonHInset: button.hInset = int32_t(value); return Needs::Layout;
    case kButtonVInset: button.vInset = int32_t(value); return Needs::Layout;
    case kButtonIcon: button.icon = value; return Needs::Layout;
    case kButtonAutoSize: button.autoSize = flag; return Needs::Nothing;
    case kButtonPressed: return Change(button.pressed, flag) ? Needs::Redraw : Needs::Nothing;
    case kButtonFontFollowsHeight: button.fontFollowsHeight = flag; return Needs::Nothing;
    default: return Needs::Nothing;
    }
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    Button& button = *ClassData<Button>(view);
    const Needs needs = Store(button, tag, value);
    // The desired size of an automatically sized button depends on its content, so the parent has
    // to arrange it anew. Otherwise, a layout of the button itself is enough.
    if (needs == Needs::Layout) UIViewResize(button.autoSize ? UIViewGetParent(view) : view);
    if (needs != Needs::Nothing) UIViewInvalidateAll(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    return tag == kButtonClickData ? ClassData<Button>(view)->clickData : 0;
}

void Draw(UIView* view) {
    const Button* button = ClassData<Button>(view);
    ViewCanvas canvas(view);
    if (!button || !canvas) return;
    const Look look = button->IsLabel() ? Look::Flat : button->pressed ? Look::Pressed : Look::Raised;
    UIRect32 room = DrawFrame(canvas, ClientRect(view), look);
    UIRect32Inset(&room, button->hInset, button->vInset);
    DrawContent(canvas, room, button->GetContent());
    if (button->draw) button->draw(view, button->drawData, canvas, &room);
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    Draw(view);
    return true;
}

// Draws the button as pressed or released. Does nothing if one of the button's procedures has destroyed the
// view.
void ShowPressed(UIView* view, bool pressed) {
    Button* button = ClassData<Button>(view);
    if (button && Change(button->pressed, pressed)) Draw(view);
}

// Follows the mouse until its button is released. Returns whether it was released over the push button.
bool FollowMouse(UIView* view) {
    // The body runs at least once, so even a very short click shows the button pressed and calls
    // the repeat procedure if the mouse is over it.
    do {
        const bool inside = MouseIsOver(view, ClientRect(view));
        ShowPressed(view, inside);
        // The drawing procedure may have destroyed the view in ShowPressed, so the record is
        // looked up again.
        const Button* button = ClassData<Button>(view);
        if (inside && button && button->repeat) button->repeat(view, button->repeatData);
    } while (!view->destroyed && UISysMouseIsStillDown());
    return !view->destroyed && MouseIsOver(view, ClientRect(view));
}

RTBool DoClick(UIView* view, int32_t, int32_t, int32_t, int32_t) {
    const Button* button = ClassData<Button>(view);
    if (!button->enabled || button->IsLabel()) return true;
    // kButtonPressed may have been set before the click, so the earlier look is restored
    // afterwards, not simply cleared.
    const bool wasPressed = button->pressed;
    bool inside = false;
    // An error from a procedure is held back until the earlier look has been restored, and is then
    // raised again.
    const RTErrorCode error = RTTry([&] { inside = FollowMouse(view); });
    ShowPressed(view, wasPressed);
    if (error) Raise(error);
    // `destroyed` has to be tested before `button` is used, because the record goes away with the
    // view.
    if (inside && !view->destroyed && button->click) button->click(view, button->clickData);
    return true;
}

void DoSize(UIView* view, int32_t, int32_t height) {
    constexpr int32_t kAroundText = 6, kSmallestFont = 10;
    Button* button = ClassData<Button>(view);
    if (!button || !button->fontFollowsHeight) return;
    // A height of 24 gives font size 18, and a height of 12 gives 10 rather than 6. While
    // fontFollowsHeight is set, this replaces a size from kButtonFontSize.
    if (Change(button->fontSize, std::max(height - kAroundText, kSmallestFont))) UIViewInvalidateAll(view);
}

Size FittingSize(UIView* view, const Button& button) {
    ViewCanvas canvas(view);
    if (!canvas) return {};
    const Content content = button.GetContent();
    const Size icon = IconSize(canvas, content), text = TextSize(canvas, content);
    // A length of 0 stays 0, so a button without content gets no margin. An icon 16 wide and a
    // text 30 wide make 50 with the gap; with hInset 2, the width is 50 + 4 + 8 = 62.
    auto framed = [](int32_t length, int32_t inset) { return length ? length + 2 * inset + kMargin : 0; };
    return {framed(icon.width + Gap(content) + text.width, button.hInset),
            framed(std::max(icon.height, text.height), button.vInset)};
}

void GetDesiredSize(UIView* view, int32_t* width, int32_t* height) {
    const Button& button = *ClassData<Button>(view);
    const Size size = button.autoSize ? FittingSize(view, button) : button.initialSize;
    *width = size.width;
    *height = size.height;
}

} // namespace

const UIViewHandler viewer::buttonClass = {
    .name = "UIButton",
    .CreateHandlerData = Create,
    .DestroyHandlerData = DeleteClassData<Button>,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = DoClick,
    .DoSize = DoSize,
    .GetDesiredSize = GetDesiredSize,
};

void UIButtonDrawInView(UIView* view, const UIRect32* rect, RTBool pressed, UIIcon icon, const char* text,
                        const char* fontName, int32_t fontSize, int32_t fontStyle, RTBool enabled) {
    ViewCanvas canvas(view);
    if (!canvas) return;
    const UIRect32 room = DrawFrame(canvas, *rect, pressed ? Look::Pressed : Look::Raised);
    DrawContent(canvas, room, {icon, text, fontName, fontSize, fontStyle, enabled != 0});
}

bool viewer::FollowPress(UIView* view, const UIRect32& area,
                         const std::function<void(bool isInside)>& crossed) {
    // The press is assumed to have begun inside, so `crossed` is first called when the mouse
    // leaves.
    bool inside = true;
    while (UISysMouseIsStillDown() && !view->destroyed) {
        int32_t x, y;
        UIViewGetMousePosition(view, &x, &y);
        if (Change(inside, PointInUIRect32(x, y, &area) != 0)) crossed(inside);
    }
    return inside && !view->destroyed;
}

RTBool UIButtonTrackPress(UIView* view, const UIRect32* rect, RTBool* state, UIIcon icon, const char* text,
                          const char* fontName, int32_t fontSize, int32_t fontStyle) {
    Hold hold(view);
    const UIRect32 bounds = *rect;
    // Converted to bool, so that any nonzero state counts as true in the comparisons with
    // `inside`.
    const bool before = *state;
    auto show = [&](bool pressed) {
        UIButtonDrawInView(view, &bounds, pressed, icon, text, fontName, fontSize, fontStyle, true);
    };
    bool inside = true, down = true;
    show(!before);
    while (down) {
        // `down` is read before the position, so the body that sees the release still checks the
        // mouse once more, and that position decides the result.
        down = UISysMouseIsStillDown();
        // `before != inside` is the inverse of the old state over the button, and the old state
        // elsewhere. If `before` is true, the button looks released while the mouse is over it.
        if (Change(inside, MouseIsOver(view, bounds))) show(before != inside);
    }
    *state = before != inside;
    return inside;
}

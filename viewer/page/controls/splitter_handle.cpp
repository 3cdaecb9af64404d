// The view class "UISplitterDrag": a handle in the status row that drags the document's splitter, even when
// the side pane is closed.
#include "support/atom.h"
#include "support/error.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/internals.h"
#include "viewer/panes/splitter.h"
#include "viewer/view/appearance.h"
#include "viewer/view/canvas.h"

using namespace viewer;

namespace {

constexpr int32_t kCursorSideways = 33;

// Each handle view has one of these, made by Create and freed by DestroyHandlerData. `doc` may be
// null and is replaced when the page view gets another document.
struct SplitterHandle {
    UIIcon icon;
    UIDoc* doc;
};

SplitterHandle& HandleOf(UIView* view) { return *ClassData<SplitterHandle>(view); }

Offset IconSize(UIView* view) {
    // This size remains if there is no canvas to measure the icon with.
    Offset size = {16, 16};
    if (ViewCanvas canvas{view}) UICanvasGetIconSize(canvas, HandleOf(view).icon, &size.x, &size.y);
    return size;
}

RTWord Create(UIView*, RTWord doc) {
    return ToWord(
        new SplitterHandle{UISysGetStandardIcon(UISysUseLargeIcons() ? kIconSplitter : kIconSplitterSmall),
                           FromWord<UIDoc*>(doc)});
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    // AttachControls sends the new document with this tag. Other tags are ignored.
    if (tag == kPageViewDocValue) HandleOf(view).doc = FromWord<UIDoc*>(value);
}

RTBool Draw(UIView* view, const UIRect32*, int32_t) {
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    // The three rectangles are painted over one another, so their order matters. In a view of 24
    // by 24, `lit` covers 0 to 23 and `face` 1 to 23. The face hides the right and bottom edges of
    // the highlight, which leaves a light edge at the left and top and a dark one at the right and
    // bottom.
    const UIRect32 all = ClientRect(view), lit = Inset(all, 0, 0, 1, 1), face = Inset(lit, 1, 1, 0, 0);
    FrameRect(canvas, all, kColorFrame);
    FrameRect(canvas, lit, kColorHighlight);
    FillRect(canvas, face, kColorFace);
    const Offset size = IconSize(view);
    UICanvasSetColor(canvas, UISysGetColor(kColorText));
    UICanvasDrawIcon(canvas, HandleOf(view).icon, face.left + (Width(face) - size.x) / 2,
                     face.top + (Height(face) - size.y) / 2, true);
    return true;
}

RTBool Click(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    UIDoc* doc = HandleOf(view).doc;
    UIView* splitter = doc ? UIDocGetSplitterView(doc) : nullptr;
    if (!splitter) return true;

    // An appearance server may move the splitter for the duration of the drag.
    UIRect32 located = ClientRect(view), before;
    if (ViewCanvas canvas{view}) UIAppearServItemLoc(atom::SplitterBar, canvas, &located);
    // `located` starts as the handle's own rectangle, so any difference means that the server has
    // chosen another place.
    const bool isMoved = located != ClientRect(view);
    UIViewGetParentRect(splitter, &before);
    if (isMoved) UIViewSetParentRect(splitter, &located);
    // Puts the splitter back on every way out, including an error during the drag. Errors are
    // ignored because this runs while the scope is being left.
    const AtExit restore([&] {
        if (isMoved) RTIgnoreErrors([&] { UIViewSetParentRect(splitter, &before); });
    });

    // The two views have different origins, so the point is converted by way of the screen. This
    // must follow the move above, or the point would refer to the splitter's old place.
    UIViewPointToScreen(view, &x, &y);
    UIViewScreenToPoint(splitter, &x, &y);
    UISplitterViewTrackDrag(splitter, x, y);
    return true;
}

RTBool AdjustCursor(UIView*, int32_t, int32_t) {
    UISysSetCursorID(kCursorSideways, true);
    return true;
}

// Returns the size of the splitter's handle. If the panes are one above the other, the size is 0, which hides
// the handle.
void GetDesiredSize(UIView* view, int32_t* width, int32_t* height) {
    constexpr int32_t kPadding = 8;
    UIDoc* doc = HandleOf(view).doc;
    // Without a document the handle keeps its normal size, such as 24 by 24 for an icon of 16 by
    // 16.
    const bool isStacked = doc && UIDocGetSplitterOrientation(doc) == 1;
    const Offset size = IconSize(view);
    *width = isStacked ? 0 : size.x + kPadding;
    *height = isStacked ? 0 : size.y + kPadding;
}

} // namespace

const UIViewHandler viewer::splitterHandleClass = {
    .name = "UISplitterDrag",
    .CreateHandlerData = Create,
    .DestroyHandlerData = DeleteClassData<SplitterHandle>,
    .SetValue = SetValue,
    .DoDraw = Draw,
    .DoClick = Click,
    .DoAdjustCursor = AdjustCursor,
    .GetDesiredSize = GetDesiredSize,
};

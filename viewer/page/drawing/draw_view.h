// Drawing a page view. columns.cpp draws continuous layouts, sheet.cpp draws a page with everything around
// and over it, and presentation.cpp has the transitions and actions of a new page.
// Internal to viewer.
#pragma once

#include "viewer/page/drawing/page_drawing.h"
#include "viewer/view/canvas.h"

#include <memory>

// The DoDraw procedure of the view class "UIPageView".
RTBool UIPageViewDraw(UIView* view, const UIRect32* update, int32_t pass);

namespace viewer {

struct DestroyCanvas {
    void operator()(UICanvas* canvas) const { UICanvasDestroy(canvas); }
};
using OffscreenCanvas = std::unique_ptr<UICanvas, DestroyCanvas>;

// --- One page, the current one. Rectangles are in view space. --------------------------------

// Draws the background around the page, and the page as a white sheet.
void DrawBlankSheet(UIPageView* pageView, const UIRect32& update);
// Draws the contents of the page, and the background around it. When the contents are complete, also draws
// what belongs over them, such as annotations and the selection.
DrawOutcome DrawSheet(UIPageView* pageView, const UIRect32& update, int32_t pass, TimeSlice& slice);
// These functions draw the page onto an off-screen canvas in a single call. DrawContentsOffscreen leaves out
// annotations, the selection, and whatever else belongs over the contents.
DrawOutcome DrawSheetOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update);
DrawOutcome DrawContentsOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update);

const PDColorSpec* SurroundColor(UIPageView* pageView);
void FillAround(UIView* view, const UIRect32& outer, const UIRect32& inner, const PDColorSpec* color);

// Whether the procedures of UIPageViewRegisterForDrawing are also called for a page that is not completely
// drawn.
inline bool drawsOverUnfinishedPages = false;

// --- Continuous layouts ---------------------------------------------------------------------------

DrawOutcome DrawColumns(UIPageView* pageView, const UIRect32& update, int32_t pass, TimeSlice& slice);

// --- Coming to a page, in the single-page layout -----------------------------------------------------

// RunPageCloseAction runs the close action of the page that was shown last, if the view has left it or
// `closing` is true. RunPageOpenAction runs the open action of the current page once the page is drawn,
// unless that action has run already. An action may even close the document.
void RunPageCloseAction(UIPageView* pageView, bool closing = false);
void RunPageOpenAction(UIPageView* pageView);

// Shows the current page with a transition if one is due. Returns false if the caller must still draw the
// page, for example because no transition is due.
bool ShowWithTransition(UIPageView* pageView, const UIRect32& update, bool isFirstDrawing);

} // namespace viewer

// How a page view is drawn: draw_view.cpp decides, columns.cpp goes through the pages of a continuous
// layout, sheet.cpp draws one page with what lies around and over it, and presentation.cpp has the
// transitions and actions that come with a new page.
// Internal to viewer.
#pragma once

#include "viewer/page/drawing/page_drawing.h"
#include "viewer/view/canvas.h"

#include <memory>

// The drawing procedure of the class.
RTBool UIPageViewDraw(UIView* view, const UIRect32* update, int32_t pass);

namespace viewer {

struct DestroyCanvas {
    void operator()(UICanvas* canvas) const { UICanvasDestroy(canvas); }
};
using OffscreenCanvas = std::unique_ptr<UICanvas, DestroyCanvas>;

// --- One page, the current one. Rectangles are in view space. --------------------------------

// What is around the page, and the page in white.
void DrawBlankSheet(UIPageView* pageView, const UIRect32& update);
// The surroundings of the page, its contents, and, once they are complete, everything that is drawn over
// them.
DrawOutcome DrawSheet(UIPageView* pageView, const UIRect32& update, int32_t pass, TimeSlice& slice);
// The same at once, onto a canvas out of sight; or only the contents.
DrawOutcome DrawSheetOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update);
DrawOutcome DrawContentsOffscreen(UIPageView* pageView, UICanvas* canvas, const UIRect32& update);

const PDColorSpec* SurroundColor(UIPageView* pageView);
void FillAround(UIView* view, const UIRect32& outer, const UIRect32& inner, const PDColorSpec* color);

// While it is set, the drawing procedures are also called for a page that is not finished.
inline bool drawsOverUnfinishedPages = false;

// --- Continuous layouts ---------------------------------------------------------------------------

DrawOutcome DrawColumns(UIPageView* pageView, const UIRect32& update, int32_t pass, TimeSlice& slice);

// --- Coming to a page, in the single-page layout -----------------------------------------------------

// Each runs its action if that is due. It may do anything, also close the document.
void RunPageCloseAction(UIPageView* pageView, bool closing = false);
void RunPageOpenAction(UIPageView* pageView);

// Brings the page in with its transition, if one is due. Returns whether the page is shown now.
bool ShowWithTransition(UIPageView* pageView, const UIRect32& update, bool isFirstDrawing);

} // namespace viewer

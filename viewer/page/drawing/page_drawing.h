// Draws a part of a page onto a view, at once or in slices.
//
// If the page is in the page cache, it is copied from there. Otherwise its contents are drawn directly on the
// view, through a port that keeps the graphics state between slices. A page of a file that is still arriving
// is first drawn without its images, and is completed later (refinement.h).
// Internal to viewer.
#pragma once

#include "viewer/page/drawing/time_slice.h"

#include "support/error.h"

namespace viewer {

struct PagePlacement {
    PDPage* page;
    UIRect32 pageRect;        // the whole page, in view space
    UIRect32 area;            // the part of `pageRect` that is to be drawn
    FixedMatrix pageToDevice; // to pixels from the top left corner of `pageRect`
    Fixed zoom;
    bool isCacheable; // `zoom` is the scale in both directions
};

struct DrawOutcome {
    enum Status { Unfinished, Finished, Canceled } status = Finished;
    RTErrorCode error = 0; // the error that ended the drawing
    uint32_t ticks = 0;    // the time from the beginning of the drawing to its end
};

// Draws the next slice of a page. Continues the view's last drawing if `pass` is kDrawContinue and the page
// is still at the same position. Otherwise starts from the beginning. Raises no errors.
DrawOutcome DrawPage(UIView* view, const PagePlacement& placement, int32_t pass, TimeSlice& slice);

// Draws all of `placement.area` onto an off-screen canvas in a single call. This does not disturb an
// unfinished drawing of a view: DrawPage can still continue that drawing afterwards.
DrawOutcome DrawPageOffscreen(UICanvas* canvas, const PagePlacement& placement);

// Converts an area from device space to page space. Adds a few pixels on each side, because rounding can move
// objects into the area.
FixedRect AreaOnPage(const PagePlacement& placement, const UIRect& deviceArea);
UIRect DeviceArea(const PagePlacement& placement);

} // namespace viewer

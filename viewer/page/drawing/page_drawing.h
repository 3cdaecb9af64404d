// Drawing a part of a page onto a view, at once or in slices. Page views and embedded views share it.
//
// The page comes from the page cache if it is there. Otherwise its contents are run on the view's own
// pixels, through a port that keeps the graphics state from one slice to the next. A page of a file that
// is still arriving is first drawn from what is there, and then refined (refinement.h).
// Internal to viewer.
#pragma once

#include "viewer/page/drawing/time_slice.h"

#include "support/error.h"

namespace viewer {

struct PagePlacement {
    PDPage* page;
    UIRect32 pageRect;        // where all of it lies, in view space
    UIRect32 area;            // the part of that which is to be drawn
    FixedMatrix pageToDevice; // to pixels from the corner of pageRect
    Fixed zoom;
    bool isCacheable; // it has that zoom in both directions
};

struct DrawOutcome {
    enum Status { Unfinished, Finished, Canceled } status = Finished;
    RTErrorCode error = 0; // that has ended it
    uint32_t ticks = 0;    // from its beginning to its end
};

// Continues the view's drawing if the pass is kDrawContinue and the page still lies where it did; otherwise
// it starts over. What is drawn is limited by the clip of the view's canvas. Raises nothing.
DrawOutcome DrawPage(UIView* view, const PagePlacement& placement, int32_t pass, TimeSlice& slice);

// All of it now, onto a canvas of the view that is out of sight. The view's own drawing is not disturbed.
DrawOutcome DrawPageOffscreen(UICanvas* canvas, const PagePlacement& placement);

// The area in page space, with room for what reaches into it only by being rounded to pixels.
FixedRect AreaOnPage(const PagePlacement& placement, const UIRect& deviceArea);
UIRect DeviceArea(const PagePlacement& placement); // the area, from the corner of the page

} // namespace viewer

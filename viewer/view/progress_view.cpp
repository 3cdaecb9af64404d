/*
 * Draws a horizontal bar filled in proportion to a value out of a maximum, both kept in a heap
 * object that is created and destroyed with the view. A full draw paints frame, groove and bar.
 * Storing a value repaints just the bar, through the same routine.
 */
#include "viewer/view/progress_view.h"

#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"

#include <algorithm>

using namespace viewer;

namespace {

struct Progress {
    int32_t maximum = 100;
    int32_t value = 0;
};

UIRect32 Groove(const UIView* view) { return Inset(ClientRect(view), 3, 3, 3, 4); }

// Paints the filled and the unfilled part, so it needs no fresh background. With a bar from 5 to
// 205, a maximum of 100 and a value of 25, the fraction is 0.25 and `split` is 55.
void DrawBar(UIView* view, UICanvas* canvas) {
    const Progress* progress = ClassData<Progress>(view);
    const UIRect32 bar = Inset(Groove(view), 2);
    // A maximum of 0 would divide by zero, and a negative one would give std::clamp reversed
    // limits.
    if (!progress || progress->maximum <= 0 || IsEmpty(bar)) return;
    const Fixed fraction =
        FixedDivInt32(std::clamp(progress->value, 0, progress->maximum), progress->maximum);
    const int32_t split = bar.left + FixedMul(Width(bar), fraction);
    const UIRect32 done = {bar.left, bar.top, split, bar.bottom};
    UICanvasSetMode(canvas, kCanvasPaint);
    SetGray(canvas, 0);
    if (!IsEmpty(done)) UICanvasFillRect(canvas, &done);
    // Erases the old filling when the value has gone down.
    if (split < bar.right) FillRect(canvas, {split, bar.top, bar.right, bar.bottom}, kColorFace);
}

RTWord PROG_CreateHandlerData(UIView*, RTWord) { return ToWord(new Progress); }
void PROG_DestroyHandlerData(UIView* view) { DeleteClassData<Progress>(view); }
void PROG_DoSize(UIView* view, int32_t, int32_t) { UIViewInvalidateAll(view); }

RTBool PROG_DoDraw(UIView* view, const UIRect32*, int32_t) {
    ViewCanvas canvas(view);
    if (!canvas) return true;
    UICanvasSetMode(canvas, kCanvasPaint);
    FillRect(canvas, ClientRect(view), kColorFace);
    FrameRect(canvas, ClientRect(view), kColorFrame);
    DrawBevel(canvas, Groove(view), kColorShadow, kColorHighlight);
    FillRect(canvas, Inset(Groove(view), 2), kColorHighlight);
    DrawBar(view, canvas);
    return true;
}

// A new maximum is stored without drawing, so set it before the value that should be shown against
// it.
void PROG_SetValue(UIView* view, int32_t tag, RTWord value) {
    Progress& progress = *ClassData<Progress>(view);
    if (tag == kProgressMaximum) progress.maximum = int32_t(value);
    if (tag != kProgressValue) return;
    progress.value = int32_t(value);
    if (ViewCanvas canvas{view}) DrawBar(view, canvas);
}

RTWord PROG_GetValue(UIView* view, int32_t tag) {
    const Progress& progress = *ClassData<Progress>(view);
    return tag == kProgressMaximum ? progress.maximum : tag == kProgressValue ? progress.value : 0;
}

void PROG_GetDesiredSize(UIView*, int32_t* width, int32_t* height) {
    *width = 391;
    *height = 10000; // more than any row has
}

} // namespace

const UIViewHandler viewer::progressClass = {
    .name = "UIProgressView",
    .CreateHandlerData = PROG_CreateHandlerData,
    .DestroyHandlerData = PROG_DestroyHandlerData,
    .SetValue = PROG_SetValue,
    .GetValue = PROG_GetValue,
    .DoDraw = PROG_DoDraw,
    .DoSize = PROG_DoSize,
    .GetDesiredSize = PROG_GetDesiredSize,
};

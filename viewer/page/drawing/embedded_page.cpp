// Draws a page that is stretched over a rectangle of any view. Errors are not shown to the user.
#include "viewer/page/embedded_page.h"

#include "viewer/page/drawing/page_drawing.h"
#include "viewer/page/internals.h"

using namespace viewer;

RTBool UIViewDrawPage(UIView* view, PDPage* page, const UIRect32* pageRect, const UIRect32* update,
                      int16_t pass, int32_t ticks, RTBool (*cancel)(RTWord), RTWord cancelData,
                      RTBool (*interrupt)(RTWord), RTWord interruptData) {
    const UIRect32 area = Common(Common(Aperture(view), *update), *pageRect);
    // With nothing visible there is nothing left to do, so this counts as done.
    if (IsEmpty(area)) return true;
    Fixed width, height;
    PDPageGetSize(page, &width, &height);
    // Both scales are pixels per page unit: a page of 600 by 800 in a rectangle of 300 by 200
    // pixels gets 0.5 and 0.25. Such unequal scales make the placement not cacheable.
    const Fixed scaleX = FixedDiv(IntToFixed(Narrow(Width(*pageRect))), width);
    const Fixed scaleY = FixedDiv(IntToFixed(Narrow(Height(*pageRect))), height);
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedMatrixPostScale(&matrix, scaleX, scaleY);

    TimeSlice slice(pass, ticks, {cancel, cancelData}, {interrupt, interruptData});
    const PagePlacement placement = {page, *pageRect, area, matrix, scaleY, scaleX == scaleY};
    const DrawOutcome outcome = DrawPage(view, placement, pass, slice);
    // Gets the area drawn again by a later update, since this slice stopped early.
    if (slice.GaveWay()) UIViewInvalidateRect(view, &area);
    // A cancelled or failed drawing also returns true.
    return outcome.status != DrawOutcome::Unfinished;
}

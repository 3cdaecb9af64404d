// A widget in a page view: its rectangle in device space, its outline and handles, and its selection.
#pragma once

#include "viewer/base/types.h"

#include <array>
#include <span>

namespace forms {

void FormsRectOffset(UIRect& rect, int dx, int dy);
void FormsRectInset(UIRect& rect, int dx, int dy);
bool FormsRectContains(const UIRect& rect, int x, int y); // with its edges
// Never inverts the rectangle. Returns whether anything is left; `clipped` may be null.
bool FormsRectClip(const UIRect& bounds, const UIRect& rect, UIRect* clipped);
FixedRect FormsRectToFixed(const UIRect& rect);
UIRect FormsFixedToRect(const FixedRect& rect);

enum Handle { kNoHandle, kHandleTopLeft, kHandleTopRight, kHandleBottomRight, kHandleBottomLeft };
std::array<UIRect, 4> FormsRectHandles(const UIRect& rect); // in that order
Handle FormsRectHitHandle(const UIRect& rect, int x, int y);

void FormsDrawHandles(UIPageView* pageView, const UIRect& rect);
void FormsDrawWidgetOutline(UIPageView* pageView, LumObj annot, const PDColorSpec& color, int16_t width,
                            std::span<const Fixed> dashes, bool withHandles);

inline constexpr int kInvalidateBorder = 0x001;
inline constexpr int kInvalidateHandles = 0x010;
inline constexpr int kInvalidateWhole = 0x100;
void FormsInvalidateWidget(UIPageView* pageView, LumObj annot, Fixed borderWidth, int parts);
void FormsInvalidateHandles(UIPageView* pageView, const UIRect& rect);
void FormsInvalidateBorderStrips(UIPageView* pageView, const UIRect& rect, int width);

void FormsSnapDeviceRect(UIPageView* pageView, UIRect& rect); // to whole units of the page
// Does nothing in a host that cannot move annotations.
void FormsSetWidgetRect(UIPageView* pageView, const UIRect& rect, LumObj annot);

void FormsSelectWidget(UIDoc* doc, LumObj annot); // as an "Annotation"
bool FormsWidgetIsSelected(UIDoc* doc, LumObj annot);
void FormsSelectWidgetByKind(UIDoc* doc, LumObj annot);
bool FormsWidgetIsSelectedByKind(UIDoc* doc, LumObj annot);
bool FormsFormSelectionActive(UIDoc* doc); // a widget is selected, or its text is being edited

} // namespace forms

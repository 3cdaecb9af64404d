// A widget in a page view: its rectangle in device space, its outline and handles, and its selection.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/views.h"

#include <array>
#include <span>

namespace forms {

inline UIRect MakeRect(int left, int top, int right, int bottom) {
    return {int16_t(left), int16_t(top), int16_t(right), int16_t(bottom)};
}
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

// The widget must lie on the current page.
UIRect WidgetRect(UIPageView* pageView, LumObj annot);
UIRect InnerRect(UIPageView* pageView, LumObj annot); // inside its border
int ToPixels(UIPageView* pageView, Fixed length);

int32_t VisiblePageOf(UIPageView* pageView, LumObj annot); // -1 if it is on none of them

// Makes a page current for the length of a scope. -1 changes nothing.
class OnPage {
public:
    OnPage(UIPageView* pageView, int32_t pageNum);
    ~OnPage();
    OnPage(const OnPage&) = delete;

    void Stay() { before_ = -1; } // on whichever page is current at the end

private:
    UIPageView* const pageView_;
    const ViewWatch doc_;
    int32_t before_;
};

// The color in which the page view draws, for the length of a scope. Colors are 0xRRGGBB.
class PageColor {
public:
    PageColor(UIPageView* pageView, uint32_t rgb);
    ~PageColor();
    PageColor(const PageColor&) = delete;

private:
    UIPageView* const pageView_;
    PDColorSpec before_;
};

void FillRect(UIPageView* pageView, const UIRect& rect, uint32_t rgb);
void FormsDrawHandles(UIPageView* pageView, const UIRect& rect);
void FormsDrawWidgetOutline(UIPageView* pageView, LumObj annot, uint32_t rgb, int16_t width,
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

LumObj SelectedAnnot(UIDoc* doc);                 // null unless the selection is an annotation
void FormsSelectWidget(UIDoc* doc, LumObj annot); // as an "Annotation"
bool FormsWidgetIsSelected(UIDoc* doc, LumObj annot);
void FormsSelectWidgetByKind(UIDoc* doc, LumObj annot);
bool FormsWidgetIsSelectedByKind(UIDoc* doc, LumObj annot);
bool FormsFormSelectionActive(UIDoc* doc); // a widget is selected, or its text is being edited
// Ends that selection, so that the fields hold what the user sees.
void EndFormSelection(UIDoc* doc);

} // namespace forms

// Widgets in a page view: their rectangles, outlines, handles and selection.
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
bool FormsRectContains(const UIRect& rect, int x, int y); // also true on the edges
// Clips `rect` to `bounds`, and returns whether anything is left. `clipped` gets the result, and may be null.
bool FormsRectClip(const UIRect& bounds, const UIRect& rect, UIRect* clipped);
FixedRect FormsRectToFixed(const UIRect& rect);
UIRect FormsFixedToRect(const FixedRect& rect);

enum Handle { kNoHandle, kHandleTopLeft, kHandleTopRight, kHandleBottomRight, kHandleBottomLeft };
std::array<UIRect, 4> FormsRectHandles(const UIRect& rect); // in the order of Handle
Handle FormsRectHitHandle(const UIRect& rect, int x, int y);

// Returns the rectangle of a widget on the current page, in device space.
UIRect WidgetRect(UIPageView* pageView, LumObj annot);
UIRect InnerRect(UIPageView* pageView, LumObj annot); // inside its border
int ToPixels(UIPageView* pageView, Fixed length);

int32_t VisiblePageOf(UIPageView* pageView, LumObj annot); // the visible page that has the widget, or -1

// Makes a page the current one of a page view, until the end of a scope. Does nothing if `pageNum` is -1.
class OnPage {
public:
    OnPage(UIPageView* pageView, int32_t pageNum);
    ~OnPage();
    OnPage(const OnPage&) = delete;

    void Stay() { before_ = -1; } // does not return to the earlier page

private:
    UIPageView* const pageView_;
    const ViewWatch doc_;
    int32_t before_;
};

// Sets the color (0xRRGGBB) in which a page view draws, until the end of a scope.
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

void FormsSnapDeviceRect(UIPageView* pageView, UIRect& rect); // moves the edges to whole units of the page
// Changes the widget's rectangle to `rect`, in device space. Does nothing in a host that cannot move
// annotations.
void FormsSetWidgetRect(UIPageView* pageView, const UIRect& rect, LumObj annot);

LumObj SelectedAnnot(UIDoc* doc);                 // null unless the selection is an annotation
void FormsSelectWidget(UIDoc* doc, LumObj annot); // selects the widget as an annotation
bool FormsWidgetIsSelected(UIDoc* doc, LumObj annot);
void FormsSelectWidgetByKind(UIDoc* doc, LumObj annot);
bool FormsWidgetIsSelectedByKind(UIDoc* doc, LumObj annot);
bool FormsFormSelectionActive(UIDoc* doc); // a widget is selected, or its text is being edited
// Ends the selection or editing of a widget, so that the fields have the values that the user sees.
void EndFormSelection(UIDoc* doc);

} // namespace forms

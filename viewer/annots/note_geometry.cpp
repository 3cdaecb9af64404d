// Where a note's icon and window lie, and the parts of that window.
//
// The top left corner moves with the page. The window has as many pixels as the note's rectangle has points,
// within the limits in note_window.h.
#include "viewer/annots/built_in_handlers.h"
#include "viewer/annots/note_window.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

using namespace viewer;

// Converts between the rectangle stored in a note, in page space, and the pixels of its icon or
// window, and divides that window into parts. NoteRect takes the zoom out of the size and
// SetNoteRect puts it back in, both within the size limits, so a stored window keeps its pixel
// size when the zoom changes. The functions for the parts and the title work on pixel rectangles
// alone.
constexpr int32_t kIconWidth = 22, kIconHeight = 26;
constexpr int32_t kBarSize = 15; // the thickness of the title bar, the scroll bar and the boxes

static int32_t LimitedWidth(int32_t width) { return std::clamp(width, kNoteMinSize, kNoteMaxWidth); }
static int32_t LimitedHeight(int32_t height) { return std::clamp(height, kNoteMinSize, kNoteMaxHeight); }

static int32_t Times(int32_t length, double factor) { return int32_t(length * factor + 0.5); }

static UIRect WithSize(const UIRect& corner, int32_t width, int32_t height) {
    return Narrow(UIRect32{corner.left, corner.top, corner.left + width, corner.top + height});
}

UIRect viewer::NoteRect(UIPageView* pageView, PDAnnot note, bool open) {
    FixedRect box;
    bool known = false;
    RTIgnoreErrors([&] { known = PDAnnotGetRect(note, &box); });
    if (!known) return {};
    UIRect rect;
    UIPageRectToDevice(pageView, &box, &rect);
    if (!open) return WithSize(rect, kIconWidth, kIconHeight);
    // The device rectangle has grown with the zoom, and this factor undoes that. At zoom 2 a width
    // of 50 points is 100 pixels, becomes 50 again and is then raised to the minimum of 72.
    const double unzoom = 1 / FixedToDouble(UIPageViewGetZoom(pageView));
    return WithSize(rect, LimitedWidth(Times(Width(rect), unzoom)),
                    LimitedHeight(Times(Height(rect), unzoom)));
}

void GetNoteRect(UIPageView* pageView, PDAnnot annot, UIRect* rect, RTBool popup) {
    *rect = NoteRect(pageView, annot, popup);
}

void SetNoteRect(UIPageView* pageView, PDAnnot annot, const UIRect* rect) {
    const double zoom = FixedToDouble(UIPageViewGetZoom(pageView));
    // The limits apply before the zoom. At zoom 2 a width of 500 is cut to 432 and then doubled to
    // 864, which NoteRect turns back into 432.
    const UIRect zoomed =
        WithSize(*rect, Times(LimitedWidth(Width(*rect)), zoom), Times(LimitedHeight(Height(*rect)), zoom));
    const RTErrorCode error = RTTry([&] {
        FixedRect box;
        UIPageDeviceRectToPage(pageView, &zoomed, &box);
        const PageViewOperation operation(pageView);
        PDAnnotSetRect(annot, &box);
    });
    UIDocAlertError(UIPageViewGetUIDoc(pageView), kAlertContextNote, error);
}

void GetTextAnnotRectangles(const UIRect32* popup, UIRect32* titleBar, UIRect32* titleArea,
                            UIRect32* closeBox, UIRect32* scrollBar, UIRect32* resizeBox,
                            UIRect32* textArea) {
    // Adjacent parts of the window share their outlines. The last column and row of pixels are its shadow.
    const auto [left, top, right, bottom] = *popup;
    const int32_t belowTitle = top + kBarSize;
    if (titleBar) *titleBar = {left, top, right - 1, belowTitle};
    if (titleArea) *titleArea = {left + kBarSize - 1, top, right - 1, belowTitle};
    if (closeBox) *closeBox = {left, top, left + kBarSize, belowTitle};
    // In a window of 200 by 100 pixels at (0, 0), this runs from (185, 14) to (199, 86), so it
    // shares one row with the title bar and one with the resize box.
    if (scrollBar) *scrollBar = {right - kBarSize, belowTitle - 1, right - 1, bottom - kBarSize + 1};
    if (resizeBox) *resizeBox = {right - kBarSize, bottom - kBarSize, right - 1, bottom - 1};
    if (textArea) *textArea = {left + 5, belowTitle, right - kBarSize - 4, bottom - 2};
}

void GetTitleRectFromBarRect(const UIRect32* bar, int32_t textWidth, int32_t textHeight, UIRect32* title) {
    constexpr int32_t kMargin = 20, kLeastMargin = 5;
    // In a bar from 0 to 199, a text width of 59 leaves 100 to spare and gives 70 to 129. A width
    // of 180 leaves -21, so the title starts at the margin, 20, and is cut off at 194.
    const int32_t spare = Width(*bar) - 2 * kMargin - textWidth;
    const int32_t left = bar->left + kMargin + std::max(spare, 0) / 2;
    const int32_t bottom = (bar->top + bar->bottom + textHeight) / 2;
    *title = {left, bottom - textHeight, spare > 0 ? left + textWidth : bar->right - kLeastMargin, bottom};
}

RTBool UseWhiteForThisColor(const PDColorSpec* background) {
    double brightness = 0;
    // The sum of squares runs from 0 for black to 3 for white. Yellow (1, 1, 0) gives 2 and gets
    // black text, red (1, 0, 0) gives 1 and gets white.
    for (int i = 0; i < 3; i++) brightness += std::pow(FixedToDouble(background->value[i]), 2);
    return brightness < 1.5;
}

PDColorSpec viewer::NoteColor(PDAnnot note) {
    PDColorSpec color;
    return RTTry([&] { PDAnnotGetColor(note, &color); }) ? kBlackInk : color;
}

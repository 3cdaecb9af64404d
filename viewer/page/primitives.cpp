// Drawing over a page through the view's canvas.
#include "viewer/page/primitives.h"

#include "docmodel/drawing/page_contents.h"
#include "docmodel/text/host_encoding.h"
#include "graphics/drawlib.h"
#include "support/atom.h"
#include "support/files/read_mode.h"
#include "support/quad.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/page/drag.h"
#include "viewer/page/drawing/draw_view.h"
#include "viewer/page/pen.h"
#include "viewer/view/region.h"

#include <span>

using namespace viewer;

// Draws outlines, text, polygons, inverted shapes and document contents over a page view, and
// computes the regions and limits that go with them. Coordinates arrive in 16 bits in page space.
// They are widened and handed to a Pen, or converted with ToView before a canvas function is
// called directly. The plain shapes and the text take their color from the pen state stored in the
// page view, so UIPageViewSetColor must come before them. The inverting functions mostly share one
// helper that picks the color and transfer mode. Pressed buttons are composed off-screen first and
// then copied to the view.
static constexpr int16_t kColorSpaceRGB = 1;

static Pen Inverter(UIPageView* pageView, bool highlight) {
    return highlight ? Pen(pageView, *UISysGetColor(kColorBlack), kCanvasHighlight)
                     : Pen(pageView, kBlack, kCanvasInvert);
}

// --- In the page view's color ---------------------------------------------------------------

void UIPageViewSetColor(UIPageView* pageView, const PDColorSpec* color) {
    // A null color, like one in another color space, leaves the previous pen color in force.
    if (color && color->space == kColorSpaceRGB) pageView->pen.color = *color;
}

void UIPageViewGetColor(UIPageView* pageView, PDColorSpec* color) {
    if (!color) Raise(kErrorBadParameter);
    *color = pageView->pen.color;
}

void UIPageViewDrawRect(UIPageView* pageView, const UIRect* rect) {
    Pen(pageView, pageView->pen.color).Fill(Widen(*rect));
}

// Draws a dashed outline clockwise from the top left corner. The dash pattern continues around the corners.
static void DrawDashedOutline(const Pen& pen, const UIRect32& rect, int32_t width,
                              std::span<const Fixed> dashes) {
    // A positive length becomes at least one pixel, so 0.25 gives 1 instead of vanishing. Zero
    // stays zero. As the caller rejects patterns without a positive length, the search for the
    // next nonzero length below must end.
    const auto pixels = [](Fixed length) { return length > 0 ? std::max(FixedRound(length), 1) : 0; };
    // Each side stops one line width short, so that each corner belongs to just one side. For a
    // rectangle from (0, 0) to (10, 6) and width 1, the top covers x 0 to 9, the right side y 0 to
    // 5, the bottom x 10 back to 1 and the left side y 6 back to 1. If the width exceeds the
    // rectangle, the length is negative and the side is skipped.
    const int32_t across = Width(rect) - width, down = Height(rect) - width;
    const struct {
        int32_t x, y, dx, dy, length;
    } sides[] = {{rect.left, rect.top, 1, 0, across},
                 {rect.left + across, rect.top, 0, 1, down},
                 {rect.right, rect.top + down, -1, 0, across},
                 {rect.left, rect.bottom, 0, -1, down}};
    // Counts on without wrapping; only the array access takes the remainder. A pattern with an odd
    // number of lengths therefore swaps dashes and gaps on each pass: 4, 2, 1 gives dash 4, gap 2,
    // dash 1, then gap 4, dash 2, gap 1.
    size_t dash = 0;
    int32_t rest = pixels(dashes[0]);
    for (const auto& side : sides) {
        for (int32_t done = 0; done < side.length;) {
            while (rest == 0) rest = pixels(dashes[++dash % dashes.size()]);
            // A dash that is longer than the rest of the side is cut here. What remains of it
            // stays in `rest` and begins the next side.
            const int32_t end = std::min(done + rest, side.length);
            UIRect32 piece = {side.x + side.dx * done, side.y + side.dy * done,
                              side.x + (side.dx ? side.dx * end : width),
                              side.y + (side.dy ? side.dy * end : width)};
            // The bottom and left sides run toward smaller coordinates, so their pieces have
            // swapped edges until now, such as left 10 and right 7.
            UIRect32Straighten(&piece);
            if (dash % 2 == 0) pen.Fill(piece);
            rest -= end - done;
            done = end;
        }
    }
}

void UIPageViewDrawRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width, const Fixed* dashes,
                               int32_t dashCount) {
    if (dashes && dashCount < 0) Raise(kErrorBadParameter);
    const std::span pattern(dashes, dashes ? size_t(dashCount) : 0);
    // A negative length has no meaning, and a pattern of zeros would keep DrawDashedOutline
    // searching forever for a length to draw.
    if (!pattern.empty() && (std::ranges::min(pattern) < 0 || std::ranges::max(pattern) == 0))
        Raise(kErrorBadParameter);
    const Pen pen(pageView, pageView->pen.color);
    if (!pattern.empty()) return DrawDashedOutline(pen, Widen(*rect), std::max<int32_t>(width, 0), pattern);
    // The solid line consists of nested frames, each one pixel further in. It ends early when
    // nothing is left inside: a rectangle 4 pixels wide gets the insets 0 and 1, whatever larger
    // width is asked for.
    for (int32_t i = 0; i < width && !IsEmpty(Inset(Widen(*rect), i)); i++) pen.Frame(Inset(Widen(*rect), i));
}

void UIPageViewDrawThickRectOutline(UIPageView* pageView, const UIRect* rect) {
    constexpr int16_t kThickWidth = 3;
    UIPageViewDrawRectOutline(pageView, rect, kThickWidth, nullptr, 0);
}

void UIPageViewDrawRectHandles(UIPageView* pageView, const UIRect* rect) {
    UIRect handles[4];
    UIRectGetHandles(rect, &handles[0], &handles[1], &handles[2], &handles[3]);
    for (const UIRect& handle : handles) UIPageViewDrawRect(pageView, &handle);
}

// --- Text --------------------------------------------------------------------------------------

static void SetFont(UICanvas* canvas, int16_t code) {
    const int32_t encoding = code & kPageFontRoman ? 0 : PDGetHostEncoding();
    // The flag must go before the comparisons, or 0x81 would not be recognized as kPageFontNote.
    code &= ~kPageFontRoman;
    if (code == kPageFontNoteTitle) return UICanvasSetSystemFont(canvas, atom::NoteTitle, encoding);
    if (code != kPageFontNote) return UICanvasSetSystemFont(canvas, atom::System);
    const char* name = NoteFont();
    int32_t size = PrefNumber(kPrefNotePointSize), style;
    // The preferred note font is used only if its encoding matches that of the text. Otherwise the
    // system font replaces the name, and the size may change with it.
    if (!name || UISysGetFontEncoding(name) != encoding)
        UISysGetFont(atom::System, encoding, &name, &size, &style);
    UICanvasSetFont(canvas, name, size, 0);
}

void UIPageViewDrawTextInRect(UIPageView* pageView, int16_t font, const char* text, int32_t length,
                              const UIRect* rect) {
    constexpr int32_t kRoomUnderTitle = 5;
    const Pen pen(pageView, pageView->pen.color);
    if (!pen.Canvas()) return;
    SetFont(pen.Canvas(), font);
    // The canvas is called directly here, not through the pen, so the rectangle must be converted
    // to view coordinates first.
    UIRect32 place = ToView(pageView, *rect);
    if ((font & ~kPageFontRoman) == kPageFontNoteTitle) place.bottom += kRoomUnderTitle;
    UICanvasDrawTextInRect(pen.Canvas(), text, length, &place);
}

void UIPageViewGetTextExtent(UIPageView* pageView, int16_t font, const char* text, int32_t length,
                             int16_t* width, int16_t* height) {
    // Without a canvas, both extents are reported as 0. The two output pointers must not be null.
    int32_t across = 0, down = 0;
    if (ViewCanvas canvas{pageView->view}) {
        SetFont(canvas, font);
        UICanvasGetTextExtent(canvas, text, length, &across, &down);
    }
    *width = Narrow(across);
    *height = Narrow(down);
}

// --- Inverting -----------------------------------------------------------------------------------

void UIPageViewInvertRect(UIPageView* pageView, const UIRect* rect, RTBool highlight) {
    Inverter(pageView, highlight).Fill(Widen(*rect));
}

void UIPageViewInvertRectOutline(UIPageView* pageView, const UIRect* rect) {
    // To erase the outline, call this again with the same rectangle; after a move, that means the
    // old one before the new one.
    Inverter(pageView, false).Frame(Widen(*rect));
}
void UIPageViewXORMarquee(UIPageView* pageView, const UIRect* rect) {
    UIPageViewInvertRectOutline(pageView, rect);
}

void UIPageViewInvertQuad(UIPageView* pageView, const Quad* quad, RTBool highlight) {
    std::vector<Offset> corners;
    // The corners are listed around the quad. Going from the top right to the bottom left corner
    // instead would make the sides cross.
    for (const Point16& corner : {quad->topLeft, quad->topRight, quad->bottomRight, quad->bottomLeft})
        corners.push_back({corner.h, corner.v});
    Inverter(pageView, highlight).Polygon(corners, UICanvasFillPoly);
}

void UIPageViewInvertRegion(UIPageView* pageView, UIRegion* region, RTBool highlight) {
    // Highlighting a region uses the page view's own pen color, unlike the other highlights, which
    // use the system's black.
    const Pen pen =
        highlight ? Pen(pageView, pageView->pen.color, kCanvasHighlight) : Inverter(pageView, false);
    // The region is passed on unconverted, so it must already be in view coordinates, as
    // UIPageViewUIRegionSetRect makes it.
    if (pen.Canvas()) UICanvasFillRegion(pen.Canvas(), region);
}

static void DrawPolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys, int16_t count,
                        bool invert, Pen::PolygonProc draw) {
    std::vector<Offset> corners;
    for (int16_t i = 0; i < count; i++) corners.push_back({xs[i], ys[i]});
    Pen(pageView, kBlack, invert ? kCanvasInvert : kCanvasPaint).Polygon(corners, draw);
}

void UIPageViewFillPolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys, int16_t count,
                           RTBool invert) {
    DrawPolygon(pageView, xs, ys, count, invert, UICanvasFillPoly);
}

void UIPageViewFramePolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys, int16_t count,
                            RTBool invert) {
    DrawPolygon(pageView, xs, ys, count, invert, UICanvasFramePoly);
}

// --- Parts of documents ----------------------------------------------------------------------------

void UIPageViewDrawLumObj(UIPageView* pageView, LumObj form, const UIRect* rect) {
    const ViewCanvas canvas(pageView->view);
    const UIRect32 place = ToView(pageView, *rect);
    if (canvas && pageView->page)
        UICanvasDrawLumObj(canvas, &place, form, PDPageGetRotate(pageView->page), pageView->zoom);
}

// Shades the left and top edges `depth` pixels thick, then draws a one-pixel white line along the
// bottom and right. The white comes second because it covers the end of the shade: at depth 2, the
// bottom row stays black only in its first pixel.
static void DrawPressedEdges(UIPageView* pageView, const UIRect32& rect, int32_t depth) {
    {
        const Pen shade(pageView, kBlack);
        shade.Fill({rect.left, rect.top, rect.left + depth, rect.bottom});
        shade.Fill({rect.left, rect.top, rect.right, rect.top + depth});
    }
    const Pen light(pageView, kWhite);
    light.Fill({rect.left + 1, rect.bottom - 1, rect.right, rect.bottom});
    light.Fill({rect.right - 1, rect.top + 1, rect.right, rect.bottom});
}

void UIPageViewInsetRect(UIPageView* pageView, const UIRect* rect, RTBool down) {
    const int32_t depth = down ? 2 : 0;
    // A pressed part moves 2 pixels right and down within its rectangle. If that is (10, 10) to
    // (50, 30) in the view, the target is (12, 12) to (50, 30) and the source (10, 10) to (48,
    // 28). Clipping to the aperture comes before the source is derived, so both keep the same
    // size.
    const UIRect32 target =
        Common(Inset(ToView(pageView, *rect), depth, depth, 0, 0), Aperture(pageView->view));
    const UIRect32 source = Moved(target, -depth, -depth);
    const ViewCanvas screen(pageView->view);
    if (!screen || !pageView->page || IsEmpty(target)) return;
    const OffscreenCanvas offscreen(UIViewCreateCanvasOffscreen(pageView->view, &source));
    if (!offscreen) return;
    const RTNoWaiting isOnlyAnEffect(PDDocGetFile(UIPageViewGetDoc(pageView)));
    // Nothing has reached the screen yet, so an aborted transfer leaves the old picture in place.
    // After other errors, whatever was drawn is still copied.
    if (DrawContentsOffscreen(pageView, offscreen.get(), source).error == kErrorTransferAborted) return;
    UICanvasCopyBits(offscreen.get(), &source, screen, &target);
    if (down) DrawPressedEdges(pageView, Widen(*rect), depth);
}

void UIPageDrawToPort(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom, const UIRect* update,
                      RTBool (*cancel)(RTWord), RTWord cancelData) {
    const PagePlacement placement = {.page = page, .pageToDevice = PageMatrix(page, zoom)};
    // The contents are drawn in page space, so the update rectangle is converted back from device
    // space. Without one, a null pointer is passed below, and the empty area is not used.
    const FixedRect area = update ? AreaOnPage(placement, *update) : FixedRect{};
    DRWConcat(port, &placement.pageToDevice, 0);
    PDPageDrawContents(page, port, textServer, zoom, kDrawErase | kDrawAnnots, update ? &area : nullptr,
                       cancel, cancelData);
}

// --- Regions and limits ------------------------------------------------------------------------------

void UIPageViewInvalidateRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width) {
    const UIRect32 r = Widen(*rect);
    // The strips overlap in the corners, and the interior is not invalidated. For a rectangle 100
    // wide and a width of 3, the side strips cover x 0 to 3 and 97 to 100.
    const UIRect32 strips[] = {{r.left, r.top, r.left + width, r.bottom},
                               {r.right - width, r.top, r.right, r.bottom},
                               {r.left, r.top, r.right, r.top + width},
                               {r.left, r.bottom - width, r.right, r.bottom}};
    for (const UIRect32& strip : strips) {
        const UIRect narrow = Narrow(strip);
        UIPageViewInvalidateRect(pageView, &narrow);
    }
}

void UIPageViewGetCanvasClip(UIPageView* pageView, UIRegion* region) {
    if (ViewCanvas canvas{pageView->view}) UICanvasGetClip(canvas, region);
}

void UIPageViewSetCanvasClip(UIPageView* pageView, UIRegion* region) {
    if (ViewCanvas canvas{pageView->view}) UICanvasSetClip(canvas, region);
}

void UIPageViewUIRegionSetRect(UIPageView* pageView, UIRegion* region, const UIRect* rect) {
    const UIRect32 place = ToView(pageView, *rect);
    UIRegionSetRect32(region, &place);
}

// Far down in a long document, coordinates in view space lose their upper bits in the 16 bits of a Quad. That
// does no harm, because UIRegionSetQuad subtracts the scroll position in 16 bits, too.
void UIPageViewUIRegionSetQuad(UIPageView* pageView, UIRegion* region, const Quad* quad) {
    const Offset page = PageOffset(pageView);
    Quad place = *quad;
    QuadOffset(&place, int16_t(page.x), int16_t(page.y));
    UIRegionSetQuad(region, &place);
}

void UIPageViewGetRegionOutsideAnnots(UIPageView* pageView, UIRegion* region, int32_t flags) {
    if (!pageView || !region) Raise(kErrorBadParameter);
    const UIRect page = PageRect(pageView);
    UIPageViewUIRegionSetRect(pageView, region, &page);
    for (const AnnotEntry& entry : AnnotEntries(pageView)) {
        // One common flag is enough to cut an annotation out. With `flags` 0, the whole page area
        // remains.
        if (entry.handler->flags & flags)
            UIRegionDiff(region, RegionOfRect(pageView->view, ToView(pageView, entry.rect)).get(), region);
    }
}

void UIPageViewGetDrawLimitRect(UIPageView* pageView, UIRect* rect) { *rect = pageView->pen.area; }
void UIPageViewSetDrawLimitRect(UIPageView* pageView, const UIRect* rect) {
    // Replaces the old limit instead of intersecting with it. To narrow it for a while, get the
    // old limit first and set it again afterwards.
    pageView->pen.area = rect ? *rect : kUnlimitedRect;
}
